/*
 * Steps fake time through one thread's typing entries and checks both who is listed and which
 * notices were raised.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { clearTyping, setTyping, subscribe, typingMembers } from "./presence.ts";

test("typing ends when it is cleared or five seconds after its last renewal", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const kinds: string[] = [];
  subscribe((...[kind]) => kinds.push(kind));

  clearTyping("home", "ann");
  for (const member of ["ann", "ben", "cy"]) setTyping("home", member);
  clearTyping("home", "cy");
  vi.advanceTimersByTime(1000);
  setTyping("home", "ann");
  expect(typingMembers("home")).toEqual(["ann", "ben"]);
  expect(typingMembers("home", "ann")).toEqual(["ben"]);
  vi.advanceTimersByTime(4000);
  expect(typingMembers("home")).toEqual(["ann"]);

  vi.runAllTimers();
  // The first clear found no thread and raised nothing. The reaps run at 5100 ms, removing ben,
  // and at 10200 ms, removing ann.
  expect(kinds.join(" ").replaceAll("typing:", "")).toBe("set set set clear set reap reap");
});

/*
 * Checks in what order listeners run, that a throwing one costs the others nothing, and that they
 * can change in mid-emit.
 */
import { expect, test, vi } from "vitest";
import { createEmitter } from "./emitter.ts";

test("calls the listeners of an event in order, past one that fails", () => {
  const failure = new Error("broken");
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  const emitter = createEmitter<{ change: [count: number]; close: [] }>("list");
  const heard: string[] = [];
  emitter.on("change", (count) => heard.push(`first ${count}`));
  emitter.on("change", () => {
    throw failure;
  });
  emitter.on("change", (count) => heard.push(`last ${count}`));
  emitter.on("close", () => heard.push("close"));

  emitter.emit("change", 3);

  expect(heard).toEqual(["first 3", "last 3"]);
  expect(logged.mock.calls).toEqual([["[list change]", failure]]);
});

test("listeners may come and go while an event is delivered", () => {
  const emitter = createEmitter<{ change: [] }>("list");
  const heard: string[] = [];
  // The first emit removes this listener and "removed", and appends "added" to the set being
  // iterated, so the loop still reaches it after "always". The second emit finds only "always" and
  // "added". Both removers are assigned before the first emit, so the callback can use them.
  const leave = emitter.on("change", () => {
    heard.push("once");
    leave();
    dropRemoved();
    emitter.on("change", () => heard.push("added"));
  });
  const dropRemoved = emitter.on("change", () => heard.push("removed"));
  emitter.on("change", () => heard.push("always"));

  emitter.emit("change");
  emitter.emit("change");

  expect(heard).toEqual(["once", "always", "added", "always", "added"]);
});

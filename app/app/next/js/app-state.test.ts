/*
 * Checks how one patch to the shared state becomes notifications: which keys are heard, in what
 * order, and with which values already stored. The cases act on one module-wide state, so the
 * first counts on its initial values.
 */
import { expect, test } from "vitest";
import { onChange, setState, state } from "./app-state.ts";

test("tells each changed key, then the whole patch, once all values are in place", () => {
  const heard: unknown[] = [];
  const unsubscribe = [
    onChange("*", (now, changed) => heard.push(["*", changed, now === state])),
    onChange("sortDir", (value, now) => heard.push(["sortDir", value, now.sortKey])),
    onChange("sortKey", (value, now) => heard.push(["sortKey", value, now.sortDir])),
    onChange("view", (value) => heard.push(["view", value])),
  ];

  // `view` already is "home", so its listener stays silent and "*" does not list it.
  setState({ sortKey: "amount", view: "home", sortDir: "asc" });
  // The order is that of the patch's keys. "*" comes last although it subscribed first, and each
  // key's listener already sees the other's new value.
  expect(heard).toEqual([
    ["sortKey", "amount", "asc"],
    ["sortDir", "asc", "amount"],
    ["*", ["sortKey", "sortDir"], true],
  ]);

  for (const stop of unsubscribe) stop();
  // A real change, so a listener still subscribed would add a fourth entry.
  setState({ view: "charts" });
  expect(heard).toHaveLength(3);
});

test("a new empty list is a change, the same list is none", () => {
  const heard: unknown[] = [];
  onChange("filters", (value) => heard.push(value));
  setState({ filters: state.filters });
  expect(heard).toEqual([]);
  setState({ filters: [] });
  expect(heard).toEqual([[]]);
});

// "constructor" is inherited by plain objects; only a check of own keys refuses it.
test.each(["zoom", "constructor"])("refuses the undeclared key %s", (key) => {
  expect(() => setState({ [key]: 1 })).toThrow(
    `[app-state] unknown key: ${key}. Declare it in INITIAL.`,
  );
});

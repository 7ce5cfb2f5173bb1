import { beforeEach, expect, test, vi } from "vitest";
import { type ActionEntry, ActionType, actionLog } from "./index.ts";

const logger = { info: vi.fn(), warn: vi.fn() };

beforeEach(() => {
  actionLog.clear();
  vi.clearAllMocks();
});

test("an entry cannot change after it was recorded, not even through the caller's object", () => {
  const props = { count: 2 };
  actionLog.record(ActionType.IMPORT_COMPLETE, props);
  props.count = 3;
  const [entry] = actionLog.recent();
  expect(entry).toEqual({ type: "import.complete", props: { count: 2 }, ts: expect.any(Number) });
  expect([entry, entry?.props].every(Object.isFrozen)).toBe(true);
});

test("the last 500 actions are kept, oldest first", () => {
  for (let n = 1; n <= 501; n++) actionLog.record(ActionType.SEARCH_USED, { n });
  const kept = actionLog.recent();
  expect([kept.length, kept[0]?.props.n, kept[499]?.props.n]).toEqual([500, 2, 501]);
});

test("each subscriber is called once, in order, past one that throws", () => {
  const calls: string[] = [];
  const broken = () => {
    calls.push("broken");
    throw new Error("broken");
  };
  const renewed = ({ type }: ActionEntry) => {
    calls.push(type);
    actionLog.unsubscribe(renewed);
    actionLog.subscribe(renewed);
  };
  for (const sink of [broken, renewed, broken]) actionLog.subscribe(sink);
  actionLog.record(ActionType.APP_FOCUS);
  expect(calls).toEqual(["broken", "app.focus"]);

  actionLog.unsubscribe(broken);
  actionLog.record(ActionType.APP_QUIT);
  expect(calls).toEqual(["broken", "app.focus", "app.quit"]);
});

test("the logger gets a line for each action, and a warning for an unknown type", () => {
  const sink = vi.fn();
  actionLog.subscribe(sink);
  actionLog.record("app.opened");
  actionLog.setLogger(logger);
  actionLog.record("app.opened");
  actionLog.record(ActionType.APP_FOCUS);
  actionLog.record(ActionType.SESSION_DISMISSED, { session_id: "", reason: "escape", count: 0 });
  expect(logger.warn.mock.calls).toEqual([["[action] unknown type: app.opened"]]);
  expect(logger.info.mock.calls).toEqual([
    ["[action] app.focus"],
    ["[action] session.dismissed session_id= reason=escape count=0"],
  ]);
  expect(sink).toHaveBeenCalledTimes(2);
});

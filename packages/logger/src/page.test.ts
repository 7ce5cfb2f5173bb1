import { beforeEach, expect, test, vi } from "vitest";
import {
  clearLogBuffer,
  createLogger,
  exportLogs,
  getLogBuffer,
  getLogLevel,
  type LogEntry,
  plainConsole,
  plainData,
  setLogBackend,
  setLogLevel,
} from "./index.ts";

const log = createLogger("store");
const printed = {
  log: vi.spyOn(plainConsole, "log").mockImplementation(() => {}),
  warn: vi.spyOn(plainConsole, "warn").mockImplementation(() => {}),
  error: vi.spyOn(plainConsole, "error").mockImplementation(() => {}),
};

beforeEach(() => {
  vi.clearAllMocks();
  clearLogBuffer();
  setLogBackend();
  setLogLevel("info");
});

test("the console shows entries from its level up, the backend gets them all", () => {
  const kept: LogEntry[] = [];
  setLogBackend((entry) => kept.push(entry));

  log.debug("quiet");
  log.info("db.open", null);
  log.child("seed").warn("slow", { ms: 9 });
  setLogLevel("ERROR");
  setLogLevel("loud");
  log.warn("silenced");
  log.error("broken");

  expect(getLogLevel()).toBe("error");
  expect(printed.log.mock.calls).toEqual([["[store]", "db.open", null]]);
  expect(printed.warn.mock.calls).toEqual([["[store:seed]", "slow", { ms: 9 }]]);
  expect(printed.error.mock.calls).toEqual([["[store]", "broken"]]);
  const ts = expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/);
  expect(kept).toStrictEqual([
    { ts, level: "DEBUG", scope: "store", msg: "quiet" },
    { ts, level: "INFO", scope: "store", msg: "db.open", data: null },
    { ts, level: "WARN", scope: "store:seed", msg: "slow", data: { ms: 9 } },
    { ts, level: "WARN", scope: "store", msg: "silenced" },
    { ts, level: "ERROR", scope: "store", msg: "broken" },
  ]);
});

test("the buffer keeps the last 500 entries and answers by level and number", () => {
  for (let n = 1; n <= 501; n++) log[n % 100 ? "debug" : "warn"](`${n}`);
  const messages = (...query: Parameters<typeof getLogBuffer>) =>
    getLogBuffer(...query).map(({ msg }) => msg);

  expect(messages()).toHaveLength(500);
  expect(messages()[0]).toBe("2");
  expect(messages("Warn", 2)).toEqual(["400", "500"]);
  expect(messages("no level", 1)).toEqual(["501"]);
});

test("logged data becomes plain, whatever it holds", () => {
  class Account {
    name = "Savings";
    parent = this;
    refresh = () => {};
    get secret() {
      return 1;
    }
  }
  const broken = Object.defineProperty({ fine: 1 }, "broken", {
    enumerable: true,
    get() {
      throw new Error("no");
    },
  });
  const error = new RangeError("too far");
  const shared = { day: new Date(0) };

  expect(
    plainData([new Account(), broken, { error }, shared, shared, new Map([["a", 1n]]), /x/, null]),
  ).toStrictEqual([
    { name: "Savings", parent: "[circular]", refresh: "[function refresh]" },
    { fine: 1, broken: "[unreadable]" },
    { error: { name: "RangeError", message: "too far", stack: error.stack } },
    { day: new Date(0) },
    { day: new Date(0) },
    [["a", "1"]],
    "[object RegExp]",
    null,
  ]);

  log.error("failed", error);
  expect(JSON.parse(exportLogs())).toMatchObject([{ msg: "failed", data: { name: "RangeError" } }]);
});

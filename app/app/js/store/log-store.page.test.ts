import type { LogEntry } from "@quibra/logger";
import { beforeEach, expect, test, vi } from "vitest";
import { _resetDB, getDB } from "./connection.ts";
import {
  appendLog,
  clearLogs,
  getLogCount,
  getLogHistory,
  initLogStore,
  pruneOlderThan,
} from "./log-store.ts";
import { addRecords, deleteDatabase, openVersion } from "./test-database.ts";

const DAY = 24 * 60 * 60 * 1000;

beforeEach(async () => {
  await deleteDatabase();
  await clearLogs();
});

function entry(msg: string, more: Partial<LogEntry> = {}): LogEntry {
  return { ts: new Date().toISOString(), level: "INFO", scope: "test", msg, ...more };
}

function messages(entries: LogEntry[]): string[] {
  return entries.filter(({ scope }) => scope === "test").map(({ msg }) => msg);
}

test("entries from before the open are stored first, in their order", async () => {
  appendLog(entry("one"));
  appendLog(entry("two"));
  expect(await getLogHistory()).toEqual([]);
  expect(await getLogCount()).toBe(0);

  await getDB();
  appendLog(entry("three"));
  expect(messages(await getLogHistory())).toEqual(["one", "two", "three"]);

  await _resetDB();
  appendLog(entry("between two connections"));
  await getDB();
  expect(messages(await getLogHistory()).at(-1)).toBe("between two connections");
});

test("clearing before the open drops what waits, later it empties the store", async () => {
  appendLog(entry("dropped"));
  await clearLogs();
  const db = await openVersion(12);
  initLogStore(db);
  expect(await getLogHistory()).toEqual([]);

  appendLog(entry("stored"));
  expect(await getLogCount()).toBe(1);
  appendLog(entry("on its way"));
  await clearLogs();
  expect(await getLogCount()).toBe(0);
  db.close();
});

test("history is filtered by exact level, by part of the scope, and cut to the last entries", async () => {
  await getDB();
  await clearLogs();
  appendLog(entry("a", { scope: "bank-connect", level: "ERROR" }));
  appendLog(entry("b", { scope: "bank-connect" }));
  appendLog(entry("c", { level: "ERROR" }));
  const find = async (filter: Parameters<typeof getLogHistory>[0]) =>
    (await getLogHistory(filter)).map(({ msg }) => msg).join("");

  expect(await find({ level: "ERROR" })).toBe("ac");
  expect(await find({ level: "error" })).toBe("");
  expect(await find({ scope: "BANK", level: "all" })).toBe("ab");
  expect(await find({ limit: 2 })).toBe("bc");
  expect(await find({ limit: 0 })).toBe("abc");
});

test("data the database cannot hold is stored in plain form, without a word on the console", async () => {
  const print = vi.spyOn(console, "error");
  await getDB();
  await clearLogs();
  const error = new TypeError("no such row");
  appendLog(entry("failed", { data: { error, node: document.body, retry() {} } }));
  appendLog({ ...entry("plain"), extra: 1 } as LogEntry);

  const [failed, plain] = await getLogHistory();
  expect(failed?.data).toEqual({
    error: { name: "TypeError", message: "no such row", stack: error.stack },
    node: "[object HTMLBodyElement]",
    retry: "[function retry]",
  });
  expect(Object.keys(plain ?? {}).sort()).toEqual(["id", "level", "msg", "scope", "ts"]);
  expect(print).not.toHaveBeenCalled();
});

test("one entry over the cap makes room for many", async () => {
  const db = await openVersion(12);
  const full = Array.from({ length: 5000 }, (_, n) => entry(`${n}`));
  await addRecords(db, { logs: full });
  initLogStore(db);
  expect(await getLogCount()).toBe(5000);
  appendLog(entry("last straw"));
  const left = messages(await getLogHistory());
  expect(left).toHaveLength(4500);
  expect([left[0], left.at(-1)]).toEqual(["501", "last straw"]);
  db.close();
});

test("a burst is written in a few transactions", async () => {
  const db = await openVersion(12);
  initLogStore(db);
  const transactions = vi.spyOn(db, "transaction");
  for (let n = 0; n < 3000; n++) appendLog(entry(`${n}`));
  expect(await getLogCount()).toBe(3000);
  expect(transactions.mock.calls.length).toBeLessThan(5);
  db.close();
});

test("old entries go when the connection arrives, and again after every 200 appends", async () => {
  const old = entry("old", { ts: new Date(Date.now() - 15 * DAY).toISOString() });
  const recent = entry("recent", { ts: new Date(Date.now() - 13 * DAY).toISOString() });
  const db = await openVersion(12);
  await addRecords(db, { logs: [recent, old] });
  initLogStore(db);
  expect(messages(await getLogHistory())).toEqual(["recent"]);

  for (let n = 0; n < 200; n++) appendLog(old);
  await expect.poll(() => getLogCount()).toBe(1);
  await pruneOlderThan(12 * DAY);
  expect(await getLogCount()).toBe(0);
  db.close();
});

/*
 * Walks the change log through appending, reading and pruning in one sequence, which needs an
 * empty log at the start because the numbers are expected to begin at 1.
 */
import { expect, test } from "vitest";
import { appendChangeLog, changeLogCount, changeLogSince, pruneChangeLog } from "./change-log.ts";
import { getDeviceId } from "./device-id.ts";

test("entries are numbered in order, read from a number on, and pruned below one", async () => {
  const change = { recordType: "transaction", recordId: 7, op: "update" } as const;
  const given = { timestamp: "2026-01-01T00:00:00.000Z", deviceId: "phone" };
  expect(await appendChangeLog(change)).toBe(1);
  expect(await appendChangeLog(change)).toBe(2);
  expect(await appendChangeLog({ ...change, ...given })).toBe(3);
  expect(await changeLogSince(1)).toEqual([
    { ...change, recordId: "7", timestamp: expect.any(String), deviceId: getDeviceId(), seq: 2 },
    { ...change, recordId: "7", ...given, seq: 3 },
  ]);
  // Both bounds are exclusive: pruning below 2 removes only entry 1, and reading after 3 finds
  // nothing.
  await pruneChangeLog(2);
  expect(await changeLogCount()).toBe(2);
  expect(await changeLogSince(3)).toEqual([]);
});

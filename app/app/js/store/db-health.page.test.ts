/*
 * Runs the health check and the integrity scan against a real database that is deleted and
 * reopened at version 12 before each test. The tests damage the schema, the history rows or the
 * records, then compare the returned report and the log buffer with that damage. They share `db`,
 * which a test may replace, so the cleanup closes whichever connection it holds last.
 */
import { clearLogBuffer, getLogBuffer } from "@quibra/logger";
import { afterEach, beforeEach, expect, test } from "vitest";
import { requestResult } from "../lib/idb.ts";
import { DB_NAME } from "./connection.ts";
import { runDbHealthCheck, runDbIntegrityScan } from "./db-health.ts";
import { addRecords, deleteDatabase, openVersion } from "./test-database.ts";

let db: IDBDatabase;

beforeEach(async () => {
  localStorage.clear();
  await deleteDatabase();
  db = await openVersion(12);
  // Cleared last, because the tests match the whole buffer and an entry logged during setup would
  // make them fail.
  clearLogBuffer();
});

afterEach(() => db.close());

test("a new database is healthy", async () => {
  const report = await runDbHealthCheck(db);
  expect(report).toMatchObject({ ok: true, missingStores: [], missingIndexes: [], errors: [] });
  expect(report.schemaMetaCurrent).toMatchObject({ version: 12 });
  expect(getLogBuffer()).toMatchObject([{ level: "INFO", msg: "db-health.result" }]);
  expect(globalThis).toHaveProperty("_dbHealth", report);
});

test("missing stores and indexes are told", async () => {
  // An upgrade to version 13 cannot start while a connection to version 12 is open.
  db.close();
  const request = indexedDB.open(DB_NAME, 13);
  request.onupgradeneeded = () => {
    request.result.deleteObjectStore("dovets");
    request.transaction?.objectStore("logs").deleteIndex("level");
  };
  db = await requestResult(request);
  expect(await runDbHealthCheck(db)).toMatchObject({
    ok: false,
    storesOk: false,
    missingStores: ["dovets"],
    missingIndexes: [{ store: "logs", index: "level" }],
  });
  expect(getLogBuffer()).toMatchObject([{ level: "WARN", data: { missingIndexes: 1 } }]);
});

test("a half restore and failed migrations are told", async () => {
  const failure = { fromVersion: 9, toVersion: 10, error: "no room", failedAt: "then" };
  localStorage.setItem("_quib_migration_failure", JSON.stringify(failure));
  // One account without transactions is what sets `hangSuspected`.
  await addRecords(db, {
    accounts: [{ name: "Savings" }],
    schema_meta: [
      { key: "step_12_to_13", status: "failed", error: "Error: no", migratedAt: "now" },
      { key: "merchant_db_version", value: "3" },
    ],
  });
  expect(await runDbHealthCheck(db)).toMatchObject({
    ok: false,
    hangSuspected: true,
    accountCount: 1,
    merchantSeeded: true,
    migrationFailedSteps: [{ step: "step_12_to_13", error: "Error: no", at: "now" }],
    unreportedMigrationFailure: failure,
  });
  // The check only reads the pending failure, so it must still be stored afterwards.
  expect(localStorage.getItem("_quib_migration_failure")).not.toBeNull();
});

test("a check that cannot finish ends in the report", async () => {
  // On a closed connection the first transaction in `checkSchema` throws. The error must land in
  // `errors` instead of rejecting.
  db.close();
  const report = await runDbHealthCheck(db);
  expect(report).toMatchObject({ ok: false, errors: [expect.stringContaining("closing")] });
  expect(getLogBuffer().map(({ msg }) => msg)).toEqual([
    "db-health.check.failed",
    "db-health.result",
  ]);
});

test("the integrity scan finds faulty records", async () => {
  const good = { date: "2024-02-29", amount: -12.5, raw: "COFFEE" };
  // The database is new, so the records get ids 1 to 8 in this order. Records 1 and 2 form a
  // duplicate group because the amounts -12.5 and "-12.5" count as equal. Record 6 names a day
  // that 2023 does not have, while record 7 is valid because a time may follow the day. No
  // transaction has id 99.
  await addRecords(db, {
    transactions: [
      good,
      { ...good, amount: "-12.5" },
      { date: "2024-02-29" },
      { ...good, amount: "abc" },
      { ...good, date: "not a date" },
      { ...good, date: "2023-02-29" },
      { ...good, date: "2024-02-29T10:00:00.000Z" },
      { ...good, raw: null },
    ],
    overrides: [{ txId: 8 }, { txId: 99 }],
  });
  expect(await runDbIntegrityScan(db)).toEqual({
    ok: false,
    checkedAt: expect.any(String),
    sampled: false,
    txScanned: 8,
    overridesScanned: 2,
    missingRequiredFields: [{ id: 3, missing: ["amount"] }],
    invalidAmount: [{ id: 4, amount: "abc" }],
    invalidDate: [
      { id: 5, date: "not a date" },
      { id: 6, date: "2023-02-29" },
    ],
    brokenDedupKeys: [3, 8].map((id) => ({ id, reason: "null field in [date,amount,raw]" })),
    duplicateDedupGroups: [{ key: ["2024-02-29", -12.5, "COFFEE"], ids: [1, 2] }],
    orphanedOverrides: [{ txId: 99 }],
    errors: [],
  });
  expect(getLogBuffer()).toMatchObject([{ level: "WARN", data: { invalidDate: 2, txScanned: 8 } }]);

  // Record 8 is outside the sample, but its override must not be reported as orphaned.
  expect(await runDbIntegrityScan(db, { sampleSize: 1 })).toMatchObject({
    sampled: true,
    txScanned: 1,
    missingRequiredFields: [],
    orphanedOverrides: [{ txId: 99 }],
  });
});

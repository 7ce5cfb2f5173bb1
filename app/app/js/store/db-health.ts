/** Checks the main database for problems: its schema at every open, and its records on request. */

import { messageOf } from "@quibra/common";
import { createLogger, plainConsole } from "@quibra/logger";
import { requestResult } from "../lib/idb.ts";
import { type MigrationFailure, pendingMigrationFailure } from "./migrations.ts";
import { EXPECTED_INDEXES, EXPECTED_STORES } from "./schema.ts";

/**
 * The fields start out with healthy values that the steps of `runDbHealthCheck` replace. A zero or
 * an empty list therefore proves something only if `errors` is empty and the store concerned
 * exists.
 */
export interface DbHealthReport {
  ok: boolean;
  checkedAt: string;
  storesOk: boolean;
  indexesOk: boolean;
  missingStores: string[];
  missingIndexes: { store: string; index: string }[];
  migrationFailed: boolean;
  migrationFailedSteps: { step: string; error: unknown; at: unknown }[];
  /** True if there are accounts but no transactions, as after a restore that stopped halfway. */
  hangSuspected: boolean;
  /**
   * This is logged for information and does not count towards `ok`.
   */
  merchantSeeded: boolean;
  unreportedMigrationFailure: MigrationFailure | null;
  txCount: number;
  accountCount: number;
  schemaMetaCurrent: MetaRow | null;
  errors: string[];
}

/**
 * The inherited lists are the same arrays that the scan fills, not copies of them.
 */
export interface DbIntegrityReport extends IntegrityFindings {
  ok: boolean;
  checkedAt: string;
  sampled: boolean;
  txScanned: number;
  overridesScanned: number;
  errors: string[];
}

interface IntegrityFindings {
  missingRequiredFields: { id: IDBValidKey; missing: string[] }[];
  invalidAmount: { id: IDBValidKey; amount: unknown }[];
  invalidDate: { id: IDBValidKey; date: unknown }[];
  /** Records outside the `dedup` index, which duplicate detection cannot see. */
  brokenDedupKeys: { id: IDBValidKey; reason: string }[];
  /**
   * Records that agree in date, amount and raw, where the amounts 5 and "5" count as equal.
   */
  duplicateDedupGroups: {
    key: [date: unknown, amount: number, raw: unknown];
    ids: IDBValidKey[];
  }[];
  orphanedOverrides: { txId: IDBValidKey }[];
}

type MetaRow = Record<string, unknown> & { key: string };

/** A stored transaction before validation. Only its key can be trusted. */
interface ScannedRecord {
  id: IDBValidKey;
  date?: unknown;
  amount?: unknown;
  raw?: unknown;
}

const log = createLogger("db-health");

/** This check is cheap enough to run at every open. It never rejects. */
export async function runDbHealthCheck(db: IDBDatabase): Promise<DbHealthReport> {
  const report: DbHealthReport = {
    ok: true,
    checkedAt: new Date().toISOString(),
    storesOk: true,
    indexesOk: true,
    missingStores: [],
    missingIndexes: [],
    migrationFailed: false,
    migrationFailedSteps: [],
    hangSuspected: false,
    merchantSeeded: false,
    unreportedMigrationFailure: null,
    txCount: 0,
    accountCount: 0,
    schemaMetaCurrent: null,
    errors: [],
  };
  // The order matters: `checkSchema` fills `missingStores`, which the next two steps consult
  // before they open a transaction. If a step throws, the later ones are skipped and the recorded
  // error makes `ok` false.
  try {
    checkSchema(db, report);
    await countRecords(db, report);
    await readHistory(db, report);
    report.unreportedMigrationFailure = pendingMigrationFailure();
  } catch (error) {
    report.errors.push(messageOf(error));
    log.error("db-health.check.failed", { error: messageOf(error) });
  }
  const { storesOk, indexesOk, missingStores, missingIndexes } = report;
  const { hangSuspected, migrationFailed, merchantSeeded, txCount, accountCount } = report;
  const unreportedFailure = report.unreportedMigrationFailure !== null;
  report.ok =
    storesOk &&
    indexesOk &&
    !hangSuspected &&
    !migrationFailed &&
    !unreportedFailure &&
    report.errors.length === 0;

  log[report.ok ? "info" : "warn"]("db-health.result", {
    ok: report.ok,
    txCount,
    accountCount,
    missingStores,
    missingIndexes: missingIndexes.length,
    hangSuspected,
    migrationFailed,
    merchantSeeded,
  });
  if (!report.ok) {
    plainConsole.warn("[db-health] Issues detected:", {
      missingStores,
      missingIndexes,
      hangSuspected,
      migrationFailed,
      unreportedFailure,
    });
  }
  // For the developer console.
  Object.assign(globalThis, { _dbHealth: report });
  return report;
}

function checkSchema(db: IDBDatabase, report: DbHealthReport): void {
  report.missingStores = EXPECTED_STORES.filter((store) => !db.objectStoreNames.contains(store));
  report.storesOk = report.missingStores.length === 0;
  for (const [store, indexes] of Object.entries(EXPECTED_INDEXES)) {
    // Opening a transaction on a missing store would throw and end the whole check, and the store
    // has already been reported.
    if (report.missingStores.includes(store)) continue;
    const { indexNames } = db.transaction(store).objectStore(store);
    for (const index of indexes) {
      if (!indexNames.contains(index)) report.missingIndexes.push({ store, index });
    }
  }
  report.indexesOk = report.missingIndexes.length === 0;
}

async function countRecords(db: IDBDatabase, report: DbHealthReport): Promise<void> {
  const stores = ["transactions", "accounts"];
  if (stores.some((store) => report.missingStores.includes(store))) return;
  // One transaction covers both counts, so no write can land between them and distort the
  // comparison below.
  const tx = db.transaction(stores);
  [report.txCount, report.accountCount] = await Promise.all([
    requestResult(tx.objectStore("transactions").count()),
    requestResult(tx.objectStore("accounts").count()),
  ]);
  // No transactions and 1 account is suspicious, but a new database with 0 of both is not.
  report.hangSuspected = report.txCount === 0 && report.accountCount > 0;
}

async function readHistory(db: IDBDatabase, report: DbHealthReport): Promise<void> {
  if (report.missingStores.includes("schema_meta")) return;
  const history = db.transaction("schema_meta").objectStore("schema_meta");
  const rows: MetaRow[] = await requestResult(history.getAll());
  report.schemaMetaCurrent = rows.find(({ key }) => key === "current") ?? null;
  // A row such as "step_12_to_13" with the status "failed" is picked up. The prefix test passes
  // over rows such as "current" that describe no single step.
  report.migrationFailedSteps = rows
    .filter(({ key, status }) => key.startsWith("step_") && status === "failed")
    .map(({ key, error, migratedAt }) => ({ step: key, error, at: migratedAt }));
  report.migrationFailed = report.migrationFailedSteps.length > 0;
  // A version row whose value is empty or absent does not count as seeded.
  report.merchantSeeded = rows.some(({ key, value }) => key === "merchant_db_version" && !!value);
}

/**
 * Reads every transaction, so it runs only on request. `sampleSize` limits how many of them are
 * inspected. Never rejects.
 */
export async function runDbIntegrityScan(
  db: IDBDatabase,
  { sampleSize = 0 }: { sampleSize?: number } = {},
): Promise<DbIntegrityReport> {
  const findings: IntegrityFindings = {
    missingRequiredFields: [],
    invalidAmount: [],
    invalidDate: [],
    brokenDedupKeys: [],
    duplicateDedupGroups: [],
    orphanedOverrides: [],
  };
  // Spreading `findings` copies references to its lists, so whatever is pushed later shows up in
  // the report too. The lists must be filled in place: assigning a new list to a field of
  // `findings` would leave the report with the old one.
  const report: DbIntegrityReport = {
    ok: false,
    checkedAt: new Date().toISOString(),
    sampled: sampleSize > 0,
    txScanned: 0,
    overridesScanned: 0,
    ...findings,
    errors: [],
  };
  // `ok` starts as false, so this early return already reports a failed scan.
  if (!db.objectStoreNames.contains("transactions")) {
    report.errors.push("transactions store missing");
    return report;
  }
  try {
    const transactions = db.transaction("transactions").objectStore("transactions");
    const records: ScannedRecord[] = await requestResult(transactions.getAll());
    // `getAll` returns records in key order, so a sample of 100 holds the 100 lowest ids and is
    // not a random choice. A size of zero or less inspects everything.
    const inspected = sampleSize > 0 ? records.slice(0, sampleSize) : records;
    report.txScanned = inspected.length;
    inspectRecords(inspected, findings);

    if (db.objectStoreNames.contains("overrides")) {
      const overrides = db.transaction("overrides").objectStore("overrides");
      // This store's keys are themselves transaction ids, so the override values need not be
      // loaded.
      const txIds = await requestResult(overrides.getAllKeys());
      report.overridesScanned = txIds.length;
      // Built from all records, not just the inspected ones, because a sample would otherwise make
      // the overrides of the remaining transactions look orphaned. The type of an id matters: 8
      // and "8" do not match.
      const known = new Set(records.map(({ id }) => id));
      for (const txId of txIds) if (!known.has(txId)) findings.orphanedOverrides.push({ txId });
    }
  } catch (error) {
    report.errors.push(messageOf(error));
  }
  // Only the lengths of the lists go to the log. The ids, amounts and dates stay in the report.
  const counts = Object.entries(findings).map(([name, list]) => [name, list.length] as const);
  report.ok = report.errors.length === 0 && counts.every(([, count]) => count === 0);

  const { ok, txScanned, overridesScanned } = report;
  log[ok ? "info" : "warn"]("db-integrity.result", {
    ok,
    txScanned,
    overridesScanned,
    ...Object.fromEntries(counts),
  });
  // For the developer console.
  Object.assign(globalThis, { _dbIntegrity: report });
  return report;
}

/**
 * Fills the lists in a single pass. One record can land in several of them: without an amount it
 * has both a missing field and a broken key.
 */
function inspectRecords(records: ScannedRecord[], findings: IntegrityFindings): void {
  const groups = new Map<string, IntegrityFindings["duplicateDedupGroups"][number]>();
  // The defaults turn undefined into null, so an absent field and a stored null are treated alike
  // below.
  for (const { id, date = null, amount = null, raw = null } of records) {
    // `raw` is left out here, so a record that lacks only `raw` is reported just as a broken key.
    const missing = Object.entries({ date, amount }).filter(([, value]) => value === null);
    if (missing.length > 0) {
      findings.missingRequiredFields.push({ id, missing: missing.map(([name]) => name) });
    }
    // Numeric text passes: "-12.5" converts to -12.5, whereas "abc" gives NaN and is reported.
    if (amount !== null && !Number.isFinite(Number(amount))) {
      findings.invalidAmount.push({ id, amount });
    }
    if (date !== null && !isReadableDate(date)) findings.invalidDate.push({ id, date });

    if (date === null || amount === null || raw === null) {
      findings.brokenDedupKeys.push({ id, reason: "null field in [date,amount,raw]" });
      // Without this, records with the same gaps would be grouped and reported as duplicates of
      // each other.
      continue;
    }
    // A Map compares arrays by identity, so the three values are turned into one string.
    // `String(amount)` lets -12.5 and "-12.5" share a key, and the JSON quoting keeps the text of
    // one field from running into the next.
    const key = JSON.stringify([date, String(amount), raw]);
    const group = groups.get(key);
    if (group) group.ids.push(id);
    else groups.set(key, { key: [date, Number(amount), raw], ids: [id] });
  }
  for (const group of groups.values()) {
    if (group.ids.length > 1) findings.duplicateDedupGroups.push(group);
  }
}

/** Returns whether the value is a real calendar day, optionally followed by a time. */
function isReadableDate(value: unknown): boolean {
  if (typeof value !== "string" || Number.isNaN(Date.parse(value))) return false;
  // Only the day goes through the round trip, because a date without a time is read as UTC and
  // comes back unchanged in any time zone. The full text could shift: "2024-02-29T23:30:00-05:00"
  // is already March 1 in UTC.
  const day = /^\d{4}-\d\d-\d\d/.exec(value)?.[0];
  // `Date.parse` alone would accept February 30 and roll it over into March.
  return day !== undefined && new Date(day).toISOString().startsWith(day);
}

/** Brings a database of any earlier version, or a new one, to the current schema, step by step. */

import { isRecord, messageOf } from "@quibra/common";
import { plainConsole } from "@quibra/logger";
import { SCHEMA, SCHEMA_META, type StoreSchema } from "./schema.ts";
import { EPOCH, ZERO_DEVICE } from "./sync-stamps.ts";

export type Migration = (db: IDBDatabase, tx: IDBTransaction) => void;

/** What is left of an upgrade that failed: the database itself forgets the attempt. */
export interface MigrationFailure {
  fromVersion: number;
  toVersion: number;
  error: string;
  failedAt: string;
}

const FAILURE_KEY = "_quib_migration_failure";

export const migrateV1 = storesSince(1);
export const migrateV2 = storesSince(2);
export const migrateV3 = storesSince(3);
export const migrateV4 = storesSince(4);
export const migrateV5 = storesSince(5);
export const migrateV6 = storesSince(6);
export const migrateV7 = storesSince(7);
export const migrateV8 = storesSince(8);
export const migrateV9 = storesSince(9);
export const migrateV10 = storesSince(10);
export const migrateV11: Migration = (db, tx) => {
  storesSince(11)(db, tx);
  stampTransactions(tx);
};
export const migrateV12 = storesSince(12);

/** Entry N upgrades version N to N + 1. */
export const MIGRATIONS: readonly Migration[] = [
  migrateV1,
  migrateV2,
  migrateV3,
  migrateV4,
  migrateV5,
  migrateV6,
  migrateV7,
  migrateV8,
  migrateV9,
  migrateV10,
  migrateV11,
  migrateV12,
];

/** Runs the pending steps inside the upgrade's transaction; a step that throws undoes them all. */
export function runMigrations(
  db: IDBDatabase,
  upgradeTx: IDBTransaction,
  oldVersion: number,
  newVersion: number,
): void {
  createStore(db, SCHEMA_META);
  const history = upgradeTx.objectStore(SCHEMA_META.name);
  const steps = MIGRATIONS.slice(oldVersion, newVersion);
  for (const [index, migrate] of steps.entries()) {
    const fromVersion = oldVersion + index;
    const toVersion = fromVersion + 1;
    const key = `step_${fromVersion}_to_${toVersion}`;
    const row = { key, fromVersion, toVersion, migratedAt: new Date().toISOString() };
    try {
      migrate(db, upgradeTx);
    } catch (error) {
      plainConsole.error(`[migration] FAILED v${fromVersion}→v${toVersion}:`, error);
      keepFailure({
        fromVersion,
        toVersion,
        error: messageOf(error),
        failedAt: new Date().toISOString(),
      });
      history.put({ ...row, status: "failed", error: String(error) });
      throw error;
    }
    history.put({ ...row, status: "ok" });
  }
  history.put({
    key: "current",
    version: newVersion,
    previousVersion: oldVersion,
    lastMigratedAt: new Date().toISOString(),
    stepCount: steps.length,
  });
}

/** The failure of the last upgrade that was undone, if nobody has consumed it yet. */
export function pendingMigrationFailure(): MigrationFailure | null {
  try {
    const text = localStorage.getItem(FAILURE_KEY) ?? "null";
    const failure: MigrationFailure = JSON.parse(text);
    return isRecord(failure) ? failure : null;
  } catch {
    return null;
  }
}

export function consumePendingMigrationFailure(): MigrationFailure | null {
  const failure = pendingMigrationFailure();
  try {
    localStorage.removeItem(FAILURE_KEY);
  } catch {
    // Then there was nothing to read either.
  }
  return failure;
}

function keepFailure(failure: MigrationFailure): void {
  try {
    localStorage.setItem(FAILURE_KEY, JSON.stringify(failure));
  } catch {
    // The console has it.
  }
}

function storesSince(version: number): Migration {
  return (db) => {
    for (const store of SCHEMA) if (store.since === version) createStore(db, store);
  };
}

function createStore(db: IDBDatabase, schema: StoreSchema): void {
  const { name, keyPath, autoIncrement, indexes = [] } = schema;
  if (db.objectStoreNames.contains(name)) return;
  const store = db.createObjectStore(name, { keyPath, autoIncrement });
  for (const { name, keyPath, multiEntry } of indexes) {
    store.createIndex(name, keyPath, { multiEntry });
  }
}

/**
 * Gives transactions from before sync stamps existed stamps that no real install writes. The walk
 * goes on after the steps have run; the upgrade commits when it is through.
 */
function stampTransactions(tx: IDBTransaction): void {
  const request = tx.objectStore("transactions").openCursor();
  request.onsuccess = () => {
    const cursor = request.result;
    if (!cursor) return;
    const { createdAt } = cursor.value;
    const created = typeof createdAt === "string" ? createdAt : EPOCH;
    const stamps = {
      createdAt: created,
      updatedAt: created,
      lastModifiedBy: ZERO_DEVICE,
      schemaVersion: "1.1.0",
    };
    const missing = Object.entries(stamps).filter(
      ([name]) => typeof cursor.value[name] !== "string",
    );
    if (missing.length > 0) cursor.update({ ...cursor.value, ...Object.fromEntries(missing) });
    cursor.continue();
  };
}

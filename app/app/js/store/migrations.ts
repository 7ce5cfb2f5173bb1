/** Upgrades a new or older database to the current schema, one version at a time. */

import { isRecord, messageOf } from "@quibra/common";
import { plainConsole } from "@quibra/logger";
import { SCHEMA, SCHEMA_META, type StoreSchema } from "./schema.ts";
import { EPOCH, ZERO_DEVICE } from "./sync-stamps.ts";

export type Migration = (db: IDBDatabase, tx: IDBTransaction) => void;

/** Describes a failed upgrade. It is kept in localStorage, because the database rolls back. */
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

/** Returns the last failed upgrade, or null if there is none or it has been consumed. */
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
    // localStorage is unavailable, so there is no stored failure to remove.
  }
  return failure;
}

function keepFailure(failure: MigrationFailure): void {
  try {
    localStorage.setItem(FAILURE_KEY, JSON.stringify(failure));
  } catch {
    // The failure has already been printed to the console.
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
 * Adds placeholder sync stamps to transactions stored before stamps existed. The cursor keeps
 * running after the migration steps have returned, and the upgrade commits once it reaches the end.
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

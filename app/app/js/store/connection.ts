/** Holds the single connection to the main database and opens the store's transactions on it. */

import { messageOf } from "@quibra/common";
import { createLogger, plainConsole } from "@quibra/logger";
import { inTransaction, sharedDatabase, type TransactionOptions } from "../lib/idb.ts";
import { initPrivacyGateStore } from "../privacy-gate-store.ts";
import { runDbHealthCheck } from "./db-health.ts";
import { initLogStore } from "./log-store.ts";
import { seedMerchantsIfEmpty } from "./merchant-store.ts";
import { runMigrations } from "./migrations.ts";

export { idbAdd, idbComplete, idbCount, idbGet, idbGetAll, idbGetAllByKey } from "../lib/idb.ts";

export const DB_NAME = "quib";
export const DB_VERSION = 12;

export const log = createLogger("store");

/**
 * `getDB` returns the same promise of the open connection to every caller. If opening fails, it
 * keeps rejecting until the page is reloaded. The connection can close, so call `getDB` at the
 * start of each operation instead of keeping its result.
 */
export const { connect: getDB, reset: _resetDB } = sharedDatabase({
  name: DB_NAME,
  version: DB_VERSION,
  upgrade(db, tx, oldVersion) {
    log.info("db.migrate", { fromVersion: oldVersion, toVersion: DB_VERSION });
    runMigrations(db, tx, oldVersion, DB_VERSION);
  },
  blocked: () => log.warn("db.open.blocked", { version: DB_VERSION }),
  failed: (error) => log.error("db.open.failed", { error: messageOf(error) }),
  async opened(db) {
    initLogStore(db);
    initPrivacyGateStore(db);
    log.info("db.open", { version: DB_VERSION });
    try {
      await seedMerchantsIfEmpty(db);
    } catch (error) {
      log.error("merchant-db.seed.failed", { error: messageOf(error) });
      plainConsole.error("[merchant-db] Seeding failed:", error);
    }
    runDbHealthCheck(db).catch((error) => {
      log.error("db-health.uncaught", { error: messageOf(error) });
    });
  },
});

/** The body of a transaction. It receives the object stores in the order they were named. */
export type Work<Names extends readonly string[], T> = (...stores: Stores<Names>) => T | Promise<T>;

type Stores<Names extends readonly string[]> = { [Index in keyof Names]: IDBObjectStore };

type StoreOptions = Omit<TransactionOptions, "mode">;

/**
 * Runs `work` in a read-only transaction. There is no timeout by default, because a single long
 * request reports no progress and would look stuck.
 */
export function read<const Names extends readonly string[], T>(
  names: Names,
  work: Work<Names, T>,
  options?: StoreOptions,
): Promise<T> {
  return transact(names, work, { mode: "readonly", timeoutMs: Infinity, ...options });
}

/**
 * Runs `work` in a transaction that commits all of its changes or none. The promise resolves once
 * they are on disk, unless `durability` is "relaxed".
 */
export function write<const Names extends readonly string[], T>(
  names: Names,
  work: Work<Names, T>,
  options?: StoreOptions,
): Promise<T> {
  return transact(names, work, { mode: "readwrite", durability: "strict", ...options });
}

async function transact<Names extends readonly string[], T>(
  names: Names,
  work: Work<Names, T>,
  options: TransactionOptions,
): Promise<T> {
  return inTransaction(await getDB(), names, options, (tx) =>
    work(...(names.map((name) => tx.objectStore(name)) as Stores<Names>)),
  );
}

/** The one connection to the main database, and the transactions that the store modules open on it. */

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

/** Shared by the store modules. */
export const log = createLogger("store");

/**
 * `getDB` gives the open connection, the same promise to everyone; a failed open stays failed until
 * the page is loaded again. Ask for it at the start of each operation and do not keep it.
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

/** Gets the stores of its transaction, in the order in which they were named. */
export type Work<Names extends readonly string[], T> = (...stores: Stores<Names>) => T | Promise<T>;

type Stores<Names extends readonly string[]> = { [Index in keyof Names]: IDBObjectStore };

type StoreOptions = Omit<TransactionOptions, "mode">;

/** Reads the stores as they are at one moment. Without a time limit: one long read shows no progress. */
export function read<const Names extends readonly string[], T>(
  names: Names,
  work: Work<Names, T>,
  options?: StoreOptions,
): Promise<T> {
  return transact(names, work, { mode: "readonly", timeoutMs: Infinity, ...options });
}

/**
 * Changes the stores, wholly or not at all. What is reported as done has reached the disk, unless
 * `durability` is "relaxed".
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

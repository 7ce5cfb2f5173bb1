/** The one connection to the main database, and the requests that the store modules place on it. */

import { messageOf } from "@quibra/common";
import { createLogger, plainConsole } from "@quibra/logger";
import { requestResult, sharedDatabase } from "../lib/idb.ts";
import { initPrivacyGateStore } from "../privacy-gate-store.ts";
import { runDbHealthCheck } from "./db-health.ts";
import { initLogStore } from "./log-store.ts";
import { seedMerchantsIfEmpty } from "./merchant-store.ts";
import { runMigrations } from "./migrations.ts";

export { idbComplete } from "../lib/idb.ts";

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

// Asynchronous, so that a key the database cannot accept rejects like any other failure.

export async function idbGet<T>(
  source: IDBObjectStore | IDBIndex,
  key: IDBValidKey,
): Promise<T | undefined> {
  return requestResult(source.get(key));
}

/** Gives the key of the added record. */
export async function idbAdd(store: IDBObjectStore, record: unknown): Promise<IDBValidKey> {
  return requestResult(store.add(record));
}

export async function idbGetAll<T>(store: IDBObjectStore): Promise<T[]> {
  return requestResult(store.getAll());
}

export async function idbGetAllByKey<T>(index: IDBIndex, key: IDBValidKey): Promise<T[]> {
  return requestResult(index.getAll(IDBKeyRange.only(key)));
}

export async function idbCount(store: IDBObjectStore): Promise<number> {
  return requestResult(store.count());
}

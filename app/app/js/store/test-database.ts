/** Helps tests to create, inspect and break the database. */

import { openTransaction, requestResult } from "../lib/idb.ts";
import { _resetDB, DB_NAME, idbGetAll, read } from "./connection.ts";
import { runMigrations } from "./migrations.ts";

/** Closes and deletes the database. The next `getDB` creates a new one. */
export async function deleteDatabase(): Promise<void> {
  await _resetDB();
  await requestResult(indexedDB.deleteDatabase(DB_NAME));
}

/** Opens the database at an earlier schema version, as an older release would have left it. */
export async function openVersion(version: number): Promise<IDBDatabase> {
  const request = indexedDB.open(DB_NAME, version);
  request.onupgradeneeded = ({ oldVersion }) => {
    const tx = request.transaction;
    if (tx) runMigrations(request.result, tx, oldVersion, version);
  };
  return requestResult(request);
}

/** Adds the records of each store, all in one transaction. */
export async function addRecords(
  db: IDBDatabase,
  records: Record<string, readonly unknown[]>,
): Promise<void> {
  const tx = openTransaction(db, Object.keys(records), { mode: "readwrite" });
  const added = Object.entries(records).flatMap(([store, rows]) =>
    rows.map((row) => requestResult(tx.objectStore(store).add(row))),
  );
  await Promise.all(added);
}

/** Returns all records of a store, in key order. */
export function recordsIn(store: string): Promise<Record<string, unknown>[]> {
  return read([store], idbGetAll<Record<string, unknown>>);
}

/**
 * Calls `meddle` before each `add` or `put` on the store, until the returned function is called. If
 * `meddle` throws, the write throws. It may also abort the transaction.
 */
export function meddleWithWrites(
  name: string,
  meddle: (record: Record<string, unknown>, store: IDBObjectStore) => void,
): () => void {
  const { add, put } = IDBObjectStore.prototype;
  const before = (write: typeof add) =>
    function (this: IDBObjectStore, record: Record<string, unknown>, key?: IDBValidKey) {
      if (this.name === name) meddle(record, this);
      return write.call(this, record, key);
    };
  Object.assign(IDBObjectStore.prototype, { add: before(add), put: before(put) });
  return () => void Object.assign(IDBObjectStore.prototype, { add, put });
}

/**
 * Makes writes throw for the records that `which` selects, until the returned function is called.
 */
export function failWrites(
  name: string,
  which: (record: Record<string, unknown>) => boolean = () => true,
): () => void {
  return meddleWithWrites(name, (record) => {
    if (which(record)) throw new Error("The disk is broken");
  });
}

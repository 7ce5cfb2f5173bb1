/** Databases for tests of what is kept in them. */

import { requestResult } from "../lib/idb.ts";
import { _resetDB, DB_NAME } from "./connection.ts";
import { runMigrations } from "./migrations.ts";

/** Leaves no database behind; the next `getDB` creates a new one. */
export async function deleteDatabase(): Promise<void> {
  await _resetDB();
  await requestResult(indexedDB.deleteDatabase(DB_NAME));
}

/** A database of an earlier version, as that version's application would have left it. */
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
  const tx = db.transaction(Object.keys(records), "readwrite");
  const added = Object.entries(records).flatMap(([store, rows]) =>
    rows.map((row) => requestResult(tx.objectStore(store).add(row))),
  );
  await Promise.all(added);
}

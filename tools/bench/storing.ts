/** Storing the finished rows of a large import, and the least that the browser needs for it. */

import { changeLogCount } from "#js/store/change-log.ts";
import { sampleRows } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { getDB, storeNewRows, type TransactionFields } from "#js/store.ts";
import type { Figure } from "./figure.ts";
import { ROWS } from "./statement.ts";
import { time } from "./time.ts";

export const figures: Figure[] = [
  {
    work: "store 100,000 finished rows",
    measure: () => timeStoring(sampleRows(ROWS), storeNewRows),
    yardstick: {
      name: "bare IndexedDB calls for the same rows, indexes and log entries",
      measure: () => timeStoring(sampleRows(ROWS), storeBare),
    },
    goal: 1.2,
    rounds: 3,
    store: "scratch",
  },
];

/** Times one way of storing rows, in a new database. */
export async function timeStoring<Source>(
  source: Source,
  store: (source: Source) => Promise<unknown>,
): Promise<number> {
  await deleteDatabase();
  await getDB();
  const taken = await time(() => store(source));
  if ((await changeLogCount()) !== ROWS) throw new Error("Not all rows were stored.");
  return taken;
}

/** Writes the same records to the same stores, without checking them or yielding to the page. */
export async function storeBare(rows: TransactionFields[]): Promise<void> {
  const db = await getDB();
  const addAll = (name: string, records: object[]) =>
    new Promise((resolve, reject) => {
      const tx = db.transaction(name, "readwrite");
      const store = tx.objectStore(name);
      for (const record of records) store.add(record);
      tx.oncomplete = resolve;
      tx.onabort = reject;
    });
  const now = new Date().toISOString();
  const device = crypto.randomUUID();
  const stamps = { createdAt: now, updatedAt: now, lastModifiedBy: device, schemaVersion: "1.1.0" };
  await addAll(
    "transactions",
    rows.map((row) => ({ ...row, ...stamps })),
  );
  const entry = { recordType: "transaction", op: "insert", timestamp: now, deviceId: device };
  await addAll(
    "change_log",
    rows.map((_, index) => ({ ...entry, recordId: String(index + 1) })),
  );
}

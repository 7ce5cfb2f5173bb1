/** The page's side of `npm run bench`: work to measure, and what to measure it against. */

import { DB_NAME, getDB } from "../../app/app/js/store/connection.ts";

async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

Object.assign(globalThis, {
  openDatabase: () => time(getDB),
  /** The browser's own opening of the same database. */
  openDatabaseBare: () =>
    time(
      () =>
        new Promise((resolve, reject) => {
          const request = indexedDB.open(DB_NAME);
          request.onsuccess = resolve;
          request.onerror = reject;
        }),
    ),
});

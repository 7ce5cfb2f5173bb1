/** Editing many of 100,000 stored rows in the workspace. */

import { sampleRows } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { getDB, getTransactionCount, importTransactions } from "#js/store.ts";
import { editCategory } from "../../app/app/workspace/js/actions/edits.ts";
import { boot } from "../../app/app/workspace/js/main.ts";
import { tbody } from "../../app/app/workspace/js/screen/table/elements.ts";
import { state } from "../../app/app/workspace/js/state/state.ts";
import "../kit/page-look.ts";
import "../../app/app/workspace/css/workspace.css";
import { AN_INSTANT, type Figure } from "./figure.ts";
import { ROWS } from "./statement.ts";
import { atRest, painted, time } from "./time.ts";

export const figures: Figure[] = [
  {
    work: "workspace: a category for 1,000 rows, to the painted table",
    async measure() {
      await openRows();
      const ids = state.ALL_DATA.slice(0, 1000).map(({ id }) => id);
      return time(async () => {
        // The promise isn't awaited, so the time ends at the next painted frame even if the edit
        // is still pending then.
        void editCategory(ids.map((id) => ({ id, cat: "Pets", sub: "" })));
        await painted();
      });
    },
    yardstick: AN_INSTANT,
    goal: 3,
    rounds: 5,
    store: "scratch",
  },
  {
    work: "workspace: store a category for all 100,000 rows",
    async measure() {
      await openRows();
      const entries = state.ALL_DATA.map(({ id }) => ({ id, cat: "Pets", sub: "" }));
      // Here the promise is returned to time(), which awaits it, so the figure runs until the edit
      // resolves.
      return time(() => editCategory(entries));
    },
    yardstick: {
      name: "bare IndexedDB calls for the same rows and overrides",
      async measure() {
        // This also fills state.ALL_DATA, from which storeBare takes its rows, and it stays
        // outside the time.
        await openRows();
        return time(storeBare);
      },
    },
    goal: 1.5,
    rounds: 1,
    store: "scratch",
  },
];

/** Opens the workspace over a store that holds the rows, whatever earlier figures have left there. */
export async function openRows(): Promise<void> {
  // Only the number of rows is compared. A store with exactly 100,000 rows is kept, along with any
  // categories that earlier rounds gave them; one with 99,999 is deleted and filled anew.
  if ((await getTransactionCount()) !== ROWS) {
    await deleteDatabase();
    await importTransactions(sampleRows(ROWS));
  }
  boot();
  // The table is looked at once a frame until it has a row, so this would wait forever over an
  // empty store.
  while (tbody.rows.length === 0) await painted();
  await atRest();
}

/** Writes the same records without reading or checking anything. */
async function storeBare(): Promise<void> {
  const db = await getDB();
  // One transaction spans both stores, so the rows and their overrides are committed together or
  // not at all. Nothing may be awaited before the last put, because IndexedDB commits a
  // transaction that is left without requests.
  const tx = db.transaction(["transactions", "overrides"], "readwrite");
  const done = new Promise((resolve, reject) => {
    tx.oncomplete = resolve;
    tx.onabort = reject;
  });
  const updatedAt = new Date().toISOString();
  const changes = { cat: "Pets", sub: "", needsReview: false };
  const [rows, overrides] = [tx.objectStore("transactions"), tx.objectStore("overrides")];
  for (const { isIncome: _, ...row } of state.ALL_DATA) {
    // A put replaces the whole record, so the row's other fields are copied too. The changes come
    // last in order to win over the row's own cat, sub and needsReview.
    rows.put({ ...row, ...changes });
    overrides.put({ txId: row.id, changes, updatedAt });
  }
  await done;
}

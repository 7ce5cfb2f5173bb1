/** The page's side of `npm run crash`: work to be cut off, and a look at what is left. */

import { requestResult } from "#js/lib/idb.ts";
import { read } from "#js/store/connection.ts";
import { sampleRows } from "#js/store/sample-rows.ts";
import * as store from "#js/store.ts";
import type { CrashPage, Work } from "./works.ts";

const WORK: Record<Work, (rows: number) => Promise<unknown>> = {
  import: (rows) => store.storeNewRows(sampleRows(rows, 2)),
  restore: (rows) =>
    store.importJSON({
      transactions: sampleRows(rows, 3).map((row, index) => ({ ...row, id: index + 1 })),
      accounts: [{ name: "Checking", type: "checking" }],
      overrides: [{ txId: 1, changes: { notes: "From the backup" } }],
    }),
  rename: () => store.renameAccount("Visa", "Everyday card"),
};

/** These differ from run to run. */
const UNSTEADY = new Set(["exportedAt", "createdAt", "updatedAt", "lastModifiedBy"]);

export default {
  async fill(rows) {
    const { addedIds } = await store.storeNewRows(sampleRows(rows));
    await store.updateAccountMeta("Visa", { type: "credit", creditLimit: 5000 });
    await store.batchUpdateTag(addedIds.slice(0, 100), "holiday", "add");
  },
  async perform(work, rows) {
    // The page does other things meanwhile, and its log is written to the same database.
    const chatter = setInterval(() => console.debug("[crash] still working"), 10);
    await WORK[work](rows).finally(() => clearInterval(chatter));
  },
  async look() {
    const ledger = await store.exportJSON();
    const indexes = await read(["transactions"], (rows) =>
      Promise.all([...rows.indexNames].map((name) => requestResult(rows.index(name).getAllKeys()))),
    );
    const text = JSON.stringify([ledger, indexes], (key, value) =>
      UNSTEADY.has(key) ? undefined : value,
    );
    const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text));
    return {
      rows: ledger.transactions.length,
      fingerprint: new Uint32Array(digest).join("-"),
      leftovers: Boolean(await globalThis.quib?.backupExists?.()),
    };
  },
} satisfies CrashPage;

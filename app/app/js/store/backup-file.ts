/**
 * Writes the ledger as a backup file. The transactions are converted while the database is still
 * reading, which is faster than one `JSON.stringify` at the end and lets the page respond.
 */

import { idbGetAll, idbReadRanges } from "../lib/idb.ts";
import type { Backup } from "./backup-format.ts";
import { DB_VERSION, read } from "./connection.ts";
import { LEDGER, withIntactLedger } from "./ledger.ts";
import type { Transaction } from "./transactions.ts";

const ROWS_AT_ONCE = 500;

/** Returns what `exportJSON` returns, as JSON indented by two spaces, and throws when it does. */
export function exportFile(): Promise<Blob> {
  return withIntactLedger(() =>
    read(LEDGER, async (transactions, accounts, overrides) => {
      const rows: BlobPart[] = [];
      await idbReadRanges<Transaction>(transactions, ROWS_AT_ONCE, (range) => {
        rows.push(new Blob([rows.length > 0 ? "," : "", itemsText(range)]));
      });
      if (rows.length > 0) rows.push("\n  ");

      const rest: Backup = {
        schemaVersion: DB_VERSION,
        exportedAt: new Date().toISOString(),
        transactions: [],
        accounts: await idbGetAll(accounts),
        overrides: await idbGetAll(overrides),
      };
      const text = JSON.stringify(rest, null, 2);
      // The first list in the text is the empty one that stands for the transactions.
      const gap = text.indexOf("[]") + 1;
      return new Blob([text.slice(0, gap), ...rows, text.slice(gap)], { type: "application/json" });
    }),
  );
}

/** Returns the text of the items without brackets, indented for a list at the file's top level. */
function itemsText(items: readonly object[]): string {
  return JSON.stringify([items], null, 2).slice("[\n  [".length, -"\n  ]\n]".length);
}

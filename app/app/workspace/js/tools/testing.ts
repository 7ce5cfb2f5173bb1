/** Brings the workspace up for a test, over rows that are stored. */

import { deleteDatabase } from "#js/store/test-database.ts";
import { getTransactions, importTransactions, type TransactionFields } from "#js/store.ts";
import { loadHistoryStacks } from "../actions/history.ts";
import { loadData } from "../actions/load.ts";
import { withIncome } from "../model/rows.ts";
import { showRows } from "../testing.ts";

/** The rows get the ids 1, 2, 3 and so on. */
export async function showStored(rows: readonly TransactionFields[]): Promise<void> {
  await deleteDatabase();
  await loadHistoryStacks();
  await showRows([]);
  await importTransactions(rows);
  await loadData();
}

/** Returns the stored rows as the workspace would load them. */
export async function storedRows(): Promise<object[]> {
  return (await getTransactions()).map(withIncome);
}

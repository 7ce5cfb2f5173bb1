/** Replaces the user's records with those of a backup or of the sample household. */

import { readBackup } from "../store/backup-format.ts";
import { clearAllGroupings } from "../store/expense-sessions.ts";
import { clearStack, importJSON } from "../store.ts";

/** To be answered before `loadDemoDataset` replaces any transactions. */
export const DEMO_QUESTION =
  "Load demo data?\n\nThis replaces your current transactions, accounts, and tags with the Varnel-family sample dataset.";

/** How many records of each kind were restored. */
export interface RestoreResult {
  transactions: number;
  accounts: number;
}

/**
 * Every restore goes through this function. If the data is no backup, it throws a message for the
 * user and changes nothing.
 */
export async function restoreBackup(data: unknown): Promise<RestoreResult> {
  const { transactions, accounts } = readBackup(data);
  // A backup brings its own ids, so an older undo entry would delete or rewrite other payments, and
  // an expense session would categorise others than it shows.
  await clearStack("undo_stack");
  await clearStack("redo_stack");
  await clearAllGroupings();
  await importJSON(data);
  return { transactions: transactions.length, accounts: accounts.length };
}

export async function loadDemoDataset(): Promise<RestoreResult> {
  return restoreBackup(await fetchDemoDataset());
}

/** Returns the sample household as a backup. */
export async function fetchDemoDataset(): Promise<unknown> {
  const response = await fetch("./family-v2.json");
  if (!response.ok) throw new Error(`Failed to fetch demo data (HTTP ${response.status})`);
  return response.json();
}

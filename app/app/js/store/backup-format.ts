/** The record of backup files, of the host's safety copy and of the sample household. */

import { isRecord } from "@quibra/common";
import type { Account } from "./accounts.ts";
import { DB_VERSION } from "./connection.ts";
import type { Override, Transaction } from "./transactions.ts";

/** The ledger's records exactly as they are stored, in the order of their keys. */
export interface Backup {
  schemaVersion: number;
  exportedAt: string;
  transactions: Transaction[];
  accounts: Account[];
  overrides: Override[];
}

/** What a restore takes from a backup. What the records hold is not looked into. */
export interface BackupContent {
  schemaVersion: number;
  transactions: readonly object[];
  accounts: readonly object[];
  overrides: readonly object[];
}

/**
 * The store counts on from the highest id it has ever held, even after it was cleared, and cannot
 * count beyond 2^53: one id near that would end all imports for good.
 */
const HIGHEST_ID = 2 ** 52;

/** The one check before every restore. Throws a message for the user where the value is no backup. */
export function readBackup(data: unknown): BackupContent {
  const notABackup = "this file is not a Quibra backup";
  if (!isRecord(data)) throw refusal(notABackup);
  const schemaVersion = Number(data.schemaVersion ?? data.version ?? 1);
  if (schemaVersion > DB_VERSION) {
    throw refusal(
      `backup is from schema v${schemaVersion}, but this app only supports up to v${DB_VERSION}. Please update the app`,
    );
  }
  if (!Array.isArray(data.transactions)) throw refusal(notABackup);
  const transactions = recordsOf(data, "transactions");
  checkIds(transactions);
  const accounts = recordsOf(data, "accounts");
  return { schemaVersion, transactions, accounts, overrides: recordsOf(data, "overrides") };
}

function recordsOf(data: Record<string, unknown>, list: string): Record<string, unknown>[] {
  const records = data[list] ?? [];
  if (Array.isArray(records) && records.every(isRecord)) return records;
  throw refusal(`the ${list} of this backup are damaged`);
}

function checkIds(transactions: readonly Record<string, unknown>[]): void {
  const seen = new Set<unknown>();
  for (const { id } of transactions) {
    if (id === undefined) continue;
    if (seen.has(id)) throw refusal(`this backup holds transaction ${id} twice`);
    if (typeof id === "number" && id > HIGHEST_ID) throw refusal(`the id ${id} is too large`);
    seen.add(id);
  }
}

function refusal(reason: string): Error {
  return new Error(`Cannot import: ${reason}.`);
}

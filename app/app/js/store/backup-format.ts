/** Defines the format shared by backup files, the host's safety copy and the sample household. */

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

/** The parts of a backup that a restore uses. The fields of its records are not validated. */
export interface BackupContent {
  schemaVersion: number;
  transactions: readonly object[];
  accounts: readonly object[];
  overrides: readonly object[];
}

/**
 * IndexedDB generates ids upward from the highest one a store has ever held, even after it is
 * cleared, and stops at 2^53. Restoring an id near that limit would make all later imports fail.
 */
const HIGHEST_ID = 2 ** 52;

/**
 * Validates a backup before every restore. Throws an error worded for the user if it is invalid.
 */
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

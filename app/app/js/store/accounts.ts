/**
 * Stores the user's settings for each account. An account needs no record here: it exists as soon
 * as a transaction names it.
 */

import { idbEach } from "../lib/idb.ts";
import { idbGet, idbGetAll, idbGetAllByKey } from "./connection.ts";
import { changeLedger, readLedger } from "./ledger.ts";
import type { Transaction } from "./transactions.ts";

export interface Account {
  name: string;
  /** If this is empty, the type is inferred from the name. */
  type?: string;
  /** Selects the bank's icon. "none" shows no icon, and an empty value infers it from the name. */
  bankSlug?: string;
  /** A credit card's limit, or 0 if none is set. */
  creditLimit?: number;
}

/** Returns the account records, sorted by name. */
export function getAccounts(): Promise<Account[]> {
  return readLedger(["accounts"], idbGetAll<Account>);
}

/** Replaces any record with the same name. */
export async function addAccount(account: Account): Promise<void> {
  await changeLedger(["accounts"], (accounts) => accounts.put(account));
}

/** Merges the patch into the account's record, creating it if needed. `patch.name` is ignored. */
export async function updateAccountMeta(
  name: string,
  patch: Partial<Account>,
): Promise<Account | undefined> {
  if (!name) return undefined;
  return changeLedger(["accounts"], async (accounts) => {
    const merged = { ...((await idbGet<Account>(accounts, name)) ?? { name }), ...patch, name };
    accounts.put(merged);
    return merged;
  });
}

/**
 * Returns the number of transactions that moved. Renaming to a name that is in use merges the two
 * accounts. The old record's settings are dropped, because the accounts editor saves them again.
 */
export function renameAccount(oldName: string, newName: string): Promise<number> {
  return repoint(oldName, newName, async (accounts) => {
    if (!(await idbGet(accounts, newName))) accounts.put({ name: newName });
  });
}

/** Returns the number of transactions that moved. The target's record is not created or changed. */
export function mergeAccounts(sourceAccount: string, targetAccount: string): Promise<number> {
  return repoint(sourceAccount, targetAccount);
}

/** Moves the account's rows, deletes its record and runs `also`, all in one transaction. */
async function repoint(
  from: string,
  to: string,
  also?: (accounts: IDBObjectStore) => Promise<void>,
): Promise<number> {
  if (!from || !to || from === to) return 0;
  return changeLedger(["transactions", "accounts"], async (transactions, accounts) => {
    const rows = await idbGetAllByKey<Transaction>(transactions.index("account"), from);
    await idbEach(rows, (row) => transactions.put({ ...row, account: to }));
    accounts.delete(from);
    await also?.(accounts);
    return rows.length;
  });
}

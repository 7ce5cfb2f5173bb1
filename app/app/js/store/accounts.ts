/** What the user has said about accounts. An account itself exists wherever a transaction names it. */

import { idbEach } from "../lib/idb.ts";
import { idbGet, idbGetAll, idbGetAllByKey } from "./connection.ts";
import { changeLedger, readLedger } from "./ledger.ts";
import type { Transaction } from "./transactions.ts";

export interface Account {
  name: string;
  /** Empty leaves it to be told from the name. */
  type?: string;
  /** Picks the bank's icon: "none" for no icon, empty to tell the bank from the name. */
  bankSlug?: string;
  /** Of a credit card; 0 is none. */
  creditLimit?: number;
}

/** In the order of their names. */
export function getAccounts(): Promise<Account[]> {
  return readLedger(["accounts"], idbGetAll<Account>);
}

/** Takes the place of a record of the same name. */
export async function addAccount(account: Account): Promise<void> {
  await changeLedger(["accounts"], (accounts) => accounts.put(account));
}

/** Lays the patch over the account's record, which need not exist yet. A patch never renames. */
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
 * Gives the number of transactions that moved. A name that is in use merges the two accounts. What
 * the old record said is not carried over: the accounts editor writes it anew.
 */
export function renameAccount(oldName: string, newName: string): Promise<number> {
  return repoint(oldName, newName, async (accounts) => {
    if (!(await idbGet(accounts, newName))) accounts.put({ name: newName });
  });
}

/** Gives the number of transactions that moved. The target's record, or its absence, stays. */
export function mergeAccounts(sourceAccount: string, targetAccount: string): Promise<number> {
  return repoint(sourceAccount, targetAccount);
}

/** Moves every transaction and drops the old record, in one transaction with what `also` does. */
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

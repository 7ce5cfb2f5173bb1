/** Works out what accounts are worth from their transactions. */

import { isZero } from "./csv/running-balance.ts";
import { addDays } from "./lib/days.ts";
import { toCents } from "./lib/money.ts";
import { accountOf, amountOf, balanceOf } from "./row-fields.ts";
import { rowsByDate } from "./rows-by-date.ts";

/** The fields of a transaction that the walk reads. */
interface Row {
  date?: string;
  amount: number;
  balance?: number;
  account?: string;
}

type Account = Pick<AccountSummary, "name"> & Partial<AccountSummary>;

/** What an account is worth after one of its rows. */
export interface BalanceStep {
  date: Date;
  account: string;
  value: number;
}

/** A step together with the figures of its row. */
interface Entry {
  step: BalanceStep;
  amount: number;
  balance: number;
}

export interface AccountValue {
  name: string;
  balance: number;
  /** The change over the 30 days before. */
  delta30d: number;
}

export interface AccountSummary extends AccountValue {
  type: string | null;
  bankSlug: string | null;
  creditLimit: number | null;
}

/**
 * Returns a step for each row that has a date, oldest first. Rows of one day keep the given order.
 *
 * A statement without balances leaves 0 in its rows, so only another balance sets the value, and
 * otherwise the amount is added to it. An account that was really emptied reaches 0 that way too.
 * Debt is always negative, even where the statement counts it upwards.
 */
export function walkBalances(rows: readonly Row[]): BalanceStep[] {
  const steps: BalanceStep[] = [];
  const accounts = new Map<string, Entry[]>();
  for (const day of rowsByDate(rows).sort((a, b) => a.date.getTime() - b.date.getTime())) {
    for (const row of day.rows) {
      const step = { date: day.date, account: accountOf(row) || "Unknown", value: 0 };
      const entries = accounts.get(step.account) ?? [];
      if (entries.length === 0) accounts.set(step.account, entries);
      entries.push({ step, amount: amountOf(row), balance: balanceOf(row) });
      steps.push(step);
    }
  }
  for (const entries of accounts.values()) fillInValues(entries);
  return steps;
}

/** Returns the value of each account that has a row by `moment`, or after all rows without one. */
export function valuesAt(steps: readonly BalanceStep[], moment?: Date): Map<string, number> {
  const values = new Map<string, number>();
  const limit = moment?.getTime() ?? Number.POSITIVE_INFINITY;
  for (const { date, account, value } of steps) {
    if (date.getTime() > limit) break;
    values.set(account, value);
  }
  return values;
}

/** Returns the accounts that have a row by `asOf`, those with the most money or debt first. */
export function perAccountSummaries(steps: readonly BalanceStep[], asOf?: Date): AccountValue[] {
  const earlier = valuesAt(steps, addDays(asOf ?? new Date(), -30));
  return [...valuesAt(steps, asOf)]
    .map(([name, balance]) => {
      return { name, balance, delta30d: toCents(balance - (earlier.get(name) ?? 0)) };
    })
    .sort((a, b) => Math.abs(b.balance) - Math.abs(a.balance));
}

/** Adds each account's record to `perAccountSummaries`. Records without rows come last. */
export function summarizeAccounts(
  rows: readonly Row[],
  accounts: readonly Account[],
  asOf?: Date,
): AccountSummary[] {
  const values = perAccountSummaries(walkBalances(rows), asOf);
  const records = new Map(accounts.map((account) => [account.name, account]));
  const active = new Set(values.map(({ name }) => name));
  const idle = [...records.keys()].filter((name) => !active.has(name));
  return [...values, ...idle.map((name) => ({ name, balance: 0, delta30d: 0 }))].map(
    ({ name, balance, delta30d }) => {
      const { type, bankSlug, creditLimit } = records.get(name) ?? {};
      return {
        name,
        type: type || null,
        bankSlug: bankSlug || null,
        creditLimit: creditLimit || null,
        balance,
        delta30d,
      };
    },
  );
}

function fillInValues(entries: readonly Entry[]): void {
  const sign = countsDebtUpwards(entries) ? -1 : 1;
  let value = 0;
  for (const { step, amount, balance } of entries) {
    value = balance === 0 ? value + amount : sign * balance;
    step.value = toCents(value);
  }
}

/**
 * Tells whether an account's balances are amounts owed, which a purchase raises. That is so if more
 * of the exact steps from one balance to the next, the first from 0, run against the amounts
 * between them than with them.
 */
function countsDebtUpwards(entries: readonly Entry[]): boolean {
  let [agreed, opposed, moved] = [0, 0, 0];
  let last: Entry | undefined;
  for (const entry of entries) {
    moved += entry.amount;
    if (entry.balance === 0) continue;
    const change = entry.balance - (last?.balance ?? 0);
    if (!isZero(moved)) {
      if (isZero(change - moved)) agreed += 1;
      else if (isZero(change + moved) && !(last && hasOrdinaryCause(last, entry))) opposed += 1;
    }
    moved = 0;
    last = entry;
  }
  return opposed > agreed;
}

/**
 * Two neighbouring amounts of one size can make an ordinary account look like debt: a purchase and
 * its refund where the bank gives the balance before each payment, or two equal fares of one day
 * that are stored in the wrong order. Such a step proves nothing.
 */
function hasOrdinaryCause(from: Entry, to: Entry): boolean {
  const change = to.balance - from.balance;
  const isSameDay = from.step.date.getTime() === to.step.date.getTime();
  return isZero(change - from.amount) || (isSameDay && isZero(change + from.amount));
}

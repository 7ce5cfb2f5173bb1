/** What accounts are worth, told by their transactions. */

import { isZero } from "./csv/running-balance.ts";
import { addDays } from "./lib/days.ts";
import { toCents } from "./lib/money.ts";
import { accountOf, amountOf, balanceOf, createDateReader } from "./row-fields.ts";

/** What is read of a transaction. */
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

interface Standing {
  value: number;
  /** Whether its balances tell what is owed, as a card's may: a purchase raises them. */
  countsDebt: boolean;
}

export interface AccountSummary {
  name: string;
  type: string | null;
  bankSlug: string | null;
  creditLimit: number | null;
  balance: number;
  /** Since 30 days before. */
  delta30d: number;
}

/**
 * A step for each row that has a date, oldest first, those of one day in the order given. A statement
 * that tells no balance leaves 0 in its rows, so only another balance sets the value; else the amount
 * is added to it. An account that was truly emptied comes to 0 that way too.
 */
export function walkBalances(rows: readonly Row[]): BalanceStep[] {
  const dateOf = createDateReader();
  const dated = rows.flatMap((row) => {
    const date = dateOf(row);
    return date ? { row, date } : [];
  });
  const standings = new Map<string, Standing>();
  return dated
    .sort((a, b) => a.date.getTime() - b.date.getTime())
    .map(({ row, date }) => {
      const account = accountOf(row) || "Unknown";
      const standing = standingAfter(row, standings.get(account));
      standings.set(account, standing);
      return { date, account, value: toCents(standing.value) };
    });
}

/** Of the accounts that have a row by then. Without a moment, after all rows. */
export function valuesAt(steps: readonly BalanceStep[], moment?: Date): Map<string, number> {
  const values = new Map<string, number>();
  for (const { date, account, value } of steps) {
    if (moment && date > moment) break;
    values.set(account, value);
  }
  return values;
}

/** Every account that has rows or a record, those with the most money or debt first. */
export function summarizeAccounts(
  rows: readonly Row[],
  accounts: readonly Account[],
  asOf?: Date,
): AccountSummary[] {
  const steps = walkBalances(rows);
  const values = valuesAt(steps, asOf);
  const earlier = valuesAt(steps, addDays(asOf ?? new Date(), -30));
  const records = new Map(accounts.map((account) => [account.name, account]));
  return [...new Set([...values.keys(), ...records.keys()])]
    .map((name) => {
      const { type, bankSlug, creditLimit } = records.get(name) ?? {};
      const balance = values.get(name) ?? 0;
      return {
        name,
        type: type || null,
        bankSlug: bankSlug || null,
        creditLimit: creditLimit || null,
        balance,
        delta30d: toCents(balance - (earlier.get(name) ?? 0)),
      };
    })
    .sort((a, b) => Math.abs(b.balance) - Math.abs(a.balance));
}

function standingAfter(row: Row, before: Standing = { value: 0, countsDebt: false }): Standing {
  const [amount, balance] = [amountOf(row), balanceOf(row)];
  const movesAgainst = !isZero(amount) && isZero(before.value - amount - balance);
  if (balance !== 0) return { value: balance, countsDebt: movesAgainst };
  const isPaidOff = before.countsDebt && movesAgainst;
  return { ...before, value: isPaidOff ? 0 : before.value + amount };
}

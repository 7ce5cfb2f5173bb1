/** The figures of the Home screen, as pure functions of the rows and a moment. */

import { type AccountKind, accountKindOf } from "./account-kinds.ts";
import {
  type AccountValue,
  type BalanceStep,
  perAccountSummaries,
  walkBalances,
} from "./balances.ts";
import { addDays, daysBetween, endOfDay, endOfMonth, startOfMonth } from "./lib/days.ts";
import { groupBy } from "./lib/lists.ts";
import { sumMoney, toCents } from "./lib/money.ts";
import { descending } from "./lib/text.ts";
import { amountOf, catOf, dayOf } from "./row-fields.ts";
import { type RowsOfDate, rowsByDate } from "./rows-by-date.ts";
import type { Transaction } from "./store.ts";

/** The part of the work that does not depend on the as-of, and is done once for each load. */
export interface History {
  /** The rows that have a date, newest first. */
  days: Day[];
  steps: BalanceStep[];
  latest: Date;
}

type Day = RowsOfDate<Transaction>;

export interface DatedTransaction {
  row: Transaction;
  date: Date;
}

export interface HomeFigures {
  netWorth: number;
  netWorth30dDelta: number;
  monthSpend: number;
  monthIncome: number;
  /** What the previous month had cost by the same day of the month. */
  prevMonthSpend: number;
  spendDelta: number;
  topCategories: [label: string, amount: number][];
  recent: DatedTransaction[];
  groups: AccountGroup[];
}

export interface AccountGroup {
  id: AccountKind;
  label: string;
  accounts: AccountValue[];
  total: number;
  delta30d: number;
}

const RECENT_COUNT = 10;
const TOP_CATEGORY_COUNT = 5;

const GROUPS: readonly [AccountKind, label: string][] = [
  ["cash", "Cash"],
  ["investments", "Investments"],
  ["credit", "Credit"],
];

/**
 * Returns undefined if no row has a readable date. Pass the rows in the store's order, because the
 * order within a day decides an account's balance.
 */
export function readHistory(transactions: readonly Transaction[]): History | undefined {
  const steps = walkBalances(transactions);
  const latest = steps.at(-1)?.date;
  if (!latest) return undefined;
  const textOf = ({ rows }: Day) => dayOf(rows[0] ?? {});
  const days = rowsByDate(transactions).sort((a, b) => descending(textOf(a), textOf(b)));
  return { days, steps, latest };
}

export function summarize({ days, steps }: History, asOf: Date): HomeFigures {
  const accounts = perAccountSummaries(steps, asOf);
  const month = rowsBetween(days, startOfMonth(asOf), asOf);
  const monthSpend = spendOf(month);
  const prevMonthSpend = spendOf(rowsBetween(days, ...previousMonthToDate(asOf)));
  return {
    netWorth: sumMoney(accounts, ({ balance }) => balance),
    netWorth30dDelta: sumMoney(accounts, ({ delta30d }) => delta30d),
    monthSpend,
    monthIncome: sumMoney(month, (row) => Math.max(amountOf(row), 0)),
    prevMonthSpend,
    spendDelta: toCents(monthSpend - prevMonthSpend),
    topCategories: topCategories(month),
    recent: recentRows(days, asOf),
    groups: groupAccounts(accounts),
  };
}

/** Returns what had been spent since `from` by the end of each day, through the day of `to`. */
export function spendByDay(days: readonly Day[], from: Date, to: Date): number[] {
  const spent = new Array<number>(daysBetween(from, to) + 1).fill(0);
  for (const { date, rows } of days) {
    const day = daysBetween(from, date);
    if (day in spent) spent[day] = (spent[day] ?? 0) + spendOf(rows);
  }
  let total = 0;
  return spent.map((ofDay) => {
    total = toCents(total + ofDay);
    return total;
  });
}

/** Ends on the same day of the month as `asOf`, or on the last day of a shorter month. */
function previousMonthToDate(asOf: Date): [from: Date, to: Date] {
  const start = startOfMonth(asOf, -1);
  const day = Math.min(asOf.getDate(), endOfMonth(start).getDate());
  return [start, endOfDay(addDays(start, day - 1))];
}

function rowsBetween(days: readonly Day[], from: Date, to: Date): Transaction[] {
  return days.filter(({ date }) => date >= from && date <= to).flatMap(({ rows }) => rows);
}

function recentRows(days: readonly Day[], asOf: Date): DatedTransaction[] {
  return days
    .filter(({ date }) => date <= asOf)
    .slice(0, RECENT_COUNT)
    .flatMap(({ date, rows }) => rows.map((row) => ({ row, date })))
    .slice(0, RECENT_COUNT);
}

function topCategories(rows: readonly Transaction[]): HomeFigures["topCategories"] {
  const spent = rows.filter((row) => amountOf(row) < 0 && catOf(row) !== "");
  return [...groupBy(spent, catOf)]
    .map(([label, ofCategory]): [string, number] => [label, spendOf(ofCategory)])
    .sort(([, a], [, b]) => b - a)
    .slice(0, TOP_CATEGORY_COUNT);
}

function groupAccounts(all: readonly AccountValue[]): AccountGroup[] {
  const byKind = groupBy(all, ({ name }) => accountKindOf(name));
  return GROUPS.flatMap(([id, label]) => {
    const accounts = byKind.get(id);
    if (!accounts) return [];
    const total = sumMoney(accounts, ({ balance }) => balance);
    return { id, label, accounts, total, delta30d: sumMoney(accounts, ({ delta30d }) => delta30d) };
  });
}

function spendOf(rows: readonly Transaction[]): number {
  return sumMoney(rows, (row) => Math.max(-amountOf(row), 0));
}

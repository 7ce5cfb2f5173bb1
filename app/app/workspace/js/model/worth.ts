/** The figures of Home and Accounts. Their arithmetic is the one that the shell's screens use. */

import { type AccountStats, accountStatsIn } from "#js/account-figures.ts";
import { type DatedTransaction, type History, readHistory, spendByDay } from "#js/home-figures.ts";
import { netWorthAt } from "#js/home-series.ts";
import { lastDayEnds } from "#js/lib/days.ts";
import { toCents } from "#js/lib/money.ts";
import { rememberFor } from "#js/lib/remember.ts";
import type { Transaction } from "#js/store.ts";

type Rows = readonly Transaction[];

export interface NetWorth {
  /** The net worth at the end of each day, oldest first. */
  values: number[];
  days: Date[];
  current: number;
  /** Since the first of the days. */
  change: number;
}

const MONTH_DAYS = 30;

const PERIOD_DAYS: ReadonlyMap<string, number> = new Map([
  ["1w", 7],
  ["1m", MONTH_DAYS],
  ["3m", 90],
  ["6m", 180],
  ["1y", 365],
]);

export const PERIODS = [...PERIOD_DAYS.keys()];

/** An unknown period counts as a month. */
export function _computeNetWorth(rows: Rows, period: string, now: Date): NetWorth {
  const days = lastDayEnds((PERIOD_DAYS.get(period) ?? MONTH_DAYS) + 1, now);
  const values = netWorthAt(historyOf(rows).steps, days);
  const [first = 0, current = 0] = [values[0], values.at(-1)];
  return { values, days, current, change: toCents(current - first) };
}

/** Returns what had been spent since `from` by the end of each day, through the day of `to`. */
export function _computeSpending(rows: Rows, from: Date, to: Date): number[] {
  return spendByDay(historyOf(rows).days, from, to);
}

/** Returns the accounts with the most money or debt first. Their trend covers the last 30 days. */
export function _computeAccountStats(rows: Rows, now: Date): AccountStats[] {
  return accountStatsIn(lastDayEnds(MONTH_DAYS + 1, now), historyOf(rows).steps);
}

/** Returns the latest rows that have a date. Of one day, those that were stored last come first. */
export function newestRows(rows: Rows, count: number): DatedTransaction[] {
  return historyOf(rows)
    .days.slice(0, count)
    .flatMap(({ date, rows: ofDay }) =>
      ofDay.toSorted((a, b) => b.id - a.id).map((row) => ({ row, date })),
    )
    .slice(0, count);
}

const historyOf = rememberFor(
  (rows: Rows): Pick<History, "days" | "steps"> => readHistory(rows) ?? { days: [], steps: [] },
);

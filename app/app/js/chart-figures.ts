/** Income and spending by calendar month, as pure functions of the rows and a moment. */

import { dayFormat, lastMonths, monthsBetween, monthText } from "./lib/days.ts";
import { formatMoney, toCents } from "./lib/money.ts";
import { amountOf, createDateReader } from "./row-fields.ts";
import type { Transaction } from "./store.ts";

export interface MonthTotals {
  income: number;
  /** The sum of the debits, without a sign. */
  spend: number;
}

export interface MonthBucket extends MonthTotals {
  /** The month as "YYYY-MM". */
  key: string;
  label: string;
}

const MONTH_COUNT = 12;

const monthName = dayFormat({ month: "short" });

/**
 * Totals the twelve months that end with the month of `now`, oldest first. Rows outside them, and
 * rows without a readable date, are skipped.
 */
export function monthlyTotals(rows: readonly Transaction[], now: Date): MonthTotals[] {
  const months = Array.from({ length: MONTH_COUNT }, () => ({ income: 0, spend: 0 }));
  const dateOf = createDateReader();
  for (const row of rows) {
    const date = dateOf(row);
    const month = date && months[MONTH_COUNT - 1 - monthsBetween(date, now)];
    if (!month) continue;
    const amount = amountOf(row);
    if (amount < 0) month.spend -= amount;
    else month.income += amount;
  }
  return months.map(({ income, spend }) => ({ income: toCents(income), spend: toCents(spend) }));
}

/** Returns `monthlyTotals` with labels. January and the oldest month also name their year. */
export function aggregateMonthly(rows: readonly Transaction[], now: Date): MonthBucket[] {
  const totals = monthlyTotals(rows, now);
  return lastMonths(MONTH_COUNT, now).map((start, index) => {
    const key = monthText(start);
    const year = index === 0 || start.getMonth() === 0 ? ` ${key.slice(2, 4)}` : "";
    return { key, label: monthName(start) + year, income: 0, spend: 0, ...totals[index] };
  });
}

/**
 * Returns how far a chart of the months must reach: `top` above zero for the bars, and `depth` below
 * it for the worst net.
 */
export function extentOf(months: readonly MonthTotals[]): { top: number; depth: number } {
  return {
    top: Math.max(1, ...months.flatMap(({ income, spend }) => [income, spend])),
    depth: Math.max(0, ...months.map(({ income, spend }) => toCents(spend - income))),
  };
}

/** Shows cents only below $1,000: "$999.50", "$12,346". */
export function formatMonthAmount(amount: number): string {
  return formatMoney(amount, { form: Math.abs(amount) >= 1000 ? "whole" : "cents" });
}

/** Describes repeated charges in words: how often a charge has occurred, and at what interval. */

import { detectRecurring, type RecurringInfo } from "./classify/recurring.ts";
import { daysBetween, monthsBetween, parseDate } from "./lib/days.ts";
import { groupBy } from "./lib/lists.ts";
import { formatMoney, toCents } from "./lib/money.ts";
import { remember, rememberFor } from "./lib/remember.ts";
import { amountOf, dayOf, descriptionOf, hasAmount } from "./row-fields.ts";
import type { Transaction } from "./store.ts";

type Rows = readonly Transaction[];

type FrequencyLabels = Readonly<Record<RecurringInfo["frequency"], string>>;

/** The label for each frequency that `detectRecurring` reports. */
export const FREQ_LABEL: FrequencyLabels = {
  weekly: "Weekly",
  biweekly: "Every 2 weeks",
  monthly: "Monthly",
  bimonthly: "Every 2 months",
  quarterly: "Quarterly",
  semiannual: "Every 6 months",
  annual: "Annual",
  irregular: "Irregular",
};

/** The transaction list uses a single word for two of the frequencies. */
const LIST_LABEL: FrequencyLabels = {
  ...FREQ_LABEL,
  bimonthly: "Bimonthly",
  semiannual: "Semiannual",
};

/**
 * Returns a function that finds the rows of an amount in cents. Repeated charges have the same
 * amount, and a page shows only a few amounts, so each is searched for when it is first needed. That
 * is much quicker than grouping all rows. The result is cached by the identity of `rows`, so do not
 * mutate that array.
 */
export const rowsByCents = rememberFor((rows: Rows) => {
  const amounts = new Float64Array(rows.length);
  rows.forEach((row, at) => {
    amounts[at] = centsOf(row);
  });
  return remember((cents: number) => {
    const found: Transaction[] = [];
    for (let at = amounts.indexOf(cents); at >= 0; at = amounts.indexOf(cents, at + 1)) {
      found.push(rows[at] as Transaction);
    }
    return found;
  });
});

const repeatsAmong = rememberFor((rows: Rows) => {
  const rowsOf = rowsByCents(rows);
  const linesAt = remember((cents: number) => {
    const groups = groupBy(rowsOf(cents), likenessOf);
    return remember((likeness: string) => groupLine(groups.get(likeness) ?? []));
  });
  const recurringAt = remember((cents: number) => findRecurring(rowsOf(cents), "txn-list"));
  return { linesAt, recurringAt };
});

/**
 * Summarizes the rows that share this row's description and amount, as in
 * "3 transactions over 2mo · Σ −$48". Returns undefined if there is no other such row.
 */
export function groupLineOf(row: Transaction, rows: Rows): string | undefined {
  const isComparable = descriptionOf(row) !== "" && hasAmount(row);
  return isComparable ? repeatsAmong(rows).linesAt(centsOf(row))(likenessOf(row)) : undefined;
}

/** Returns how often the charge recurs, as in "Monthly, around the 5th", or undefined. */
export function cadenceOf(row: Transaction, rows: Rows): string | undefined {
  const info = repeatsAmong(rows).recurringAt(centsOf(row)).get(row.id);
  return info && cadenceText(info);
}

export function cadenceText({ frequency, dayOfMonth }: RecurringInfo): string {
  return frequency === "monthly" && dayOfMonth
    ? `Monthly, around the ${dayOfMonth}${ordinalSuffix(dayOfMonth)}`
    : LIST_LABEL[frequency];
}

/** Runs `detectRecurring`. If that throws, it logs a warning under `scope` and finds nothing. */
export function findRecurring(rows: Rows | undefined, scope: string): Map<number, RecurringInfo> {
  try {
    return detectRecurring(rows);
  } catch (error) {
    console.warn(`[${scope}] detectRecurring failed`, error);
    return new Map();
  }
}

/** Returns NaN for an unreadable amount, which keeps the row out of the group of real zeros. */
export function centsOf(row: Transaction): number {
  return hasAmount(row) ? Math.round(amountOf(row) * 100) : Number.NaN;
}

function likenessOf(row: Transaction): string {
  return descriptionOf(row).toLowerCase();
}

function groupLine(group: Rows): string | undefined {
  if (group.length < 2) return undefined;
  const dates = group.map(dayOf).sort();
  const total = toCents(group.reduce((sum, row) => sum + amountOf(row), 0));
  const sum = formatMoney(total, { sign: "both", form: "whole" });
  return `${group.length} transactions over ${duration(dates[0], dates.at(-1))} · Σ ${sum}`;
}

function duration(first?: string, last?: string): string {
  const [from, to] = [parseDate(first), parseDate(last)];
  if (!from || !to) return "";
  const months = monthsBetween(from, to);
  const parts = [months >= 12 && `${Math.floor(months / 12)}y`, months % 12 && `${months % 12}mo`];
  return parts.filter(Boolean).join(" ") || `${daysBetween(from, to)}d`;
}

/** Returns "st", "nd", "rd" or "th". */
export function ordinalSuffix(day: number): string {
  const isTeen = day >= 11 && day <= 13;
  return (!isTeen && ["th", "st", "nd", "rd"][day % 10]) || "th";
}

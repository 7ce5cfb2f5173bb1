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
 * Repeated charges have the same amount, and a page shows only a few amounts. The rows are therefore
 * grouped by amount up front, and each group is analyzed when one of its rows is first shown. The
 * result is cached by the identity of `rows`, so do not mutate that array.
 */
const repeatsAmong = rememberFor((rows: Rows) => {
  const byAmount = groupBy(rows, centsOf);
  const linesAt = remember((cents: number) => {
    const groups = groupBy(byAmount.get(cents) ?? [], likenessOf);
    return remember((likeness: string) => groupLine(groups.get(likeness) ?? []));
  });
  const recurringAt = remember((cents: number) => findRecurring(byAmount.get(cents), "txn-list"));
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
  if (!info) return undefined;
  const { frequency, dayOfMonth } = info;
  if (frequency === "monthly" && dayOfMonth) return `Monthly, around the ${ordinal(dayOfMonth)}`;
  return LIST_LABEL[frequency];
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
function centsOf(row: Transaction): number {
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

function ordinal(day: number): string {
  const isTeen = day >= 11 && day <= 13;
  return `${day}${(!isTeen && ["th", "st", "nd", "rd"][day % 10]) || "th"}`;
}

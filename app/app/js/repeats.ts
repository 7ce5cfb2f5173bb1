/** The line under a description: how often the same charge came, and in what rhythm. */

import { detectRecurring, type RecurringInfo } from "./classify/recurring.ts";
import { daysBetween, monthsBetween, parseDate } from "./lib/days.ts";
import { groupBy } from "./lib/lists.ts";
import { formatMoney, toCents } from "./lib/money.ts";
import { remember, rememberFor } from "./lib/remember.ts";
import { capitalized } from "./lib/text.ts";
import { descriptionOf } from "./merchant-icons.ts";
import type { Transaction } from "./store.ts";

type Rows = readonly Transaction[];

/**
 * Charges that repeat have one amount, and a page shows few amounts. So the rows are only sorted by
 * amount, and those of one amount are looked into when it is first shown.
 */
const repeatsAmong = rememberFor((rows: Rows) => {
  const byAmount = groupBy(rows, centsOf);
  const linesAt = remember((cents: number) => {
    const groups = groupBy(byAmount.get(cents) ?? [], likenessOf);
    return remember((likeness: string) => groupLine(groups.get(likeness) ?? []));
  });
  const recurringAt = remember((cents: number) => findRecurring(byAmount.get(cents)));
  return { linesAt, recurringAt };
});

/** "3 transactions over 2mo · Σ −$48", of the rows with this one's description and amount. */
export function groupLineOf(row: Transaction, rows: Rows): string | undefined {
  const isComparable = descriptionOf(row) !== "" && Number.isFinite(centsOf(row));
  return isComparable ? repeatsAmong(rows).linesAt(centsOf(row))(likenessOf(row)) : undefined;
}

export function cadenceOf(row: Transaction, rows: Rows): string | undefined {
  const info = repeatsAmong(rows).recurringAt(centsOf(row)).get(row.id);
  if (!info) return undefined;
  const { frequency, dayOfMonth } = info;
  if (frequency === "monthly" && dayOfMonth) return `Monthly, around the ${ordinal(dayOfMonth)}`;
  return frequency === "biweekly" ? "Every 2 weeks" : capitalized(frequency);
}

function centsOf({ amount }: Transaction): number {
  return Math.round(amount * 100);
}

function likenessOf(row: Transaction): string {
  return descriptionOf(row).toLowerCase();
}

function findRecurring(rows: Rows | undefined): Map<number, RecurringInfo> {
  try {
    return detectRecurring(rows);
  } catch (error) {
    console.warn("[txn-list] detectRecurring failed", error);
    return new Map();
  }
}

function groupLine(group: Rows): string | undefined {
  if (group.length < 2) return undefined;
  const dates = group.map(({ date }) => date ?? "").sort();
  const total = toCents(group.reduce((sum, { amount }) => sum + Number(amount), 0));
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

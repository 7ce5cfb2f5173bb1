/**
 * Computes the tools' answers from the transactions, which must be sorted newest first. The input
 * comes from the model, so any of its fields may be missing or of the wrong type.
 */

import { detectRecurring, type RecurringInfo } from "../classify/recurring.ts";
import { clamp } from "../lib/clamp.ts";
import { groupBy } from "../lib/lists.ts";
import { descending } from "../lib/text.ts";
import { amountOf, catOf, dayOf, subOf } from "../row-fields.ts";
import type { Transaction } from "../store.ts";

export type ToolInput = Record<string, unknown>;

const DEFAULT_LIMIT = 50;
const MAX_LIMIT = 200;

export function monthlyTotals(rows: readonly Transaction[], input: ToolInput) {
  const ofCategory = input.cat ? rows.filter(({ cat }) => cat === input.cat) : rows;
  return [...groupBy(ofCategory, (row) => dayOf(row).slice(0, 7))]
    .filter(([month]) => isWithin(month, input))
    .sort(([a], [b]) => descending(b, a))
    .map(([month, ofMonth]) => ({ month, ...cashFlow(ofMonth) }));
}

export function categoryBreakdown(rows: readonly Transaction[], input: ToolInput) {
  const debits = rows.filter(
    (row) => amountOf(row) < 0 && isWithin(dayOf(row).slice(0, 10), input),
  );
  return [...groupBy(debits, (row) => `${categoryName(row)}::${subOf(row)}`).values()]
    .map((group) => ({
      cat: group[0]?.cat,
      sub: group[0]?.sub,
      total: cashFlow(group).spent,
      count: group.length,
    }))
    .sort((a, b) => b.total - a.total);
}

/** Returns one entry for each group of recurring charges, described by its latest charge. */
export function recurringCharges(rows: readonly Transaction[], { min_amount }: ToolInput) {
  const recurring = detectRecurring(rows);
  const latest = new Map<RecurringInfo, Transaction>();
  for (const row of rows) {
    const group = recurring.get(row.id);
    if (group && !latest.has(group)) latest.set(group, row);
  }
  return [...latest]
    .map(([{ frequency, lastSeen }, row]) => ({
      merchant: row.desc,
      amount: amountOf(row),
      cadence: frequency,
      lastSeen,
    }))
    .filter(({ amount }) => typeof min_amount !== "number" || Math.abs(amount) >= min_amount);
}

/** Returns the first `limit` rows with only the fields that may be shared. */
export function sharedRows(rows: readonly Transaction[], { limit }: ToolInput) {
  return rows
    .slice(0, clamp(Number(limit) || DEFAULT_LIMIT, 1, MAX_LIMIT))
    .map(({ id, date, raw, desc, amount, account, cat, sub }) => {
      return { id, date, raw, desc, amount, account, cat, sub };
    });
}

/** Sums by the sign of each amount, without rounding. */
export function cashFlow(rows: readonly Pick<Transaction, "amount">[]) {
  let [spent, income] = [0, 0];
  for (const row of rows) {
    const amount = amountOf(row);
    if (amount < 0) spent -= amount;
    else income += amount;
  }
  return { spent, income, net: income - spent };
}

export function categoryName(row: Pick<Transaction, "cat">): string {
  return catOf(row) || "Uncategorized";
}

/** Compares a day or month with inclusive bounds as text. An empty one is never within them. */
function isWithin(period: string, { from, to }: ToolInput): boolean {
  const isBefore = typeof from === "string" && period < from;
  const isAfter = typeof to === "string" && to !== "" && period > to;
  return period !== "" && !isBefore && !isAfter;
}

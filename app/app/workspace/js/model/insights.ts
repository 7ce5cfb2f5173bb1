/** How often a payment came, for how long, and how many others are like it. */

import type { RecurringInfo } from "#js/classify/recurring.ts";
import { daysBetween, monthsBetween, parseDate } from "#js/lib/days.ts";
import { groupBy } from "#js/lib/lists.ts";
import { formatMoney, sumMoney } from "#js/lib/money.ts";
import { textOf } from "#js/lib/records.ts";
import { remember, rememberFor } from "#js/lib/remember.ts";
import { plural } from "#js/lib/text.ts";
import { cadenceText, centsOf, rowsByCents } from "#js/repeats.ts";
import { amountOf, catOf, dayOf, subOf } from "#js/row-fields.ts";
import type { Transaction } from "#js/store.ts";
import { chipTest, isSameCategory, isSimilarAmount } from "./chips.ts";
import type { WorkspaceRow } from "./rows.ts";

export { cadenceText as _recurringLabelLong, ordinalSuffix as _ordinal } from "#js/repeats.ts";

type Rows = readonly Transaction[];

export interface GroupStats {
  count: number;
  total: number;
  /** The earliest and the latest day. */
  first: string;
  last: string;
}

/** The numbers of rows, the given one included, that each way to find similar ones would keep. */
export interface SimilarCounts {
  merchant: number;
  category: number;
  exact: number;
  within5: number;
  within10: number;
}

const groupsAmong = rememberFor((rows: Rows) =>
  remember((cents: number) => groupBy(rowsByCents(rows)(cents), likenessOf)),
);

/** Returns the rows with the same description and amount, among them the given one. */
export function groupOf(row: Transaction, rows: Rows): Rows {
  return groupsAmong(rows)(centsOf(row)).get(likenessOf(row)) ?? [];
}

/** Returns undefined for a payment that came only once. */
export function _txGroupStats(row: Transaction, rows: Rows): GroupStats | undefined {
  const group = groupOf(row, rows);
  return group.length > 1 ? statsOf(group) : undefined;
}

export const statsOf = rememberFor((group: Rows): GroupStats => {
  const days = group.map(dayOf).filter(Boolean).sort();
  const [first = "", last = ""] = [days[0], days.at(-1)];
  return { count: group.length, total: sumMoney(group, amountOf), first, last };
});

/** Returns the text under a row's description, or "" if there is nothing to say. */
export function summaryText(
  row: Transaction,
  rows: Rows,
  recurring: RecurringInfo | undefined,
): string {
  const stats = _txGroupStats(row, rows);
  const group =
    stats &&
    `${stats.count} transactions${overDuration(stats)} Σ ` +
      formatMoney(stats.total, { sign: "both", form: "whole" });
  return [group, recurring && cadenceText(recurring)].filter(Boolean).join(" · ");
}

/** Returns " over 3 months", or "" if no day can be read. */
export function overDuration({ first, last }: GroupStats): string {
  const duration = _fmtDurationLong(first, last);
  return duration && ` over ${duration}`;
}

/** Counts month boundaries, and days only within one month. */
export function _fmtDurationLong(from: string, to: string): string {
  const [first, last] = [parseDate(from), parseDate(to)];
  if (!first || !last) return "";
  const months = monthsBetween(first, last);
  const parts = [
    months >= 12 && plural(Math.floor(months / 12), "year"),
    months % 12 > 0 && plural(months % 12, "month"),
  ];
  return parts.filter(Boolean).join(" ") || plural(daysBetween(first, last), "day");
}

export function similarCounts(row: WorkspaceRow, rows: readonly WorkspaceRow[]): SimilarCounts {
  return countsAmong(rows)(row);
}

const countsAmong = rememberFor((rows: readonly WorkspaceRow[]) =>
  rememberFor((row: WorkspaceRow): SimilarCounts => {
    const size = Math.abs(amountOf(row));
    const within10 = rows.filter(isSimilarAmount(size, 0.1));
    // To compare cents is slow. Amounts of a dollar or more that agree to the cent are all in there.
    const nearby = size < 1 ? rows : within10;
    const merchant = chipTest({ type: "merchant", value: textOf(row.desc), label: "" });
    return {
      merchant: count(rows, merchant),
      category: catOf(row) ? count(rows, isSameCategory(catOf(row), subOf(row))) : 0,
      exact: count(nearby, isSimilarAmount(size, 0)),
      within5: count(within10, isSimilarAmount(size, 0.05)),
      within10: within10.length,
    };
  }),
);

function count(rows: readonly WorkspaceRow[], test: (row: WorkspaceRow) => boolean): number {
  return rows.reduce((total, row) => total + Number(test(row)), 0);
}

function likenessOf(row: Transaction): string {
  return textOf(row.desc).toLowerCase();
}

/** Selects the payments that a scope covers, and recognises a scope by its hash. */

import { isRecord } from "@quibra/common";
import { timeOf } from "./dates.ts";
import { hashOf } from "./hash.ts";
import {
  EMPTY_SCOPE,
  type SessionScope,
  type SessionTransaction,
  type TextFilter,
} from "./records.ts";

/** A member that the scope lacks sets no condition. */
export function filterTransactionsByScope<T extends SessionTransaction>(
  transactions: readonly T[],
  scope: SessionScope,
): T[] {
  const full = { ...EMPTY_SCOPE, ...scope };
  const { accounts, categories, tags, directionFilter, needsReviewOnly, textFilters } = full;
  const isInRange = rangeTest(full.dateRangeStart, full.dateRangeEnd);
  const merchant = (full.merchantFilter ?? "").toLowerCase();

  return transactions.filter(
    (row) =>
      (!needsReviewOnly || row.needsReview) &&
      isInRange(row.date) &&
      (accounts.length === 0 || accounts.includes(row.account)) &&
      (categories.length === 0 || (row.cat && categories.includes(row.cat))) &&
      (tags.length === 0 || row.tags?.some((tag) => tags.includes(tag))) &&
      (directionFilter !== "Debits" || row.amount < 0) &&
      (directionFilter !== "Credits" || row.amount > 0) &&
      (textFilters.length === 0 || passesAll(textFilters, `${row.desc} ${row.raw}`)) &&
      row.desc.toLowerCase().includes(merchant),
  );
}

/** Two scopes have the same hash if their members have the same values, in whatever order. */
export function scopeHash(scope: SessionScope): string {
  return hashOf(JSON.stringify(scope, (_, value) => (isRecord(value) ? inOrder(value) : value)));
}

type SessionDate = SessionTransaction["date"];

function rangeTest(first: SessionDate | null, last: SessionDate | null) {
  const start = timeOf(first);
  const end = timeOf(last);
  if (Number.isNaN(start) && Number.isNaN(end)) return () => true;
  return (date: SessionDate) => {
    const time = timeOf(date);
    // An unreadable date or bound is NaN, which is neither before nor after anything.
    return !(time < start) && !(time > end);
  };
}

function passesAll(filters: readonly TextFilter[], text: string): boolean {
  const searched = text.toLowerCase();
  return filters.every(({ term, mode }) => {
    const isFound = searched.includes(term.toLowerCase());
    return mode !== (isFound ? "has not" : "has");
  });
}

function inOrder(record: Record<string, unknown>): Record<string, unknown> {
  const names = Object.keys(record).sort();
  return Object.fromEntries(names.map((name) => [name, record[name]]));
}

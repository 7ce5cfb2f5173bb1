/*
 * Checks the words and counts that relate one payment to the others in its list. Two builders fill
 * in neutral fields, so each case states only what decides its outcome. The tested functions
 * remember results by the identity of a list or row, so a case with other data passes a new list
 * instead of changing the old one.
 */
import { expect, test } from "vitest";
import type { RecurringInfo } from "#js/classify/recurring.ts";
import {
  _fmtDurationLong,
  _recurringLabelLong,
  _txGroupStats,
  similarCounts,
  summaryText,
} from "./insights.ts";
import { type WorkspaceRow, withIncome } from "./rows.ts";

function row(id: number, fields: Partial<WorkspaceRow>): WorkspaceRow {
  const blank = { date: "2026-03-04", desc: "Cafe", raw: "", amount: -5, account: "", tags: [] };
  return withIncome({ id, cat: "", sub: "", ...blank, ...fields });
}

function recurring(frequency: RecurringInfo["frequency"], dayOfMonth?: number): RecurringInfo {
  const rest = { groupKey: "", intervalDays: 0, occurrences: 3, firstSeen: "", lastSeen: "" };
  return { ...rest, frequency, dayOfMonth, totalSpent: 0 };
}

// Months are boundaries crossed: one day from 31 January already gives "1 month", and May 2022 to
// June 2024 crosses 25, split into 2 years and 1 month. The "1 year" case is nine days short but
// crosses 12.
test.each([
  ["2023-01-31", "2023-02-01", "1 month"],
  ["2024-03-01", "2024-03-01", "0 days"],
  ["2024-03-01", "2024-03-02", "1 day"],
  ["2022-05-10", "2024-06-01", "2 years 1 month"],
  ["2023-05-10", "2024-05-01", "1 year"],
  ["", "2024-05-01", ""],
])("the time from %j to %j is %j", (from, to, words) => {
  expect(_fmtDurationLong(from, to)).toBe(words);
});

test.each([
  [recurring("monthly", 22), "Monthly, around the 22nd"],
  [recurring("monthly", 13), "Monthly, around the 13th"],
  [recurring("monthly"), "Monthly"],
  [recurring("biweekly"), "Every 2 weeks"],
  [recurring("semiannual"), "Semiannual"],
])("a recurring charge is described in words", (info, words) => {
  expect(_recurringLabelLong(info)).toBe(words);
});

test("a payment is summed up with all of its description and amount, but not with a refund", () => {
  const first = row(1, { amount: -617.28, date: "2026-01-31" });
  const second = row(2, { amount: -617.28, desc: "CAFE", date: "2026-02-01" });
  const refund = row(3, { amount: 617.28 });
  const rows = [second, first, refund];
  // The later row stands first in the list, so these dates also prove that the days are sorted.
  expect(_txGroupStats(first, rows)).toEqual({
    count: 2,
    total: -1234.56,
    first: "2026-01-31",
    last: "2026-02-01",
  });
  const summary = "2 transactions over 1 month Σ −$1,235";
  expect(summaryText(second, rows, undefined)).toBe(summary);
  expect(summaryText(first, rows, recurring("weekly"))).toBe(`${summary} · Weekly`);
  // The refund is alone in its group, so there are no statistics and only the cadence is left.
  expect(summaryText(refund, rows, recurring("weekly"))).toBe("Weekly");
  expect(summaryText(refund, rows, undefined)).toBe("");
});

test("similar payments are counted over all rows, whatever their sign", () => {
  const dining = { cat: "Dining", sub: "Coffee" };
  const tested = row(1, { amount: -100, ...dining });
  const rows = [
    tested,
    row(2, { amount: 100, desc: "cafe", ...dining }),
    row(3, { amount: -105, cat: "Dining", sub: "Pizza" }),
    row(4, { amount: -110, desc: "Bar" }),
    row(5, { amount: -111, desc: "Bar" }),
  ];
  // Merchant counts rows 1 and 3; unlike the grouping above, it leaves out "cafe" in lower case.
  // For a size of 100 both bounds are inclusive: 105 is within 5%, 110 within 10%, and 111 is
  // outside.
  expect(similarCounts(tested, rows)).toEqual({
    merchant: 2,
    category: 2,
    exact: 2,
    within5: 3,
    within10: 4,
  });
  // With no subcategory of its own, a row matches every row of its category: 1, 2, 3 and itself.
  const wholeCategory = row(6, { cat: "Dining" });
  expect(similarCounts(wholeCategory, [...rows, wholeCategory]).category).toBe(4);
});

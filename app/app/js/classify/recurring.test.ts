/*
 * Checks how charges are grouped into recurring records and how a real price change is told from
 * noise. Two helpers turn dates and positive amounts into debits, which go straight to the
 * detectors. Ids count from 1 in input order, so expectations can name charges by position.
 */
import { expect, test } from "vitest";
import { detectAmountChanges, detectRecurring, type Payment } from "./recurring.ts";

/** One charge a day, each "MM-DD" or a whole date, all of one amount or one amount each. */
function charges(days: readonly string[], amounts: number | readonly number[]): Payment[] {
  return days.map((day, index) => ({
    id: index + 1,
    date: day.length > 5 ? day : `2024-${day}`,
    amount: -(typeof amounts === "number" ? amounts : (amounts[index] ?? 0)),
    desc: "Netflix",
  }));
}

function monthly(...amounts: number[]): Payment[] {
  const days = amounts.map((_, index) => `${String(index + 1).padStart(2, "0")}-05`);
  return charges(days, amounts);
}

test("charges of one description and amount share one record", () => {
  // Sorted by day, the first three lie 31 and 29 days apart, hence the median of 30. Id 4 has
  // another amount and id 5 is money in, so neither joins them.
  const txns = [
    ...charges(["03-05", "01-05", "02-05"], 15.99),
    { id: 4, date: "2024-04-05", amount: -16.99, desc: "Netflix" },
    { id: 5, date: "2024-04-05", amount: 15.99, desc: "Netflix" },
  ];
  const recurring = detectRecurring(txns);
  expect([...recurring.keys()].sort()).toEqual([1, 2, 3]);
  expect(new Set(recurring.values()).size).toBe(1);
  expect(recurring.get(1)).toStrictEqual({
    groupKey: "netflix|-15.99",
    frequency: "monthly",
    dayOfMonth: 5,
    intervalDays: 30,
    occurrences: 3,
    firstSeen: "2024-01-05",
    lastSeen: "2024-03-05",
    totalSpent: 47.97,
  });
});

// Gaps of 9 and 10 days have a median of 9.5, between the weekly limit of 9 and the biweekly 12,
// and it rounds to 10. In the monthly row the gaps are 31, 35 and 30, and days 28 and 3 tie, so
// the earlier one counts.
test.each([
  ["on two days only", ["01-05", "02-05"], undefined],
  ["all on one day", ["01-05", "01-05", "01-05"], undefined],
  ["a week apart, twice on one day", ["03-01", "03-08", "03-08", "03-15"], ["weekly", 7]],
  ["between two cadences", ["01-01", "01-10", "01-20"], ["irregular", 10]],
  ["late in one month, early in others", ["01-28", "02-28", "04-03", "05-03"], ["monthly", 31, 3]],
  ["once a year", ["2022-02-28", "2023-02-28", "2024-02-29"], ["annual", 366]],
])("charges %s", (_, days, expected) => {
  const info = detectRecurring(charges(days, 10)).get(1);
  const [frequency, intervalDays, dayOfMonth] = expected ?? [];
  if (expected) expect(info).toMatchObject({ frequency, intervalDays });
  else expect(info).toBeUndefined();
  expect(info?.dayOfMonth).toBe(dayOfMonth);
});

test("payments without a day or a description are passed over", () => {
  const unusable = [
    { id: 7, amount: -9.99, date: "2024-01-05" },
    { id: 8, amount: -9.99, desc: "Netflix" },
    { id: 9, amount: -9.99, desc: "Netflix", date: "" },
  ];
  const txns = [...unusable, ...monthly(9.99, 9.99, 9.99, 9.99, 12.99, 12.99)];
  expect([...detectRecurring(txns).keys()]).toEqual([1, 2, 3, 4]);
  expect(detectAmountChanges(txns)).toHaveLength(1);
});

test("a price change names the usual price before it and the latest charge", () => {
  const txns = monthly(9.99, 9.99, 9.99, 9.99, 12.99, 12.99);
  // Price changes are grouped by the trimmed description in lower case, so the renamed charge
  // stays in its group.
  const renamed = txns.map((txn) => (txn.id === 6 ? { ...txn, desc: "NETFLIX " } : txn));
  expect(detectAmountChanges(renamed)).toStrictEqual([
    {
      desc: "NETFLIX ",
      oldAmount: 9.99,
      newAmount: 12.99,
      changedAt: "2024-06-05",
      frequency: "monthly",
    },
  ]);
});

test.each([
  ["a drop", [12.99, 12.99, 9.99, 9.99], [12.99, 9.99]],
  ["a rise by the least that counts", [1.1, 1.1, 1.6, 1.6], [1.1, 1.6]],
  ["last charges that differ by a rounding", [1.1, 1.1, 1.94, 1.92], [1.1, 1.93]],
  ["last charges that disagree", [10, 10, 12.99, 13.49], undefined],
  ["one charge at the new price", [9.99, 9.99, 9.99, 12.99], undefined],
  ["an unstable price before", [10, 20, 10, 20, 30, 30], undefined],
  ["a step under fifty cents", [10, 10, 10.4, 10.4], undefined],
  ["a step under two percent", [100, 100, 101.5, 101.5], undefined],
  ["too few charges", [9.99, 12.99, 12.99], undefined],
])("price changes: %s", (_, amounts, expected) => {
  const found = detectAmountChanges(monthly(...amounts));
  expect(found.map(({ oldAmount, newAmount }) => [oldAmount, newAmount])).toEqual(
    expected ? [expected] : [],
  );
});

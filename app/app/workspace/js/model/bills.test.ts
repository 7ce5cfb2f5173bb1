/*
 * Checks how charges become bills, how bills are grouped and how the next due date is worded. The
 * helpers make rows at a fixed interval and pass them through the same steps in each test: price
 * changes are detected first, and the bills are then built from the same rows.
 */
import { expect, test } from "vitest";
import { detectAmountChanges } from "#js/classify/recurring.ts";
import { addDays, dayText } from "#js/lib/days.ts";
import { toCents } from "#js/lib/money.ts";
import { descending } from "#js/lib/text.ts";
import { dayOf } from "#js/row-fields.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { _buildBills, _groupBills, _nextChargeLabel } from "./bills.ts";

/** One charge for each price, `every` days apart. */
function charges(desc: string, every: number, prices: number[], cat = "Housing") {
  // With an interval of 30 days, the dates are Jan 1, Jan 31 and Mar 2. The amounts are negative
  // because money goes out.
  return prices.map((price, index) => {
    const date = dayText(addDays(new Date(2025, 0, 1), index * every));
    return sampleRow({ desc, cat, date, amount: -price });
  });
}

function billsOf(...rows: ReturnType<typeof charges>) {
  // The ids follow the order of the arguments, but _buildBills needs the rows newest first,
  // because it takes the last charge as the oldest.
  const stored = rows
    .map((row, id) => ({ ...row, id }))
    .sort((a, b) => descending(dayOf(a), dayOf(b)));
  return _buildBills(stored, detectAmountChanges(stored));
}

test("each bill has its monthly cost and its group, and irregular charges are no bills", () => {
  const groups = _groupBills(
    billsOf(
      ...charges("Weekly", 7, [10, 10, 10], "Phone"),
      ...charges("Quarterly", 91, [30, 30, 30], "Streaming"),
      ...charges("Annual", 365, [120, 120, 120]),
      ...charges("Irregular", 20, [7, 7, 7]),
      ...charges("Monthly", 30, [15.99, 15.99, 15.99], ""),
    ),
  );
  const listed = groups.map(({ title, bills }) => [
    title,
    ...bills.map(({ desc, monthlyAmount }) => `${desc} ${toCents(monthlyAmount)}`),
  ]);
  // Quarterly is 30 × 0.333 = 9.99, and Annual is 120 × 0.0833 = 9.996, which rounds to 10.
  // Monthly has no category, so it becomes "Other" and lands in the last group.
  expect(listed).toEqual([
    ["Subscriptions", "Quarterly 9.99"],
    ["Utilities", "Weekly 43.3"],
    ["Other Recurring", "Monthly 15.99", "Annual 10"],
  ]);
});

test.each([
  ["two charges at a new price mark the old one", [10, 10, 10, 12, 12], ["10 to 12"]],
  ["three replace it", [10, 10, 10, 12, 12, 12], ["12"]],
  ["a lower price is a change too", [10, 10, 10, 8, 8], ["10 to 8"]],
])("%s", (_, prices, expected) => {
  const bills = billsOf(...charges("Stream", 30, prices));
  expect(
    bills.map(
      ({ amount, priceChange: change }) => `${amount}${change ? ` to ${change.newAmount}` : ""}`,
    ),
  ).toEqual(expected);
});

// At 55 days the charge is 25 overdue, one interval is added, and 5 days remain. At 60 the same
// sum gives 0, which is "Due now" because a charge was missed. At 400 it takes 13 intervals: 390 −
// 370 = 20 days, so Apr 9.
test.each([
  [30, "Today"],
  [29, "Tomorrow"],
  [24, "In 6 days"],
  [23, "Mar 27"],
  [31, "Apr 18"],
  [55, "In 5 days"],
  [59, "Tomorrow"],
  [60, "Due now"],
  [400, "Apr 9"],
])(
  "%i days after the last of the charges, which come every 30 days, the next is: %s",
  (age, label) => {
    const now = new Date("2026-03-20T23:30");
    expect(_nextChargeLabel(dayText(addDays(now, -age)), 30, now)).toBe(label);
  },
);

/*
 * Generates the sample household for several days and feeds its rows to the application's own
 * detection and balance code, to see that each has something to find. The rows get their index as
 * id first, because the backup carries none. A second test compares two hours of one day.
 */
import { expect, test } from "vitest";
import { summarizeAccounts } from "#js/balances.ts";
import { detectAmountChanges, detectRecurring } from "#js/classify/recurring.ts";
import { addDays, dayText } from "#js/lib/days.ts";
import { sampleHousehold } from "./sample-household.ts";

// Months count from zero, so the first is 26 December 2026. The others try a start that crosses
// into January, and a leap day.
test.each([
  [new Date(2026, 11, 26), "2025-10-27"],
  [new Date(2027, 2, 1), "2026-01-02"],
  [new Date(2028, 1, 29), "2026-12-30"],
])("up to %s the household has something for every screen", (today, start) => {
  const { version, transactions, accounts } = sampleHousehold(today);
  const rows = transactions.map((row, id) => ({ ...row, id }));
  const days = rows.map(({ date }) => date);
  // Payments are partly random, so the first and last may miss the exact day by up to six.
  const aWeekFrom = (first: Date) =>
    [0, 1, 2, 3, 4, 5, 6].map((day) => dayText(addDays(first, day)));
  expect([version, transactions.some((row) => "id" in row)]).toEqual([2, false]);
  expect(aWeekFrom(new Date(`${start}T00:00`))).toContain(days[0]);
  expect(aWeekFrom(addDays(today, -6))).toContain(days.at(-1));

  const monthly = [...detectRecurring(rows).values()].filter(
    ({ frequency }) => frequency === "monthly",
  );
  // Several rows can share one recurring payment, so the set counts distinct ones.
  expect(new Set(monthly).size).toBeGreaterThan(10);
  expect(rows.filter(({ needsReview }) => needsReview).length).toBeGreaterThan(10);
  expect(detectAmountChanges(rows)).toContainEqual(
    expect.objectContaining({ desc: "Netflix", oldAmount: 15.49, newAmount: 17.99 }),
  );
  for (const { name, balance, creditLimit } of summarizeAccounts(rows, accounts, today)) {
    const [least, most] = creditLimit ? [-creditLimit, 0] : [1000, 100_000];
    expect(balance > least && balance < most, `${name}: ${balance}`).toBe(true);
  }
});

test("the same day gives the same household", () => {
  expect(sampleHousehold(new Date(2026, 0, 9, 8))).toEqual(
    sampleHousehold(new Date(2026, 0, 9, 22)),
  );
});

/*
 * Builds small histories from terse entries and checks the figures, the net worth series and the
 * account groups that come out of them. The date tests run in two time zones, so that a day of 23
 * or 25 hours cannot shift a result unnoticed.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { readHistory, summarize } from "./home-figures.ts";
import { netWorthSeries, periodAt } from "./home-series.ts";
import { dayText } from "./lib/days.ts";
import { required } from "./lib/required.ts";
import { sampleRow } from "./store/sample-rows.ts";
import type { Transaction } from "./store.ts";

type Entry = [date: string, amount: number, more?: Partial<Transaction>];

/**
 * The id is the entry's position, so a test can tell by it which rows came back and in what order.
 * `id` comes after the spread and overrides any that the sample row or `more` holds.
 */
function historyOf(...entries: Entry[]) {
  const rows = entries.map(([date, amount, more], id) => ({
    ...sampleRow({ date, amount, ...more }),
    id,
  }));
  const history = readHistory(rows);
  required(history, "No row has a date.");
  return history;
}

const evening = (day: string) => new Date(`${day}T23:59:59`);

// The clocks change in March in Los Angeles, and in April in Auckland.
describe.each(["America/Los_Angeles", "Pacific/Auckland"])("in %s", (zone) => {
  // The dates must be built after this, inside the tests, because local time follows `TZ`.
  beforeEach(() => void vi.stubEnv("TZ", zone));
  afterEach(() => void vi.unstubAllEnvs());

  test("a month runs from its first day to the as-of, and the 30 days are calendar days", () => {
    const history = historyOf(
      ["2026-04-10", -1],
      ["2026-03-31", -10],
      ["2026-03-11", 500],
      ["2026-03-02", -20],
      ["2026-03-01", -40],
      ["2026-02-28", -80],
    );
    // Thirty days before 10 April is 11 March. The 500 of that day is already in the earlier
    // balance, so only -10 and -1 make up the change.
    expect(summarize(history, history.latest)).toMatchObject({
      netWorth: 349,
      netWorth30dDelta: -11,
      monthSpend: 1,
      monthIncome: 0,
    });
    // Here the earlier day is 1 March, which leaves 500 - 20 - 10 = 470. The month itself includes
    // its first day: 40 + 20 + 10 = 70, against 80 in February.
    expect(summarize(history, evening("2026-03-31"))).toMatchObject({
      netWorth: 350,
      netWorth30dDelta: 470,
      monthSpend: 70,
      monthIncome: 500,
      spendDelta: -10,
    });
  });

  // A day that the previous month lacks becomes its last one, 28 or 29 February. The last case
  // guards against `Date` taking the year 25 for 1925.
  test.each([
    ["2026-03-31", ["2026-02-01", "2026-02-28"], ["2026-01-31", "2026-03-01"]],
    ["2028-03-30", ["2028-02-01", "2028-02-29"], ["2028-01-31", "2028-03-01"]],
    ["2026-01-15", ["2025-12-01", "2025-12-15"], ["2025-11-30", "2025-12-16"]],
    ["0026-01-15", ["0025-12-01", "0025-12-15"], ["1925-12-02", "0025-12-16"]],
  ])("%s is compared with the days %j", (day, inside, outside) => {
    // The two inside rows add up to 2, and an outside row that slipped in would add 10.
    const history = historyOf(
      ...inside.map((date): Entry => [date, -1]),
      ...outside.map((date): Entry => [date, -10]),
    );
    expect(summarize(history, new Date(`${day}T00:00`)).prevMonthSpend).toBe(2);
  });

  test("the series has every period from the first row to the last", () => {
    // The first row's stated balance of 90 counts, not its amount of 1. Months without rows repeat
    // the last value, and Cash then takes off 5.
    const { steps } = historyOf(
      ["2026-02-01", -5, { account: "Cash" }],
      ["2025-11-30", 1, { balance: 90 }],
    );
    const months = netWorthSeries(steps, "month");
    expect(months.series).toEqual([90, 90, 90, 85]);
    expect(months.labels).toEqual(["Nov 25", "Dec 25", "Jan 26", "Feb 26"]);
    expect(months.periodEnds.at(-1)).toEqual(evening("2026-02-28"));
    // Moments before the first period or after the last one fall to the nearest end of the series.
    const days = ["2020-01-01", "2025-12-31", "2026-01-01", "2030-01-01"];
    expect(days.map((day) => periodAt(months, evening(day)))).toEqual([0, 1, 2, 3]);
    expect(netWorthSeries(steps, "year")).toMatchObject({
      series: [90, 85],
      labels: ["2025", "2026"],
      periodEnds: [evening("2025-12-31"), evening("2026-12-31")],
    });
  });
});

test("a year below 100 stays where it is, and one of five digits is no date", () => {
  const { steps } = historyOf(["20260-03-02", -1], ["0101-01-02", -1], ["0099-03-02", -1]);
  const { periodEnds } = netWorthSeries(steps, "year");
  expect(periodEnds.map(dayText)).toEqual(["0099-12-31", "0100-12-31", "0101-12-31"]);
});

// B ties with the others at 5 but comes sixth, after A with 10. The row without a category is left
// out of the list yet stays among the recent ones, and the income in F does not lower its
// spending. Row 1 lies after the as-of, and row 0 would be the eleventh.
test("lists the month's five dearest categories and the ten latest rows, ties in the given order", () => {
  const history = historyOf(
    ["2026-02-27", -99, { cat: "Earlier" }],
    ["2026-03-09", -99, { cat: "Later" }],
    ...["F", "E", "D", "C", "B", "A", "A"].map((cat): Entry => ["2026-03-02", -5, { cat }]),
    ["2026-03-03", -99, { cat: "" }],
    ["2026-03-01", 99, { cat: "F" }],
    ["2026-02-28", -1],
  );
  const { topCategories, recent } = summarize(history, evening("2026-03-08"));
  expect(topCategories.join(" ")).toBe("A,10 F,5 E,5 D,5 C,5");
  expect(recent.map(({ row }) => row.id)).toEqual([9, 2, 3, 4, 5, 6, 7, 8, 10, 11]);
});

// The amounts run from -1 to -7 in the order of the names, so "largest" here means furthest from
// zero. The account whose first row comes after the as-of is missing, and the one without a name
// appears as "Unknown".
test("groups the accounts by name, the largest first", () => {
  const names = [
    ...["", "401(k)", "Investments", "Home Improvement Card", "Roth IRA"],
    ...["Schwab Checking", "High Yield Savings"],
  ];
  const history = historyOf(
    ["2026-04-01", 9, { account: "Not opened yet" }],
    ...names.map((account, index): Entry => ["2026-03-02", -1 - index, { account }]),
  );
  const { groups } = summarize(history, evening("2026-03-31"));
  expect(
    groups.map(({ label, total, accounts }) => [label, total, ...accounts.map(({ name }) => name)]),
  ).toEqual([
    ["Cash", -13, "High Yield Savings", "Schwab Checking"],
    ["Investments", -9, "Roth IRA", "Home Improvement Card"],
    ["Credit", -6, "Investments", "401(k)", "Unknown"],
  ]);
});

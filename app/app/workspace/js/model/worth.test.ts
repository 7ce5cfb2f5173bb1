/*
 * Checks the net worth, the spending, the figures of the accounts and the newest rows against sums
 * worked out by hand. Where a figure depends on the day, the test passes its own `now`, so the
 * real date plays no part. Apart from one credit of 5, the amounts in the sums are powers of ten,
 * so that the digits of a result show which rows went into it.
 */
import { afterEach, expect, test, vi } from "vitest";
import { dayText, endOfMonth, startOfMonth } from "#js/lib/days.ts";
import { descending } from "#js/lib/text.ts";
import { dayOf } from "#js/row-fields.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { _computeAccountStats, _computeNetWorth, _computeSpending, newestRows } from "./worth.ts";

// Takes back the time zone that a test has set, before the next one runs.
afterEach(() => void vi.unstubAllEnvs());

/** One row of $1 a day unless given, newest first, as the store lists them. */
function rowsOf(...entries: [date: string, amount: number][]) {
  // The ids follow the order of the arguments and are given before the sort, so a higher id means
  // stored later.
  return entries
    .map(([date, amount], id) => ({ ...sampleRow({ date, amount, account: "Visa" }), id }))
    .sort((a, b) => descending(dayOf(a), dayOf(b)));
}

// The clocks change within the periods.
test.each(["America/Los_Angeles", "Pacific/Auckland"])(
  "every local day counts once in %s",
  (zone) => {
    vi.stubEnv("TZ", zone);
    // Without an offset, this is read as local time. In Auckland it is then still 9 April in UTC,
    // so days cut in UTC would be off by one.
    const now = new Date("2026-04-10T00:30");
    const rows = rowsOf(
      ["2026-04-11", 1],
      ["2026-04-10", 10],
      ["2026-04-03", 100],
      ["2026-03-01", 1000],
    );
    const week = _computeNetWorth(rows, "1w", now);
    // The row of 11 April lies after `now` and stays out: 1000 + 100 = 1100 for seven days, then
    // 10 more.
    expect(week).toMatchObject({
      values: [...Array(7).fill(1100), 1110],
      current: 1110,
      change: 10,
    });
    expect(week.days.map(dayText)).toEqual(
      ["03", "04", "05", "06", "07", "08", "09", "10"].map((day) => `2026-04-${day}`),
    );
    const counts = ["1m", "3m", "6m", "1y", "?"].map(
      (id) => _computeNetWorth(rows, id, now).days.length,
    );
    expect(counts).toEqual([31, 91, 181, 366, 31]);
    const [visa] = _computeAccountStats(rows, now);
    // The balance does include the row of 11 April. Less the 1000 of 30 days before, it gives the
    // 111.
    expect(visa).toMatchObject({ balance: 1111, delta: 111, lastDate: "2026-04-11" });
    expect(visa?.sparkline).toEqual([...Array(23).fill(1000), ...Array(7).fill(1100), 1110]);
  },
);

test("spending adds up the debits of each day of a month", () => {
  const rows = rowsOf(
    ...(["2026-05-01", "2026-04-30", "2026-04-02", "2026-04-01", "2026-03-31"].map(
      (date, index) => [date, -(10 ** index)],
    ) as [string, number][]),
    ["2026-04-02", 5],
  );
  const now = new Date("2026-05-01T09:00");
  expect(_computeSpending(rows, startOfMonth(now), now)).toEqual([1]);
  // The credit of 5 on 2 April takes nothing off: 1000 + 100 = 1100.
  expect(_computeSpending(rows, startOfMonth(now, -1), endOfMonth(now, -1))).toEqual([
    1000,
    ...Array(28).fill(1100),
    1110,
  ]);
});

test("of the newest day, the row that was stored last comes first", () => {
  const rows = rowsOf(["2026-03-01", 1], ["2026-03-02", 1], ["soon", 1], ["2026-03-02", 1]);
  // Ids 3 and 1 share the newest day. Id 2 has no readable date and is left out.
  expect(newestRows(rows, 2).map(({ row }) => row.id)).toEqual([3, 1]);
});

/*
 * Checks the monthly totals, the reach of the chart and the amount labels. The totals run in two
 * time zones on opposite sides of UTC, since a date read in the wrong zone would move a month's
 * first or last day into its neighbour.
 */
import { afterEach, expect, test, vi } from "vitest";
import { aggregateMonthly, extentOf, formatMonthAmount } from "./chart-figures.ts";
import { sampleRow } from "./store/sample-rows.ts";

afterEach(() => void vi.unstubAllEnvs());

test.each(["America/Los_Angeles", "Pacific/Auckland"])(
  "in %s, the twelve months end with the clock and keep their first and last days",
  (zone) => {
    vi.stubEnv("TZ", zone);
    // Each amount is a different power of two, so a total shows exactly which rows went into it.
    // The unreadable date "soon" must count nowhere.
    const amounts = {
      "2025-03-31": -1,
      "2025-04-01": -2,
      "2026-02-28": 4,
      "2026-03-01": -8,
      "2026-03-31": 16,
      "2026-04-01": -32,
      soon: -64,
    };
    const rows = Object.entries(amounts).map(([date, amount], id) => ({
      id,
      ...sampleRow({ date, amount }),
    }));
    const months = aggregateMonthly(rows, new Date(2026, 2, 31, 23, 30));
    expect(months.map(({ label }) => label).join()).toBe(
      "Apr 25,May,Jun,Jul,Aug,Sep,Oct,Nov,Dec,Jan 26,Feb,Mar",
    );
    expect(months.filter(({ income, spend }) => income || spend)).toMatchObject([
      { key: "2025-04", income: 0, spend: 2 },
      { key: "2026-02", income: 4, spend: 0 },
      { key: "2026-03", income: 16, spend: 8 },
    ]);
    // The depth comes from April 2025, which spent 2 and earned nothing.
    expect(extentOf(months)).toEqual({ top: 16, depth: 2 });
  },
);

test("a month that breaks even does not dip below zero by a rounding error", () => {
  // In floating point 0.1 + 0.2 exceeds 0.3 by a tiny amount, which rounding to cents removes. The
  // top of 1 is the minimum.
  const rows = [-0.1, -0.2, 0.3].map((amount, id) => ({ id, ...sampleRow({ amount }) }));
  expect(extentOf(aggregateMonthly(rows, new Date(2026, 2, 15)))).toEqual({ top: 1, depth: 0 });
});

test("amounts lose their cents from $1,000 on", () => {
  expect([999.5, 12_345.6, -1000].map(formatMonthAmount)).toEqual([
    "$999.50",
    "$12,346",
    "−$1,000",
  ]);
});

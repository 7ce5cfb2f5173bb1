/*
 * Checks the list's cell helpers against tables of inputs and the text, class or icon name each
 * must give, from single values up to whole rows and column orders. It runs in a browser page,
 * because the date tests set the page's time zone through the debugging protocol. Those tests
 * alone change the zone and the clock, and they put both back.
 */
import { afterEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { cdp } from "vitest/browser";
import { inferBankSlug } from "#js/banks.ts";
import { resolveMerchantIconSlug, resolveMerchantName } from "#js/merchant-icons.ts";
import { cadenceOf, groupLineOf } from "#js/repeats.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import type { Transaction } from "../../../data/store-adapter.ts";
import { arrangeColumns } from "./columns.ts";
import { buildDiagnostics, diagnosticsLine } from "./diagnostics.ts";
import { formatAmount, formatDate } from "./format.ts";

const numbered = (rows: Partial<Transaction>[]) =>
  rows.map((fields, index) => ({ ...sampleRow(fields), id: index + 1 }));

describe.each(["America/Los_Angeles", "Pacific/Auckland"])("in %s", (timezoneId) => {
  afterEach(() => void vi.useRealTimers());

  // On 8 March the day has 23 hours in one zone, and on 5 April 25 in the other.
  test.each([
    ["2026-03-08", ["2026-03-08", "2026-03-09"], ["Today", "Mar 9"]],
    ["2026-03-09", ["2026-03-08", "2026-03-03", "2026-03-02"], ["Yesterday", "Tue", "Mar 2"]],
    [
      "2026-04-06",
      ["2026-04-05", "2025-10-08", "2025-10-07"],
      ["Yesterday", "Oct 8", "Oct 7, 2025"],
    ],
    ["2026-04-06", ["2026-10-03", "2026-10-04", "soon", ""], ["Oct 3", "Oct 4, 2026", "soon", ""]],
  ])("on %s the days %j", async (today, days, shown) => {
    await cdp().send("Emulation.setTimezoneOverride", { timezoneId });
    // Registered before the expectation, so that the zone is put back even when the test fails.
    onTestFinished(
      async () => void (await cdp().send("Emulation.setTimezoneOverride", { timezoneId: "" })),
    );
    // A time without an offset is read as local, so the zone must be set first. In Los Angeles
    // 23:30 on 8 March is already 9 March in UTC, and a day taken from UTC would turn "Today" into
    // "Yesterday".
    vi.setSystemTime(new Date(`${today}T23:30:00`));
    // From 6 April 2026, both 8 October 2025 and 3 October 2026 are 180 days away and go without a
    // year; one day further brings it.
    expect(days.map(formatDate)).toEqual(shown);
  });
});

test.each([
  [-1234.5, "−$1,234.50", "txn-amount--debit"],
  ["0", "$0.00", "txn-amount--credit"],
])("the amount %s", (amount, text, tone) => {
  expect(formatAmount(amount)).toHaveTextContent(text);
  expect(formatAmount(amount)).toHaveClass(tone);
});

test("what is no amount is shown as it is", () => {
  expect(["abc", "", null].map(formatAmount)).toEqual(["abc", "", ""]);
});

test.each([
  ["Netflix", "", "", "netflix"],
  ["PayPal — Etsy", "", "", "etsy"],
  ["STARBUCKS STORE 5", "Dining", "Coffee", "starbucks"],
  ["QXZ", "Personal Care", "Gym/Fitness", "sub-gym"],
  ["QXZ", "Kids & Family", "Other", "cat-kidsfamily"],
  ["QXZ", "Uncategorized", "", undefined],
  ["", "Dining", "", undefined],
])("the picture of %j in %s › %s", (description, cat, sub, slug) => {
  // A known description wins over the category, and an unknown one falls back to it. An empty
  // description gives no picture, even with a category.
  expect(resolveMerchantIconSlug(description, cat, sub)).toBe(slug);
});

test("the names of merchants and banks", () => {
  const rows = [
    { raw: "NETFLIX", parsed: { merchant: "Own" } },
    { desc: "NETFLIX.COM" },
    { raw: "QXZ" },
  ];
  expect(rows.map(resolveMerchantName)).toEqual(["Own", "Netflix", undefined]);
  expect(["Costco Citi Card", "My Chase", "Joint"].map(inferBankSlug)).toEqual([
    "citi",
    "chase",
    undefined,
  ]);
});

test.each([
  [
    ["2026-01-05", "2026-03-05", "2026-02-05"],
    -15.99,
    "3 transactions over 2mo · Σ −$48",
    "Monthly, around the 5th",
  ],
  [
    ["2026-01-22", "2026-02-22", "2026-03-22"],
    -1,
    "3 transactions over 2mo · Σ −$3",
    "Monthly, around the 22nd",
  ],
  [
    ["2026-01-11", "2026-02-11", "2026-03-11"],
    -1,
    "3 transactions over 2mo · Σ −$3",
    "Monthly, around the 11th",
  ],
  [
    ["2026-03-01", "2026-03-15", "2026-03-29"],
    -1,
    "3 transactions over 28d · Σ −$3",
    "Every 2 weeks",
  ],
  [["2024-03-01", "2025-03-01", "2026-03-01"], -1, "3 transactions over 2y · Σ −$3", "Annual"],
  [["2025-01-31", "2026-04-01"], 900, "2 transactions over 1y 3mo · Σ +$1,800", undefined],
  [["2026-01-05", "2026-01-05"], -0.2, "2 transactions over 0d · Σ −$0", undefined],
  [["2026-01-05"], -1, undefined, undefined],
])("a charge on %j", (dates, amount, groupLine, cadence) => {
  const like = dates.map((date, index) => ({
    date,
    amount,
    raw: index ? "Gym" : "GYM",
    desc: "Gym",
  }));
  // Two near misses that must not be counted: the same charge one cent off, and the same amount
  // without the charge's description.
  const rows = numbered([...like, { raw: "GYM", desc: "Gym", amount: amount - 0.01 }, { amount }]);
  const [row = { id: 0, ...sampleRow() }] = rows;
  // Three times −15.99 is −47.97, shown as −$48, and twice −0.2 is shown as −$0. Two charges give
  // a group line but no cadence, and a single one gives neither.
  expect([groupLineOf(row, rows), cadenceOf(row, rows)]).toEqual([groupLine, cadence]);
});

test("diagnostics hold only what there is to say, or the failure", () => {
  // The arrow passes the row alone, since `map` would otherwise hand its index to
  // `buildDiagnostics` as the profile. The number in place of text makes the third row fail.
  const [ach, unknown, broken] = numbered([
    { raw: "GEICO DES:PREM ID:7 INDN:MARA VARNEL CO ID:353 PPD", account: "" },
    { raw: "#", account: "" },
    { raw: 7 as never },
  ]).map((row) => buildDiagnostics(row));
  expect(diagnosticsLine(ach)).toMatch(
    /^rules · Insurance\/Auto Insurance · [\d.]+ · parsed=ach\(GEICO,Mara Varnel\)/i,
  );
  expect(Object.keys(unknown ?? {})).toEqual(["source", "decided", "conf", "needsReview", "rules"]);
  expect(diagnosticsLine(broken)).toMatch(/^error: ./);
});

test.each([
  [undefined, "acx"],
  ["start", "xac"],
  [1, "axc"],
  ["before:c", "axc"],
  ["after:a", "axc"],
  ["a", "axc"],
  ["before:b", "acx"],
])("a column put in at %s", (insertAt, order) => {
  // Column b is gone before x is placed, so "before:b" finds no neighbour and x goes to the end.
  const columns = arrangeColumns(
    [{ key: "a" }, { key: "b" }, { key: "c" }],
    ["b"],
    [{ key: "x", insertAt }],
  );
  expect(columns.map(({ key }) => key).join("")).toBe(order);
});

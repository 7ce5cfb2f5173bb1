/*
 * Checks the grouping, the short money format and the donut's wedge paths by calling the functions
 * directly, without opening a chart. The grouping tests share `TXNS`, whose expenses come to 40.
 */
import { expect, test } from "vitest";
import { arcPath } from "./donut.ts";
import { buildSections, buildSubRows, fmtCompact, type PivotRow } from "./pivot.ts";

const brief = (rows: PivotRow[]) =>
  rows.map((row) => [row.key, row.amount, row.count, row.percent]);

/**
 * The entries cover missing fields, an amount given as text, and two that add nothing: a zero and
 * an amount that is not a number.
 */
const TXNS = [
  { amount: -10, cat: "constructor", sub: "A", tags: ["x", "y"], desc: "Cafe" },
  { amount: "-20", raw: "RAW" },
  { amount: -5, cat: "Dining", tags: [] },
  { amount: -5, cat: "Dining", sub: "Bar", desc: "Cafe" },
  { amount: 100, cat: "Dining" },
  { amount: 0, cat: "Zero" },
  { amount: "many", cat: "No number" },
];

test("adds up each side, the largest first and equal groups as they were met", () => {
  const { expenseRows, incomeRows, ...totals } = buildSections(TXNS, "category");
  expect(brief(expenseRows)).toEqual([
    ["Uncategorized", 20, 1, 50],
    ["constructor", 10, 1, 25],
    ["Dining", 10, 2, 25],
  ]);
  expect(brief(incomeRows)).toEqual([["Dining", 100, 1, 100]]);
  expect(totals).toEqual({ incomeTotal: 100, expenseTotal: 40 });
});

// By merchant, Cafe is 10 + 5 = 15. By tag, the first expense counts under both x and y, so the
// total is 30 + 10 + 10 = 50.
test.each([
  ["merchant", ["RAW", "Cafe", "Unknown"], 40],
  ["tag", ["Untagged", "x", "y"], 50],
])("groups by %s", (dim, keys, total) => {
  const { expenseRows, expenseTotal } = buildSections(TXNS, dim);
  expect([expenseRows.map(({ key }) => key), expenseTotal]).toEqual([keys, total]);
});

test("breaks a category's expenses down, and leaves its income out", () => {
  expect(brief(buildSubRows(TXNS, "Dining").rows)).toEqual([
    ["Other", 5, 1, 50],
    ["Bar", 5, 1, 50],
  ]);
  // A missing category is found under its fallback name, and the match is case-sensitive.
  expect(["Uncategorized", "dining"].map((cat) => buildSubRows(TXNS, cat).total)).toEqual([20, 0]);
});

// The unit is chosen before rounding, so 999.5 stays in dollars and becomes "$1000", not "$1K".
test.each([
  ["x", "$0"],
  [-42.49, "$42"],
  [999.5, "$1000"],
  [1499, "$1K"],
  ["-1500", "$2K"],
  [999_500, "$1000K"],
  [2_500_000, "$3M"],
  [1e9, "$1B"],
])("%s is %s in short", (value, text) => expect(fmtCompact(value)).toBe(text));

test("a wedge over half the circle takes the long way round", () => {
  // Sines and cosines leave tiny remainders, so the numbers are rounded before comparing.
  const rounded = (path: string) =>
    path.replace(/-?\d[\d.e-]*/g, (n) => String(Math.round(Number(n))));
  expect(rounded(arcPath(50, 50, 40, 0, 0, Math.PI / 2))).toBe(
    "M 50 50 L 90 50 A 40 40 0 0 1 50 90 Z",
  );
  expect(rounded(arcPath(50, 50, 40, 20, 0, 1.5 * Math.PI))).toBe(
    "M 90 50 A 40 40 0 1 1 50 10 L 50 30 A 20 20 0 1 0 70 50 Z",
  );
});

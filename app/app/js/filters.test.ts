/*
 * Checks the date filters against a fixed moment, and the category filter against trees that
 * differ in one selection. Both are table tests, where a row names the cases that must pass beside
 * those that must not.
 */
import { expect, test } from "vitest";
import { catFilterPass, inRange, type SelectableCategory } from "./filters.ts";
import type { DateFilter } from "./ui/date-picker.ts";

/**
 * Months count from 0, so this is 21 December at 15:00. Thirty days back is 21 November at 15:00,
 * which is why that date is already outside and the 22nd is inside.
 */
const NOW = new Date(2025, 11, 21, 15);
const preset = (value: string) => ({ type: "preset", value }) as DateFilter;

// "90d" is no known preset and admits everything. The range's months also count from 0, so 2 to 4
// means March to May.
test.each<[DateFilter, string[], string[]]>([
  [preset("30d"), ["2025-11-22", "2030-01-01"], ["2025-11-21", "soon"]],
  [preset("6m"), ["2025-06-25"], ["2025-06-24"]],
  [preset("1y"), ["2024-12-22"], ["2024-12-21"]],
  [preset("ytd"), ["2025-01-01", "2025-12-31"], ["2024-12-31", "soon"]],
  [preset("all"), ["1999-01-01", "soon"], []],
  [preset("90d"), ["1999-01-01"], []],
  [{ type: "year", year: 2024 }, ["2024-01-01", "2024-12-31"], ["2025-01-01", "soon"]],
  [
    { type: "range", year: 2024, from: 2, to: 4 },
    ["2024-03-01", "2024-05-31"],
    ["2024-02-29", "2024-06-01", "2023-03-15", "soon"],
  ],
])("the dates inside %o", (filter, inside, outside) => {
  expect([...inside, ...outside].filter((date) => inRange(date, filter, NOW))).toEqual(inside);
});

/**
 * When taxes are selected, `sel` is absent rather than true, which covers the default of a
 * category without subcategories.
 */
const treeWith = (isPaymentSelected: boolean, isTaxesSelected = true): SelectableCategory[] => [
  {
    label: "Transfer",
    subs: [
      { label: "CC Payment", sel: isPaymentSelected },
      { label: "ATM", sel: true },
    ],
  },
  { label: "Taxes", subs: [], ...(!isTaxesSelected && { sel: false }) },
];

// The results belong to three trees: all selected, without "CC Payment", and without "Taxes". A
// row with no subcategory passes while any sibling is selected, but an unknown one such as
// "Barter" never does.
test.each([
  ["Transfer", "CC Payment", [true, false, true]],
  ["Transfer", "ATM", [true, true, true]],
  ["Transfer", "", [true, true, true]],
  ["Transfer", "Barter", [false, false, false]],
  ["Taxes", "Any", [true, true, false]],
  ["Unheard of", "", [true, false, false]],
])("%s › %s, with all selected and with one thing left out", (cat, sub, passes) => {
  const trees = [treeWith(true), treeWith(false), treeWith(true, false)];
  expect(trees.map((tree) => catFilterPass({ cat, sub }, tree))).toEqual(passes);
});

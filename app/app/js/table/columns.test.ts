/*
 * Checks how rows are sorted by a column, which defaults a column definition gets, and how widths
 * are clamped and read. Most sorting cases go through `order`, which turns bare values into rows
 * with letter ids and joins the sorted ids, so that an expected order is one short word. The other
 * cases call the functions directly and compare what they return.
 */
import { expect, test } from "vitest";
import { clampColumnWidth, parseCssWidth } from "./column-widths.ts";
import { type ColumnDefinition, normalizeColumn, sortRows } from "./columns.ts";

interface Row {
  id: string;
  value?: unknown;
}

/**
 * Takes at most six values: a seventh would get an empty id and vanish from the result. The sort
 * asks for "value" even when `column` brings another key.
 */
function order(values: unknown[], dir: "asc" | "desc", column?: Partial<ColumnDefinition<Row>>) {
  const rows = values.map((value, index) => ({ id: "abcdef".charAt(index), value }));
  const sorted = sortRows(rows, [{ key: "value", ...column }], { key: "value", dir });
  return sorted.map(({ id }) => id).join("");
}

test.each([
  ["numbers by size", [10, 9, -1], "cba", "abc"],
  ["texts by the alphabet, whatever their case", ["b", "C", "a"], "cab", "bac"],
  ["a number beside a text as text", [9, "10"], "ba", "ab"],
  ["missing values before the empty text", ["", null, undefined], "bca", "abc"],
  ["a number and its text as equals", ["9", 9, "9", "1"], "dabc", "abcd"],
  ["equal values as they came", [1, 2, 1, 2], "acbd", "bdac"],
])("sorts %s", (_, values, ascending, descending) => {
  // Descending is not ascending read backwards, because equal values keep their order: `[1, 2, 1,
  // 2]` gives "acbd" and "bdac", not "dbca".
  expect([order(values, "asc"), order(values, "desc")]).toEqual([ascending, descending]);
});

test("a column may be hidden, bring its own order, or not sort at all", () => {
  const byLength = (a: Row, b: Row) => String(a.value).length - String(b.value).length;
  expect(order([2, 1], "asc", { hidden: true })).toBe("ba");
  expect(order(["z", "aaa", "bb"], "desc", { sortable: byLength })).toBe("bca");
  expect(order([2, 1], "asc", { sortable: false })).toBe("ab");
  // No column has the key "value" here, so the rows come back unsorted.
  expect(order([2, 1], "asc", { key: "other" })).toBe("ab");
});

test("sorting leaves the given list alone, and takes rows that are null", () => {
  const rows = [{ n: 2 }, null, { n: 1 }];
  expect(sortRows(rows, [{ key: "n" }], { key: "n", dir: "asc" })).toEqual([
    null,
    rows[2],
    rows[0],
  ]);
  // Sorting in place would have moved the null to index 0.
  expect(rows[1]).toBeNull();
});

test("a column gets its defaults, and an empty label stays empty", () => {
  const defaults = { sortable: true, hidden: false, hideable: true, resizable: true, minWidth: 40 };
  expect(normalizeColumn({ key: "a" })).toEqual({ key: "a", label: "a", ...defaults });
  // An empty label and a minimum of 0 count as given, so a check for falsy values would break
  // both.
  expect(normalizeColumn({ key: "a", label: "", minWidth: 0 })).toMatchObject({
    label: "",
    minWidth: 0,
  });
});

test.each([
  [5, undefined, undefined, 40],
  [5000, undefined, undefined, 2000],
  ["120", 60, 200, 60],
  [Number.NaN, 60, 200, 60],
  [100, 300, 200, 300],
])("a width of %s between %s and %s is %s", (width, min, max, clamped) => {
  // The minimum wins over a smaller maximum, and a width that is not a finite number, even the
  // text "120", gives the minimum.
  expect(clampColumnWidth(width, min, max)).toBe(clamped);
});

test.each([
  [" 120.5px ", undefined, 120.5],
  ["80", undefined, 80],
  ["40%", 500, 200],
  ["40%", undefined, null],
  ["12 px", undefined, null],
  ["12PX", undefined, null],
  ["-5px", undefined, null],
  [null, 500, null],
])("the width %j in a table of %s is %s pixels", (width, container, pixels) => {
  // A percentage needs the table's width: 40% of 500 is 200, and without it the result is null.
  expect(parseCssWidth(width, container)).toBe(pixels);
});

/*
 * Parses typed filters against a small taxonomy and compares the resulting conditions, from a
 * mixed line through single tokens to input that yields nothing.
 */
import { expect, test } from "vitest";
import { parseFilterExpression } from "./filter-parser.ts";

/**
 * "Bar/Brewery" holds a slash itself, so it is found only if the text after the first slash is
 * kept whole.
 */
const TAXONOMY = {
  categories: [
    { name: "Dining", subcategories: [{ name: "Coffee" }, { name: "Bar/Brewery" }] },
    { name: "Kids & Family", subcategories: [] },
  ],
};

test("groups what belongs together, and gives each amount a condition of its own", () => {
  const typed = '$>100 corner @dining/bar/brewery #Trip "@kids & family" Shop $50-20 #b';
  expect(parseFilterExpression(typed, TAXONOMY)).toEqual([
    {
      field: "category",
      op: "is",
      values: [{ cat: "Dining", sub: "Bar/Brewery" }, { cat: "Kids & Family" }],
    },
    { field: "tag", op: "is", values: ["Trip", "b"] },
    { field: "text", op: "is", values: ["corner", "Shop"] },
    { field: "amount", op: "gt", values: [100] },
    { field: "amount", op: "between", values: [50, 20] },
  ]);
});

// An unknown subcategory falls back to its category. A minus in first place is a sign and not a
// range, and a third number in a range is ignored.
test.each([
  ["@dining/tea", "category is", [{ cat: "Dining" }]],
  ['"corner shop"x', "text is", ["corner shop", "x"]],
  ['5"pipe "open', "text is", ['5"pipe', '"open']],
  ["$25", "amount eq", [25]],
  ["$-5", "amount eq", [-5]],
  ["$1,000", "amount eq", [1]],
  ["$<9.5", "amount lt", [9.5]],
  ["$10-20-30", "amount between", [10, 20]],
])("%s", (typed, kind, values) => {
  const conditions = parseFilterExpression(typed, TAXONOMY);
  expect(conditions.map(({ field, op }) => `${field} ${op}`)).toEqual([kind]);
  expect(conditions[0]?.values).toEqual(values);
});

test.each(["", '  "" ', "@ # $ $> $x $5-x", "@constructor @tea/dining @/coffee", undefined])(
  "%j holds no condition",
  (typed) => expect(parseFilterExpression(typed, TAXONOMY)).toEqual([]),
);

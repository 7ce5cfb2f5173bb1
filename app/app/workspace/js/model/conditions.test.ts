/*
 * Runs filter sets against four fixed rows and compares the ids of the rows that pass, then feeds
 * malformed stored sets to the parser. The rows go through `withIncome` first, and `idsFor` turns
 * conditions without ids into a set that `testOf` accepts.
 */
import { expect, test } from "vitest";
import { type NewCondition, parseFilterSet, type TableFilterSet, testOf } from "./conditions.ts";
import { withIncome } from "./rows.ts";

const ROWS = [
  {
    id: 1,
    amount: -150,
    desc: "Corner Shop",
    raw: "POS 1",
    cat: "Dining",
    sub: "Pizza",
    tags: ["a"],
  },
  { id: 2, amount: 150, desc: "Refund", raw: "SHOP 2", cat: "Dining", sub: "", tags: [] },
  { id: 3, amount: -12.344, desc: "Other", raw: "", cat: "", sub: "", tags: ["a", "B"] },
  { id: 4, amount: 0, desc: "Fee", raw: "", cat: "Pets", sub: "Food/Supplies", tags: ["b"] },
].map((row) => withIncome({ date: "2026-03-04", account: "Everyday", ...row }));

function idsFor(logic: TableFilterSet["logic"], ...conditions: NewCondition[]): number[] {
  // The conditions can share one id because `testOf` does not look at ids.
  const test = testOf({ logic, conditions: conditions.map((each) => ({ id: 1, ...each })) });
  return ROWS.filter(test).map(({ id }) => id);
}

// Row 3 has a size of 12.344, which is 0.004 from 12.34 and so equal to it, but 0.006 from 12.35.
// Tags are compared with their case, so row 4 with "b" passes "is not B", while text ignores case
// and also searches `raw`, which is how row 2 is found.
test.each<[ids: number[], NewCondition]>([
  [[1, 2], { field: "category", op: "is", values: [{ cat: "Dining" }] }],
  [[2], { field: "category", op: "is", values: [{ cat: "Dining", sub: "Other" }] }],
  [[3], { field: "category", op: "is", values: [{ cat: "Uncategorized", sub: null }] }],
  [[3, 4], { field: "category", op: "is_not", values: [{ cat: "Dining" }] }],
  [[2, 4], { field: "tag", op: "is_not", values: ["a", "B"] }],
  [[1, 2], { field: "text", op: "is", values: ["sHoP"] }],
  [[1, 2], { field: "amount", op: "gt", values: [100] }],
  [[3], { field: "amount", op: "eq", values: [12.34] }],
  [[], { field: "amount", op: "eq", values: [12.35] }],
  [[3, 4], { field: "amount", op: "between", values: [12.344, 0] }],
  [[1, 2, 3, 4], { field: "tag", op: "is", values: [] }],
])("finds %j for %j", (ids, condition) => expect(idsFor("and", condition)).toEqual(ids));

test("joins conditions by AND or by OR", () => {
  const conditions: NewCondition[] = [
    { field: "tag", op: "is", values: ["a"] },
    { field: "amount", op: "lt", values: [100] },
  ];
  // Tag "a" is on rows 1 and 3, and rows 3 and 4 are below 100: both hold for row 3 alone, and at
  // least one for 1, 3 and 4.
  expect([idsFor("and", ...conditions), idsFor("or", ...conditions)]).toEqual([[3], [1, 3, 4]]);
});

test("drops the stored conditions that are unreadable, and keeps the others", () => {
  const good = { id: 7, field: "tag", op: "is", values: ["a"] };
  // Each bad entry breaks one rule, and `good` comes last to show that a dropped entry does not
  // end the reading.
  const conditions = [
    null,
    { ...good, field: "constructor" },
    { ...good, op: "gt" },
    { ...good, values: "a" },
    { ...good, values: [null] },
    { ...good, field: "amount", op: "gt", values: ["5"] },
    { ...good, field: "category", values: ["Dining"] },
    good,
  ];
  expect(parseFilterSet({ logic: "or", conditions })).toEqual({ logic: "or", conditions: [good] });
  expect([null, [], { conditions: {} }].map(parseFilterSet)).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

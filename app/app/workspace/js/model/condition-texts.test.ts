/*
 * Labels one set of five conditions, which covers the four fields, under both logics and compares
 * the text part by part.
 */
import { expect, test } from "vitest";
import { _labelForTblFilters } from "./condition-texts.ts";
import type { TableFilterCondition, TableFilterSet } from "./conditions.ts";

const CONDITIONS: TableFilterCondition[] = [
  {
    id: 1,
    field: "category",
    op: "is",
    values: [{ cat: "Dining", sub: "Pizza" }, { cat: "Pets" }],
  },
  { id: 2, field: "tag", op: "is_not", values: ["a", "b"] },
  { id: 3, field: "text", op: "is", values: ["shop"] },
  { id: 4, field: "amount", op: "lt", values: [1234.5] },
  { id: 5, field: "amount", op: "between", values: [50, 9.999] },
];

test.each<[TableFilterSet["logic"], string]>([
  ["and", " AND "],
  ["or", " OR "],
])("labels a set joined by %s", (logic, word) => {
  // Splitting by the expected word also checks the joiner, since a wrong one would leave a single
  // part. Amounts get at most two decimals, so 9.999 reads $10, and 1234.5 gets no padding zero.
  expect(_labelForTblFilters({ logic, conditions: CONDITIONS }).split(word)).toEqual([
    "Category: Dining/Pizza, Pets",
    "Tag≠ #a, #b",
    "Text: shop",
    "Amount < $1,234.5",
    "Amount $50–$10",
  ]);
});

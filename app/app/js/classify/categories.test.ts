/*
 * Pins the size of the category tables and the filter's starting selection, so that a lost entry
 * or a changed default fails here.
 */
import { expect, test } from "vitest";
import { ALL_SUBCATEGORIES, CATEGORY_TREE, VALID_CATEGORIES } from "./categories.ts";
import { CAT_TREE } from "./category-tree.ts";

test("no category or subcategory was lost", () => {
  expect(CATEGORY_TREE).toHaveLength(22);
  expect(Object.values(VALID_CATEGORIES).flat()).toHaveLength(113);
  // Three fewer than 113, because Airfare, Lodging and Car Rental stand under both Vacation and
  // Business Travel.
  expect(ALL_SUBCATEGORIES.size).toBe(110);
});

test("the filter starts without transfers between own accounts", () => {
  const deselected = CAT_TREE.flatMap(({ label, subs }) =>
    subs.filter(({ sel }) => !sel).map((sub) => ({ category: label, ...sub })),
  );
  expect(deselected).toEqual([
    { category: "Transfer", label: "CC Payment", sel: false, defaultSel: false },
    { category: "Transfer", label: "Internal", sel: false, defaultSel: false },
  ]);
});

/*
 * Writes category trees in a short notation and checks both the default test and the chips for
 * each.
 */
import { expect, test } from "vitest";
import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import { categoryChips, isDefaultSelection } from "./filter-summary.ts";

/** In capitals: selected. With a dash: off by default. */
function tree(...categories: string[]): CategoryTreeNode[] {
  return categories.map((text) => {
    // The first word is the category and the others are its subcategories: "Moves C -d" has C
    // selected, and d neither selected nor so by default.
    const [label = "", ...subs] = text.split(" ");
    return {
      label,
      color: "",
      expanded: false,
      subs: subs.map((sub) => ({
        label: sub,
        sel: /[A-Z]/.test(sub),
        ...(sub.startsWith("-") && { defaultSel: false as const }),
      })),
    };
  });
}

// In "all but one", E is switched off and yields no chip, so the fallback counts the four that are
// left.
test.each([
  ["the default", tree("Food A B", "Moves C -d"), []],
  ["a part of a category", tree("Food A b", "Moves C -d"), ["Food · A"]],
  ["more than the default", tree("Food A B", "Moves C -D"), ["Moves"]],
  ["one category alone", tree("Food A B", "Moves c -d"), ["Food"]],
  ["all but one", tree("A A", "B B", "C C", "D D", "E e"), ["4 of 5 categories"]],
  ["nothing", tree("Food a b", "Moves c -d"), []],
])("sums up a selection: %s", (name, selection, chips) => {
  // The row's name decides what is expected here, so renaming "the default" breaks the test.
  expect(isDefaultSelection(selection)).toBe(name === "the default");
  expect(categoryChips(selection)).toEqual(chips);
});

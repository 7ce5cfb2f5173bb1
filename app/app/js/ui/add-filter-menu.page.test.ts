/*
 * Opens the filter menu in a browser page, works it by mouse and keyboard, and checks the
 * conditions that end up in the filter state. `openMenu` builds a new state and menu for a test
 * and returns handles to both. A test then chooses a dimension, fills in its picker and applies,
 * and `added` reads back what the state holds. Some tests also count the calls of `onClose`,
 * because an incomplete choice must leave the menu open.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { button } from "../lib/dom.ts";
import { createFilterState } from "../table/filter-state.ts";
import { type AddFilterMenuOptions, openAddFilterMenu } from "./add-filter-menu.ts";
import {
  all,
  box,
  click,
  expectGone,
  fail,
  loggedErrors,
  one,
  stage,
  texts,
  untilTheEnd,
} from "./testing.ts";

/**
 * "Dining" is both a category and a subcategory of "Vacation", so a test fails if the two levels
 * are mixed up.
 */
const catTree = [
  { label: "Dining", color: "red", subs: [{ label: "Coffee" }, { label: "Pizza" }] },
  { label: "Vacation", subs: [{ label: "Airfare" }, { label: "Dining" }] },
];

/**
 * `options` are spread last, so a test can replace any of the defaults, including the filter
 * state.
 */
function openMenu(options: Partial<AddFilterMenuOptions> = {}) {
  // `sub` is hidden and gets no row, but conditions on subcategories are stored under it through
  // `subDim`. `text` has neither label nor type, so it is listed under its own name. The options
  // of `code` are of three kinds on purpose.
  const filterState = createFilterState({
    dims: {
      tag: { label: "tag", type: "tag-list" },
      cat: { label: "Category", type: "cat-tree", subDim: "sub" },
      sub: { hidden: true },
      amount: { type: "number" },
      code: { label: "Code", type: "enum", options: () => [404, true, "x"] },
      empty: { type: "enum", options: [] },
      text: {},
    },
  });
  const anchor = stage("padding-left: 400px").appendChild(button({}, "Add"));
  const onClose = vi.fn();
  const all = { filterState, catTree, allTags: new Set(["b", "C", "a"]), onClose, ...options };
  const menu = untilTheEnd(openAddFilterMenu(anchor, all));
  // A function, because the conditions must be read after the test has acted and not when the menu
  // opens.
  const added = () => filterState.list().map(({ dim, op, value }) => [dim, op, value]);
  return { ...menu, anchor, filterState, added, onClose };
}

const choose = (dim: string) => click(`[data-dim=${dim}]`);
const choices = () => texts(".afm-list > *");

test("lists the caller's sections, then the dimensions by the alphabet", async () => {
  // Starts to collect before the menu opens, because the bodies of the sections are rendered
  // during the opening.
  const errors = loggedErrors();
  const inlineSections = [
    { id: "a", label: "Works", body: (el: HTMLElement) => el.append("Inside") },
    { id: "b", label: "Fails", body: fail },
  ];
  openMenu({ inlineSections });
  expect(texts(".afm-row")).toEqual([
    "Works",
    "Fails",
    "amount",
    "Category",
    "Code",
    "empty",
    "tag",
    "text",
  ]);
  expect([errors, one(".afm-inline-body").checkVisibility()]).toEqual([
    ["[afm] inline body error"],
    false,
  ]);
  await click(".afm-row", "Works");
  await expect.element(one(".afm-inline-body", "Inside")).toBeVisible();
});

// "Airfare" is ticked before the search and hidden by it, yet it must still be in the result.
test("categories are searched, and their ticks make one condition for each level", async () => {
  const { added, onClose, el, anchor } = openMenu();
  await choose("cat");
  expect(box(el).width).toBe(240);
  expect(box(el).right).toBeCloseTo(box(anchor).right, 0);
  await click(".afm-subitem", "Airfare");
  await userEvent.fill(one(".afm-search input"), " DINING");
  // The query is trimmed and its case ignored. The category "Dining" matches by its own name and
  // keeps both subcategories, while "Vacation" stays only for its matching "Dining", without
  // "Airfare".
  expect(choices()).toEqual(["Dining", "Coffee", "Pizza", "Vacation", "Dining"]);
  await click(".afm-subitem", "Dining");
  await click(".afm-item", "Dining");
  await userEvent.clear(one(".afm-search input"));
  expect(texts(".is-selected:has(:checked)")).toEqual(["Dining", "Airfare", "Dining"]);
  await click(".afm-op-btn", "is not");
  await click(".afm-apply");
  expect(added()).toEqual([
    ["cat", "nin", ["Dining"]],
    ["sub", "nin", ["Airfare", "Dining"]],
  ]);
  expect(onClose).toHaveBeenCalledOnce();
  await expectGone(".afm-popup");
});

test("options keep their own kind, and so match the rows", async () => {
  const { filterState } = openMenu();
  await choose("code");
  // The second click on "x" takes its tick away, which is why the row with "x" is missing below.
  // The text "404" is missing because the option is the number 404.
  for (const option of ["404", "x", "true", "x"]) await click(".afm-item", option);
  await click(".afm-apply");
  const rows = [404, "404", true, "x"].map((code) => ({ code }));
  expect(filterState.filter(rows)).toEqual([{ code: 404 }, { code: true }]);
});

test("the keyboard alone picks tags, and a visit forgets the one before", async () => {
  const { added, anchor } = openMenu();
  await choose("tag");
  await click(".afm-op-btn", "is not");
  await click(".afm-item", "#a");
  await click(".afm-picker-back");
  // Going back puts the focus on the row that was used, so Enter opens the same picker again, now
  // with "is" and no ticks.
  await userEvent.keyboard("{Enter}");
  expect(choices()).toEqual(["#a", "#b", "#C"]);
  // From the back button, three tabs pass the two operators and reach the search. Typing "c"
  // leaves one tag, the space ticks it, and the next tab reaches Apply.
  await userEvent.keyboard("{Tab}{Tab}{Tab}c{Tab} {Tab}{Enter}");
  expect([added(), document.activeElement]).toEqual([[["tag", "in", ["C"]]], anchor]);
});

test.each([
  ["text", "is", "contains"],
  ["empty", "is not", "ne"],
])("%s takes confirmed words; with %j each is a condition", async (dim, operator, op) => {
  const { added, onClose } = openMenu();
  await choose(dim);
  await userEvent.keyboard("amazon");
  await click(".afm-apply");
  expect(onClose).not.toHaveBeenCalled();
  // The first Enter confirms the "amazon" that is still in the field. The second "amazon" is a
  // duplicate and the gap between the commas is empty, so both are dropped. "Amazon" differs in
  // case and counts as another word.
  await userEvent.type(one(".afm-text-area"), "{Enter}gone, amazon ,,Amazon{Enter}unconfirmed");
  await click('[aria-label="Remove gone"]');
  await click(".afm-op-btn", operator);
  await click(".afm-apply");
  expect(added()).toEqual([
    [dim, op, "amazon"],
    [dim, op, "Amazon"],
  ]);
});

test.each([
  ["> greater than", "0", [["amount", "gt", 0]]],
  ["< less than", "12.5", [["amount", "lt", 12.5]]],
  ["↔ between", "100{Tab}20", [["amount", "between", [20, 100]]]],
  ["↔ between", "100", []],
  ["= equal to", "-5", []],
  ["= equal to", "", []],
])("an amount %s %j adds %j", async (operator, typed, conditions) => {
  const { added, onClose } = openMenu();
  await choose("amount");
  await userEvent.keyboard("7");
  await click(".afm-amt-op", operator);
  // The 7 typed earlier must not survive the change of operator: an empty entry adds nothing, and
  // 0 arrives as 0. The bounds 100 and 20 are put in order, while a single bound or a negative
  // amount is refused.
  await userEvent.keyboard(`${typed}{Enter}`);
  expect([added(), all(".afm-op-toggle")]).toEqual([conditions, []]);
  expect(onClose).toHaveBeenCalledTimes(conditions.length);
});

test("tells once that it has closed", async () => {
  const { close, onClose, anchor } = openMenu();
  await userEvent.click(anchor);
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  close();
  expect(onClose).toHaveBeenCalledOnce();
});

/*
 * Runs search and replace in the page against stored rows, from typing in the panel to the rows in
 * the table, in the state and in the database. Before each test the four rows are stored and shown
 * and the panel is opened, and it is closed again when the test finishes. Most steps read the
 * panel's own texts, such as the match count, the groups of values and the number on the Apply
 * button. Applying is asynchronous, so the tests poll for a toast or for the panel's closing
 * before they compare rows.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { restoreBackup } from "#js/import/restore.ts";
import { MARKUP, oddRow, oddRows } from "#js/odd-rows.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { failWrites } from "#js/store/test-database.ts";
import {
  all,
  click,
  loggedErrors,
  one,
  seriousAxeFindings,
  shownToasts,
  texts,
} from "#js/ui/testing.ts";
import { _undoStack } from "../actions/history.ts";
import { loadData } from "../actions/load.ts";
import { undoAction } from "../actions/undo.ts";
import { state } from "../testing.ts";
import { _openSearchReplace } from "./openers.ts";
import { SearchReplace } from "./search-replace.ts";
import { showStored, storedRows } from "./testing.ts";

/**
 * "art" finds the first three rows, but the second has it in its raw text and merchant and not in
 * its description. That keeps the number of matches apart from the number of changes.
 */
const ROWS = [
  { raw: "ART MART", desc: "ART MART", parsed: { merchant: "Art" }, sub: "" },
  { raw: "SMART BUYS", desc: "Buys", parsed: { merchant: "Smart" } },
  { raw: "ART SHOP", desc: "The art shop", parsed: { merchant: "Art" }, account: "Amex" },
  { raw: "RENT", desc: "Rent", cat: "Housing" },
].map((fields) => sampleRow({ tags: [], ...fields }));

beforeEach(async () => {
  await showStored(ROWS);
  // The button has the focus when the panel opens, so a test can check that closing gives it back.
  one("#searchBtn").focus();
  _openSearchReplace();
  onTestFinished(SearchReplace.close);
});

const press = (keys: string) => userEvent.keyboard(keys);
const type = (id: string, text: string) => userEvent.fill(one(`#${id}`), text);
const shownIds = () => state.filtered.map(({ id }) => id).sort();
const byId = () => state.ALL_DATA.toSorted((a, b) => a.id - b.id);
/**
 * Returns "" while the button is disabled, so one comparison covers both its state and its count.
 */
const applyLabel = () => {
  const { disabled, textContent } = one<HTMLButtonElement>("#srApplyBtn");
  return disabled ? "" : textContent;
};
/**
 * Gives each group as value, count and arrow, such as "Art(2)→". The label of a button without a
 * choice is cut out.
 */
const groups = (field: string) =>
  texts(`#srPanel [aria-label=${field}] li`).map((text) => text?.replace("Choose…", ""));

async function add(field: string): Promise<void> {
  one("#srAddFieldBtn").focus();
  await press("{Enter}");
  await click("#srAddFieldMenu button", field);
  // The focus is back in the search field after a field is added, so keys pressed next are typed
  // there.
  expect(document.activeElement).toBe(one("#srFindInput"));
}

test("the table shows what the panel finds, in the place of the charts", async () => {
  const charts = one("#chartsStrip");
  expect([charts.checkVisibility(), texts("#srMatchCount")]).toEqual([false, ["4 matches"]]);
  // Loading the data again must not bring the charts back while the panel is open.
  await loadData();
  expect(charts.checkVisibility()).toBe(false);
  await press("art");
  expect([shownIds(), texts("#srMatchCount"), applyLabel()]).toEqual([
    [1, 2, 3],
    ["3 matches"],
    "Apply (2)",
  ]);
  _openSearchReplace();
  await userEvent.click(one("#srWholeWord"));
  expect(shownIds()).toEqual([1, 3]);
  await userEvent.click(one("#srCaseSensitive"));
  // Read as a regular expression, this would still find "art" in the third row. Nothing is found,
  // because the dot is taken literally.
  await type("srFindInput", "a.t");
  expect([shownIds(), applyLabel()]).toEqual([[], ""]);
  await press("{Escape}");
  expect([shownIds(), charts.checkVisibility(), SearchReplace.isActive()]).toEqual([
    [1, 2, 3, 4],
    true,
    false,
  ]);
});

test("descriptions and fields are replaced in one step, which can be undone", async () => {
  const before = state.ALL_DATA;
  const toasts = shownToasts();
  await press("art");
  await add("Category");
  await add("Subcategory");
  await add("Merchant");
  expect(await seriousAxeFindings()).toEqual([]);
  expect([groups("Category"), groups("Subcategory"), groups("Merchant")]).toEqual([
    ["Dining(3)→"],
    ["Coffee(2)→", "(empty)(1)→"],
    ["Art(2)→", "Smart(1)→"],
  ]);
  await click("#srPanel [aria-label^='Replace Dining']");
  await press("pets{Tab}{Enter}");
  await click("#srPanel [aria-label^='Replace (empty)']");
  await press("supermarket{Tab}{Enter}");
  await userEvent.fill(one("#srPanel [aria-label='Replace Art']"), "The Art");
  await type("srReplaceInput", "kunst");
  // Each row counts once, however many replacements touch it. The second row has no "art" in its
  // description but is counted for its category.
  expect(applyLabel()).toBe("Apply (3)");
  one("#srApplyBtn").click();
  // The second click comes while the first is still being applied and must not start another edit,
  // hence the single toast below.
  one("#srApplyBtn").click();
  await expect.poll(() => toasts).toEqual(["Updated 3 transactions"]);

  // The new category has emptied the subcategories by the time that their turn comes.
  const labels = { cat: "Pets", sub: "Supermarket" };
  // Rows 2 and 3 began with Coffee, which has no replacement of its own. Pets empties it, and the
  // replacement for the empty value then gives all three rows Supermarket. "MART" becomes "Mkunst"
  // because the search ignores case and word limits here.
  expect(byId()).toMatchObject([
    { desc: "kunst Mkunst", ...labels, parsed: { merchant: "The Art" } },
    { desc: "Buys", ...labels, parsed: { merchant: "Smart" } },
    { desc: "The kunst shop", ...labels, parsed: { merchant: "The Art" } },
    { desc: "Rent", cat: "Housing" },
  ]);
  expect(await storedRows()).toEqual(state.ALL_DATA);
  expect(document.activeElement).toBe(one("#searchBtn"));
  expect(shownIds()).toEqual([1, 2, 3, 4]);
  // A single undo takes back the description, category, subcategory and merchant together.
  await undoAction();
  expect(state.ALL_DATA).toEqual(before);
  expect(await storedRows()).toEqual(before);
});

test.for([
  {
    isUndone: true,
    title: "what was written before a failure can be undone, and the panel goes on",
  },
  { isUndone: false, title: "trying again after a failure replaces no text twice" },
])("$title", async ({ isUndone }) => {
  const errors = loggedErrors();
  const toasts = shownToasts();
  await press("art");
  await add("Account");
  await userEvent.fill(one("#srPanel [aria-label='Replace Visa']"), "Mastercard");
  // The new text contains the searched one, so replacing it a second time would show as "work of
  // work of art".
  await type("srReplaceInput", "work of art");
  const before = byId();
  // Fails just the writes of rows that already have the new account. The descriptions are written
  // before that, so the edit stops halfway.
  const repair = failWrites("transactions", ({ account }) => account === "Mastercard");
  await click("#srApplyBtn");
  await expect.poll(() => toasts).toEqual(["Search & Replace failed: The disk is broken"]);
  repair();
  expect(errors).toEqual(["[search-replace] apply failed:"]);
  expect(byId()[0]).toMatchObject({ desc: "work of art Mwork of art", account: "Visa" });
  // The panel stays open with its replacements, and the same rows are still found, so Apply can be
  // pressed again.
  expect([SearchReplace.isActive(), shownIds()]).toEqual([true, [1, 2, 3]]);
  expect(one<HTMLInputElement>("#srPanel [aria-label='Replace Visa']").value).toBe("Mastercard");
  expect(await storedRows()).toEqual(state.ALL_DATA);
  if (isUndone) {
    await undoAction();
    expect(byId()).toEqual(before);
  }
  // Both cases must end alike: after the undo the descriptions are replaced anew, and without it
  // they are left as already written while the accounts follow.
  await click("#srApplyBtn");
  await expect.poll(SearchReplace.isActive).toBe(false);
  expect(byId()).toMatchObject([
    { desc: "work of art Mwork of art", account: "Mastercard" },
    { desc: "Buys", account: "Mastercard" },
    { desc: "The work of art shop", account: "Amex" },
    { desc: "Rent", account: "Visa" },
  ]);
});

test("a replacement lasts only as long as its value is found", async () => {
  await add("Merchant");
  // The largest group comes first, and groups of equal size keep the order in which their values
  // turn up.
  expect(groups("Merchant")).toEqual(["Art(2)→", "Smart(1)→", "(empty)(1)→"]);
  await userEvent.fill(one("#srPanel [aria-label='Replace Smart']"), "Clever");
  await userEvent.fill(one("#srPanel [aria-label='Replace Art']"), "Kunst");
  expect(applyLabel()).toBe("Apply (3)");
  await type("srFindInput", "shop");
  await type("srReplaceInput", "shop");
  // Only the third row is found, and its merchant Art still has a replacement. Replacing "shop"
  // with itself changes nothing, so the count comes from the merchant alone.
  expect(applyLabel()).toBe("Apply (1)");
  await type("srFindInput", "");
  await type("srReplaceInput", "");
  const fields = all<HTMLInputElement>("#srPanel li input").map(({ value }) => value);
  // Smart was not among the rows found for "shop", so "Clever" is gone. Art was, so "Kunst"
  // remains and applies to both of its rows again.
  expect([fields, applyLabel()]).toEqual([["Kunst", "", ""], "Apply (2)"]);
  await click("#srPanel [aria-label='Remove field']");
  expect([groups("Merchant"), applyLabel()]).toEqual([[], ""]);
});

test("odd rows are found, grouped and shown as text", async () => {
  await restoreBackup({ transactions: oddRows() });
  await loadData();
  await press("<b");
  for (const field of ["Merchant", "Category", "Subcategory", "Account"]) await add(field);
  expect(groups("Account")).toEqual([`Visa(1)→`]);
  await type("srFindInput", "");
  expect(groups("Category")).toEqual(
    expect.arrayContaining([`${MARKUP}(1)→`, "constructor(1)→", "(empty)(3)→"]),
  );
  // No element has come from the markup in the values, and the button is hidden because all four
  // fields have been added.
  expect([all(".injected"), one("#srAddFieldBtn").checkVisibility()]).toEqual([[], false]);
  const txIds = [oddRow("names of object properties").id];
  // "constructor" is also a property that plain objects inherit, so values looked up in such an
  // object would go wrong here. The undo entry must list the one row that has it as its category.
  await userEvent.fill(one("#srPanel [aria-label='Replace constructor']"), MARKUP);
  await click("#srApplyBtn");
  await expect.poll(SearchReplace.isActive).toBe(false);
  expect(_undoStack.at(-1)).toMatchObject({ type: "SEARCH_REPLACE", snapshot: { txIds } });
});

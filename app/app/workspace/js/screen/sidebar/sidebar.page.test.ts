/*
 * Drives the sidebar in a real browser page, with rows put in by `showRows` or, where storage
 * matters, by `storeRows`. Each test then presses, types or drags as a user would, and reads both
 * the page and the shared `state`. Since that state, the undo stack and `localStorage` outlive a
 * test, `beforeEach` puts them back first. Checks that wait on a typing pause, a resize or a write
 * use `expect.poll`; the others expect the result at once.
 */
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { MARKUP } from "#js/odd-rows.ts";
import { deleteDatabase, failWrites } from "#js/store/test-database.ts";
import { importTransactions } from "#js/store.ts";
import { all, box, click, grab, one, texts } from "#js/ui/testing.ts";
import {
  collapseAllCats,
  invertCatSelection,
  resetCatFilter,
  setCatSearch,
} from "../../actions/categories.ts";
import { _undoStack } from "../../actions/history.ts";
import { loadData } from "../../actions/load.ts";
import { showSidebar, toggleSidebar } from "../../actions/sidebar.ts";
import { clearTagFilter } from "../../actions/tags.ts";
import { NOTIFICATIONS } from "../../state/notices.ts";
import { row, showRows, state } from "../../testing.ts";
import { fitSidebar } from "./fit.ts";

beforeEach(async () => {
  localStorage.clear();
  await showRows([]);
  Object.assign(state, { search: "", untagMode: false, tagShowUsedOnly: true });
  setCatSearch("");
  collapseAllCats();
  resetCatFilter();
  clearTagFilter();
  // This comes after the filter calls because a change of the selection can turn it off, as the
  // test of whole categories shows.
  state.catShowUsedOnly = true;
  // Emptied in place, since the actions hold this same array.
  _undoStack.length = 0;
  showSidebar(true);
});

const category = (label: string) => one(`#catTree > [data-key="${label}"] > [role="checkbox"]`);
/**
 * Folded or filtered rows can stay in the document, so only labels that are visible count.
 */
const labels = (list: string) =>
  all(`${list} .quib-cut`)
    .filter((label) => label.checkVisibility())
    .map(({ textContent }) => textContent);
const selectedSubs = () =>
  state.CAT_TREE.flatMap(({ label, subs }) =>
    subs.filter(({ sel }) => sel).map((sub) => `${label} ${sub.label}`),
  );
const shownIds = () => state.filtered.map(({ id }) => id);

test("the tree totals the shown rows, also those without a subcategory", async () => {
  await showRows([
    row(1, { amount: -1500 }),
    row(2, { amount: 20, sub: "" }),
    row(3, { cat: "Income", sub: "Payroll", amount: 3000 }),
    row(4, { cat: "Pets", sub: "", amount: -7 }),
    row(5, { cat: "Transfer", sub: "Not in the tree", amount: Number.NaN }),
  ]);
  // Dining adds -1500 and 20 to -1480, shown as $1K without a sign. The amount that is not a
  // number adds 0, yet its row is still counted.
  expect(texts("#catTree > .cat-row > [role=checkbox]")).toEqual([
    "Income$3K (1)",
    "Dining$1K (2)",
    "Pets$7 (1)",
    "Transfer$0 (1)",
  ]);
  // The default selection leaves out some subcategories of Transfer, so its box is neither on nor
  // off.
  expect(category("Transfer").ariaChecked).toBe("mixed");
});

test("a press selects a whole category, and the last deselection restores the defaults", async () => {
  await showRows([row(1), row(2, { cat: "Transfer", sub: "Internal" })]);
  const atFirst = selectedSubs();
  expect(shownIds()).toEqual([1]);
  await userEvent.click(category("Dining"));
  // Deselecting Dining hides its only row. The tree then stops hiding unused categories, so Dining
  // can still be found and pressed again.
  expect([shownIds(), state.catShowUsedOnly]).toEqual([[], false]);
  expect(category("Dining").ariaChecked).toBe("false");

  await userEvent.hover(category("Transfer"));
  await userEvent.click(one('[aria-label="Only Transfer"]'));
  expect([selectedSubs().length, shownIds()]).toEqual([6, [2]]);
  // Transfer was the only category selected, so this press would leave nothing selected. The
  // defaults come back instead of an empty list.
  await userEvent.click(category("Transfer"));
  expect(selectedSubs()).toEqual(atFirst);

  invertCatSelection();
  // Inverting the defaults yields just what they leave out, which is why row 2 was hidden at
  // first.
  expect(selectedSubs()).toEqual(["Transfer CC Payment", "Transfer Internal"]);
});

test("a double click on a category spares the one that moves up in its place", async () => {
  await showRows([row(1, { amount: -90 }), row(2, { cat: "Pets", sub: "", amount: -9 })]);
  await userEvent.dblClick(category("Dining"));
  // Had the second click landed on Pets, row 2 would be gone as well.
  expect(shownIds()).toEqual([2]);
});

test("a search finds subcategories, and folds the tree when it ends", async () => {
  state.catShowUsedOnly = false;
  await showRows([row(1)]);
  await click('[aria-label="Subcategories of Dining"]');
  expect(labels("#catTree")).toContain("Coffee");
  await click("#catSearchToggle");
  // Opening the search focuses its input, so the keys need no click on it first.
  await userEvent.keyboard("pay");
  // Names without "pay", such as Transfer, appear as the parents of hits such as CC Payment. The
  // poll covers the pause that `paneSearch` waits after typing.
  await expect
    .poll(() => labels("#catTree").toSorted())
    .toEqual(["Banking Fees", "CC Payment", "Income", "Interest Payment", "Payroll", "Transfer"]);
  await userEvent.keyboard("{Escape}");
  expect(document.activeElement?.id).toBe("catSearchToggle");
  // One label for each category means that Dining, opened above, is folded again.
  expect(labels("#catTree")).toHaveLength(state.CAT_TREE.length);
});

test("a tag is a filter, whatever its name", async () => {
  // The first two names exist on every plain object, the third is markup, and the last has both
  // kinds of quotes. They would break lookups in objects, HTML strings and selectors.
  const names = ["constructor", "__proto__", MARKUP, `it's "so"`];
  await showRows([row(1, { tags: names }), row(2)]);
  expect(labels("#tagCloud").toSorted()).toEqual(names.toSorted());
  for (const name of names) {
    await click("#tagCloud .quib-cut", name);
    expect([...state.filterState.tags, ...shownIds()]).toEqual([name, 1]);
    await click("#tagClearBtn");
  }
  expect([shownIds(), all(".injected")]).toEqual([[1, 2], []]);
});

test("of very many tags, those in sight are drawn first", async () => {
  const many = Array.from({ length: 2000 }, (_, id) => row(id + 1, { tags: [`tag ${id + 1}`] }));
  const drawing = showRows(many);
  // Read before `drawing` is awaited, so this sees only the first step of `fillInSteps`.
  expect(all("#tagCloud > *").length).toBeLessThan(200);
  await drawing;
  await expect.poll(() => all("#tagCloud > *").length).toBe(2000);
  expect(labels("#tagCloud")[1999]).toBe("tag 1");

  // The arrow keys go through the list, which is one stop for Tab.
  expect(all('#tagCloud [tabindex="0"]')).toHaveLength(1);
  one('#tagCloud [tabindex="0"]').focus();
  // From "tag 2000" two steps down lead to "tag 1998", and the space presses it.
  await userEvent.keyboard("{ArrowDown}{ArrowDown} ");
  expect([...state.filterState.tags]).toEqual(["tag 1998"]);
  // At the end of the list, the key must not go on to the table.
  await userEvent.keyboard("{ArrowDown}");
  // The filter has left one tag in the list, so the focused row is both first and last, and the
  // arrow must stay there.
  expect(document.activeElement?.textContent).toContain("tag 1998");
});

/** Stores two rows and shows them. Returns their ids. */
async function storeRows(): Promise<number[]> {
  // The rows go in without their ids, because the store gives out its own. Tests must use the
  // returned ids, in the order of the rows.
  await deleteDatabase();
  const rows = [row(1, { tags: ["old"], needsReview: true }), row(2, { cat: "Pets", sub: "" })];
  const { addedIds } = await importTransactions(rows.map(({ id: _, ...fields }) => fields));
  await loadData();
  return addedIds;
}

test("a tag is added to all shown rows that lack it, and removed from them", async () => {
  const [first = 0, second = 0] = await storeRows();
  await click("#tagAddBtn");
  // Spaces at the ends are dropped, the inner run becomes one hyphen, and capitals become small.
  // The next tag is typed straight away, which needs the field to be emptied and still focused.
  await userEvent.keyboard("  Road  Trip {Enter}");
  await expect
    .poll(() => one("#bulkFeedback").textContent)
    .toBe('✓ Added "road-trip" to 2 transactions');
  await userEvent.keyboard("old{Enter}");
  await expect.poll(() => one("#bulkFeedback").textContent).toBe('✓ Added "old" to 1 transaction');
  // The comparison ignores case, and a tag that all shown rows have makes no undo entry: the stack
  // below holds three.
  await userEvent.keyboard("OLD{Enter}");
  expect(one("#bulkFeedback").textContent).toBe("Already tagged");

  // Deselecting Pets leaves only the first row shown, so "old" is removed from that one and stays
  // on the second.
  await click("#catTree [role=checkbox]", "Pets$2 (1)");
  await click("#tagOverflowBtn");
  await click("#tagUntagBtn");
  await click('[aria-label="Remove old"]');
  // Loading again shows that the tags were stored and not merely changed in memory.
  await loadData();
  resetCatFilter();
  expect(state.ALL_DATA.map(({ id, tags }) => [id, tags])).toEqual([
    [first, ["road-trip"]],
    [second, ["road-trip", "old"]],
  ]);
  expect(_undoStack.map(({ type, snapshot }) => [type, snapshot])).toEqual([
    ["BULK_TAG", { tag: "road-trip", txIds: [first, second] }],
    ["BULK_TAG", { tag: "old", txIds: [second] }],
    ["REMOVE_TAG", { tag: "old", txIds: [first] }],
  ]);
});

test("a category is set on all shown rows, and is not called set if it was not stored", async () => {
  const [first = 0, second = 0] = await storeRows();
  await click("#catBulkBtn");
  expect(one("#bulkCatApplyBtn").matches(":disabled")).toBe(true);
  await click("#bulkCatTree .quib-cut", "Groceries");
  await click("#bulkCatTree .quib-cut", "Supermarket");
  // Writes to this store fail until the returned function is called.
  const works = failWrites("transactions");
  await click("#bulkCatApplyBtn");
  await expect.poll(() => NOTIFICATIONS.at(-1)?.severity).toBe("error");
  works();
  await expect.poll(() => state.ALL_DATA.map(({ cat }) => cat)).toEqual(["Dining", "Pets"]);
  expect(one("#bulkCatFeedback").textContent).toBe("");

  // The choice in the tree has survived the failure, so the same button works without choosing
  // again.
  await click("#bulkCatApplyBtn");
  await expect
    .poll(() => one("#bulkCatFeedback").textContent)
    .toBe('✓ Set "Groceries · Supermarket" on 2 transactions');
  // Undo needs the former values of each row, including a review mark that was not set.
  expect(_undoStack.at(-1)?.snapshot).toEqual({
    cat: "Groceries",
    sub: "Supermarket",
    txIds: [first, second],
    oldValues: [
      { id: first, cat: "Dining", sub: "Coffee", needsReview: true },
      { id: second, cat: "Pets", sub: "", needsReview: undefined },
    ],
  });
});

test("the sidebar keeps the width that it was dragged to, and collapses when it gets too narrow", async () => {
  await showRows([row(1)]);
  const splitter = await grab(one("#panelSplitter"));
  const start = box(one("aside")).width;
  await splitter.moveBy(60);
  expect(box(one("aside")).width).toBe(start + 60);
  // Offsets count from where the handle was grabbed, so this one asks for a width of 110, which is
  // under the limit of 120.
  await splitter.moveBy(110 - start);
  expect([state.sidebarVisible, box(one("aside")).width]).toEqual([false, 40]);
  await splitter.moveBy(125 - start);
  await splitter.release();
  // The same drag may open the sidebar again. 125 is enough for that, but the least width of 140
  // is what gets stored.
  expect(localStorage.getItem("quib_sidebar_width")).toBe("140px");

  one("#panelSplitter").focus();
  await userEvent.keyboard("{ArrowRight}");
  toggleSidebar();
  toggleSidebar();
  // Collapsing removes the property and expanding reads it from storage, so 150px also shows that
  // the arrow key saved its step.
  expect(document.documentElement.style.getPropertyValue("--sidebar-width")).toBe("150px");
});

// The first four do not fit the pattern, and "40px" is below the least width. For each,
// `fitSidebar` has to find a width by itself.
test.each(["", "wide", "NaNpx", "-200px", "40px"])("%j is no stored width", async (width) => {
  localStorage.setItem("quib_sidebar_width", width);
  await showRows([row(1)]);
  fitSidebar();
  const fitted = document.documentElement.style.getPropertyValue("--sidebar-width");
  expect(Number.parseInt(fitted, 10)).toBeGreaterThanOrEqual(180);
});

test("a window without room collapses the sidebar until it is wider", async () => {
  await showRows([
    row(1, { tags: ["a tag whose name takes up a good deal of room, more than most"] }),
  ]);
  await page.viewport(700, 700);
  await expect.poll(() => state.sidebarVisible).toBe(false);
  // Fitting again in the same narrow window must not bring the sidebar back.
  fitSidebar();
  expect(state.sidebarVisible).toBe(false);
  await page.viewport(1000, 700);
  await expect.poll(() => state.sidebarVisible).toBe(true);

  // What the user collapses stays so.
  await click("#sidebarToggleBtn");
  // The window still has room here, so only the user's own choice keeps the sidebar collapsed.
  fitSidebar();
  expect([state.sidebarVisible, localStorage.getItem("sidebarVisible")]).toEqual([false, "false"]);
});

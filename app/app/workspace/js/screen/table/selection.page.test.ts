/*
 * Selects rows through their check marks, the header or the actions, and then uses the bar for
 * selected rows to categorize, tag or delete them. Results are read from `state`, from the page
 * and from the undo stack, whose last entry shows what an action recorded. These outlast a test,
 * so the hook clears the selection, the search, the anchor for Shift and the stack before it draws
 * five rows.
 */
import { ActionType, actionLog } from "@quibra/actions";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { click, one } from "#js/ui/testing.ts";
import { applyFilters } from "../../actions/filters.ts";
import { _undoStack } from "../../actions/history.ts";
import { clearSelection, selectAll, selectOnly } from "../../actions/selection.ts";
import { initSections } from "../../state/sections.ts";
import { nextDrawing, row, showRows, state } from "../../testing.ts";

beforeEach(async () => {
  localStorage.setItem("quib.section", "transactions");
  clearSelection();
  state.search = "";
  // Otherwise a press with Shift could stretch a range from a row of the previous test.
  state._lastClickedId = undefined;
  // Empties the array in place, because an imported binding cannot be assigned and other modules
  // hold the same array.
  _undoStack.length = 0;
  await showRows([5, 4, 3, 2, 1].map((id) => row(id)));
  initSections();
});

/** The check marks of rows that are not selected show only under the pointer. */
async function pressCheck(id: number, options?: Parameters<typeof userEvent.click>[1]) {
  await userEvent.hover(one(`tr[data-id="${id}"]`));
  await userEvent.click(one(`tr[data-id="${id}"] .row-check`), options);
}
/**
 * Sorts as text, which matches the order of numbers only while the ids have a single digit, as
 * they do here.
 */
const selected = () => [...state.selectedIds].sort();
const entry = () => _undoStack.at(-1);

test("a check mark selects its row, and with Shift all rows up to it", async () => {
  await pressCheck(4);
  expect([selected(), state.expandedRow]).toEqual([[4], undefined]);
  // The plain press on row 4 set the anchor, so the range takes in 4, 3 and 2.
  await pressCheck(2, { modifiers: ["Shift"] });
  expect(selected()).toEqual([2, 3, 4]);
  expect(one("#bulkCount").textContent).toBe("3 selected");
  await pressCheck(3);
  expect(selected()).toEqual([2, 4]);
  // An empty class name shows that every mark is gone, including the one for the keyboard.
  expect(one('tr[data-id="3"]').className).toBe("");
});

test("the check mark in the header selects all rows, then none", async () => {
  await pressCheck(1);
  const header = one(".header-check");
  expect(header.ariaChecked).toBe("mixed");
  // From a partial selection the header selects everything. Only a full one is cleared.
  await userEvent.click(header);
  expect([selected(), header.ariaChecked]).toEqual([[1, 2, 3, 4, 5], "true"]);
  await userEvent.click(header);
  expect([selected(), header.ariaChecked]).toEqual([[], "false"]);
  expect(one("#bulkBar").checkVisibility()).toBe(false);
});

test("rows that a filter hides are no longer selected", async () => {
  selectAll();
  state.search = "payment 3";
  applyFilters();
  await nextDrawing();
  expect(selected()).toEqual([3]);
  expect(one("#bulkCount").textContent).toBe("1 selected");
});

test("a category is given to the selected rows, and what they had is kept for undo", async () => {
  // One row is marked for review and the other has no such field. Both must end up with false.
  await showRows([row(2, { needsReview: true }), row(1)]);
  selectAll();
  await click("#bulkCategorize");
  await click("#bulkBarCatDropdown .bulk-cat-subs button", "Supermarket");
  const categories = state.ALL_DATA.map(({ cat, sub, needsReview }) => [cat, sub, needsReview]);
  expect(categories).toEqual([
    ["Groceries", "Supermarket", false],
    ["Groceries", "Supermarket", false],
  ]);
  expect(entry()).toMatchObject({
    type: "BULK_CAT",
    description: 'Category "Groceries · Supermarket" (2)',
    snapshot: {
      oldValues: [
        { id: 2, cat: "Dining", sub: "Coffee", needsReview: true },
        { id: 1, cat: "Dining", sub: "Coffee" },
      ],
    },
  });
  // Searches from the end, as the log may still hold entries of earlier tests.
  const applied = actionLog.recent().findLast(({ type }) => type === ActionType.BULK_EDIT_APPLIED);
  expect(applied?.props).toEqual({ field: "category", count: 2 });
  expect(selected()).toEqual([]);
});

test("a tag is written in lower case, and given only to rows that lack it", async () => {
  await showRows([row(2, { tags: ["big-trip"] }), row(1)]);
  const addTag = async (text: string) => {
    selectAll();
    await click("#bulkTag");
    // The field has to have the focus before typing starts, or the keys would go elsewhere.
    await expect.poll(() => document.activeElement?.id).toBe("bulkBarTagInput");
    await userEvent.keyboard(`${text}{Enter}`);
  };
  // Outer spaces are dropped, and the two inner ones become one hyphen.
  await addTag("  Big  Trip ");
  expect(state.ALL_DATA.map(({ tags }) => tags)).toEqual([["big-trip"], ["big-trip"]]);
  // Row 2 had the tag already, so only row 1 is counted and recorded. An undo can then leave the
  // tag of row 2 alone.
  expect(entry()).toMatchObject({ description: 'Tag "big-trip" (1)', snapshot: { txIds: [1] } });
  await addTag("big-trip");
  // A tag that every row has changes nothing and adds no undo entry, yet the selection is cleared.
  // A blank tag, tried next, leaves the selection as it was.
  expect([_undoStack.length, selected()]).toEqual([1, []]);
  await addTag(" ");
  expect(selected()).toEqual([1, 2]);
});

test("rows are deleted only if the user agrees", async () => {
  // A real dialog would halt the page until somebody answered it.
  const ask = vi.spyOn(window, "confirm").mockReturnValue(false);
  selectOnly(3);
  await click("#bulkDelete");
  expect(ask).toHaveBeenCalledWith("Delete 1 transaction? This cannot be undone.");
  expect([state.ALL_DATA.length, selected()]).toEqual([5, [3]]);
  // Refusing left row 3 selected, so the same button can be pressed again without a new selection.
  ask.mockReturnValue(true);
  await click("#bulkDelete");
  expect(state.ALL_DATA.map(({ id }) => id)).toEqual([5, 4, 2, 1]);
  expect(entry()).toMatchObject({ type: "BULK_DELETE", description: "Delete 1 transaction" });
});

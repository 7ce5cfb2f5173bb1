/*
 * Checks how finished edits are described, logged, recorded for undo and reflected in the table.
 * The open methods of BatchEdit and SearchReplace are replaced by spies, so no dialog appears.
 * Instead the tests take the callbacks that the openers pass in, make the edit with editBatch, and
 * report it as the tool would.
 */
import { ActionType, actionLog } from "@quibra/actions";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { BatchChanges } from "#js/batch-changes.ts";
import { descriptionOf } from "#js/row-fields.ts";
import { editBatch, valuesOf } from "../actions/edits.ts";
import { _undoStack } from "../actions/history.ts";
import { selectAll } from "../actions/selection.ts";
import { nextDrawing, row, showRows, state } from "../testing.ts";
import { BatchEdit } from "./batch-edit.ts";
import { _describeBatchEdit, _openBatchEditModal, _openSearchReplace } from "./openers.ts";
import { SearchReplace } from "./search-replace.ts";

beforeEach(async () => {
  // Emptied in place, because the imported array is the one that the history itself uses.
  _undoStack.length = 0;
  await showRows([row(3), row(2), row(1)]);
  onTestFinished(() => void vi.restoreAllMocks());
});

// An empty sub is left out together with its separator. A false needsReview has its own wording,
// unlike an absent one.
test.each<[BatchChanges, string]>([
  [{ cat: "Dining", sub: "Pizza" }, 'cat "Dining · Pizza"'],
  [{ cat: "Dining", sub: "", needsReview: true }, 'cat "Dining", flag review'],
  [{ merchant: "Joe's", descReplace: { find: "a" } }, 'merchant "Joe\'s", desc find/replace'],
  [
    { tagsAdd: ["a"], tagsRemove: ["b", "c"], needsReview: false },
    "+1 tag, −2 tags, mark reviewed",
  ],
])("a batch edit is described by what it changed", (changes, parts) => {
  expect(_describeBatchEdit(changes, 3)).toBe(`Batch edit ${parts} (3)`);
});

test("what the batch editor has changed can be undone, and ends the selection", async () => {
  const changes = { cat: "Income", sub: "Payroll", tagsAdd: ["pay"] };
  let done: Promise<void> | undefined;
  vi.spyOn(BatchEdit, "open").mockImplementation((selectedIds, allData, _tree, { onApplied }) => {
    // Row 3 is selected too but is not edited below, so the recorded count has to come from the
    // report and not from the selection.
    expect([[...selectedIds].length, allData]).toEqual([3, state.ALL_DATA]);
    // The old values have to be read before editBatch overwrites them.
    const oldValues = valuesOf([1, 2]);
    done = editBatch([1, 2], changes).then(() =>
      onApplied({ changed: [1, 2], oldValues, changes, descReplaceUsed: false }),
    );
  });
  _openBatchEditModal();
  // Still undefined, as the editor is not opened without a selection.
  expect(done).toBeUndefined();
  selectAll();
  _openBatchEditModal();
  await done;
  // The rows are in the order 3, 2, 1, so the first is the one left alone.
  expect(state.ALL_DATA.map(({ isIncome }) => isIncome)).toEqual([false, true, true]);
  expect(_undoStack).toMatchObject([
    {
      type: "BULK_EDIT",
      description: 'Batch edit cat "Income · Payroll", +1 tag (2)',
      snapshot: { txIds: [1, 2], changes, oldValues: [{ cat: "Dining" }, { cat: "Dining" }] },
    },
  ]);
  const applied = actionLog.recent().findLast(({ type }) => type === ActionType.BULK_EDIT_APPLIED);
  // The log gets the names of the changed fields, not their values.
  expect(applied?.props).toEqual({ field: "cat,sub,tagsAdd", count: 2 });
  expect(state.selectedIds.size).toBe(0);
});

test("the table follows search and replace, whose result can be undone and done again", async () => {
  const open = vi.spyOn(SearchReplace, "open").mockReturnValue();
  let find = "";
  // Reads the variable at each call, so setting it and calling applyFilters acts like typing into
  // the panel.
  vi.spyOn(SearchReplace, "getFilterPredicate").mockImplementation(() =>
    find ? (each) => descriptionOf(each).includes(find) : undefined,
  );
  _openSearchReplace();
  const ctx = open.mock.lastCall?.[2];
  find = "PAYMENT 2";
  ctx?.applyFilters();
  expect(ctx?.getFiltered().map(({ id }) => id)).toEqual([2]);

  const oldValues = valuesOf([2]);
  await editBatch([2], { descReplace: { find: "Payment", replace: "Rent" } });
  ctx?.onApplied({ changed: [2], oldValues, descReplaceUsed: true });
  await nextDrawing();
  // The spy would still return a predicate for "PAYMENT 2". All three rows are back because
  // onApplied drops the stored one and does not ask for another.
  expect(state.filtered.length).toBe(3);
  expect(_undoStack).toMatchObject([
    {
      type: "SEARCH_REPLACE",
      description: "Search & Replace: 1 updated",
      snapshot: { oldValues: [{ desc: "Payment 2" }], newValues: [{ desc: "Rent 2" }] },
    },
  ]);
});

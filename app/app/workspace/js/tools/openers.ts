/** Opens the tools, and records what they have done so that it can be undone. */

import { ActionType, actionLog } from "@quibra/actions";
import type { BatchChanges } from "#js/batch-changes.ts";
import { plural } from "#js/lib/text.ts";
import { valuesOf } from "../actions/edits.ts";
import { applyFilters } from "../actions/filters.ts";
import { recordAction } from "../actions/history.ts";
import { clearSelection } from "../actions/selection.ts";
import { setSection } from "../state/sections.ts";
import { state } from "../state/state.ts";
import { BatchEdit } from "./batch-edit.ts";
import type { BatchEditReport, EditReport } from "./reports.ts";
import { SearchReplace } from "./search-replace.ts";
import { TrainingReview } from "./training/review.ts";

/** Edits the selected rows. */
export function _openBatchEditModal(): void {
  // With nothing selected, the call has no effect.
  if (state.selectedIds.size === 0) return;
  BatchEdit.open(state.selectedIds, state.ALL_DATA, state.CAT_TREE, {
    onApplied: batchEdited,
  });
}

export function openTrainingReview(): void {
  void TrainingReview.open(state.selectedIds, state.ALL_DATA, state.CAT_TREE);
}

/** While the panel is open, the table shows only what it finds. */
export function _openSearchReplace(): void {
  setSection("transactions");
  SearchReplace.open(state.ALL_DATA, state.CAT_TREE, {
    // The call inside reaches the imported applyFilters, since a method's name is not in scope in
    // its own body. The predicate is set first so that this filtering already uses it.
    applyFilters() {
      state._srPredicate = SearchReplace.getFilterPredicate();
      applyFilters();
    },
    // A function, so that the panel gets the current rows after each filtering and not those from
    // when it was opened.
    getFiltered: () => state.filtered,
    onApplied: textReplaced,
  });
}

function batchEdited({ changed, oldValues, changes }: BatchEditReport): void {
  const count = changed.length;
  const description = _describeBatchEdit(changes, count);
  // Keeps the values from before the edit with the changes themselves, whereas a text replacement
  // keeps the values before and after.
  recordAction("BULK_EDIT", description, { txIds: changed, oldValues, changes });
  const field = Object.keys(changes).join(",");
  actionLog.record(ActionType.BULK_EDIT_APPLIED, { field, count });
  clearSelection();
  applyFilters();
}

function textReplaced({ changed, oldValues }: EditReport): void {
  const description = `Search & Replace: ${changed.length} updated`;
  // Runs after the edit, so these are the new values. Read any earlier, they would equal the old
  // ones.
  const newValues = valuesOf(changed);
  recordAction("SEARCH_REPLACE", description, { txIds: changed, oldValues, newValues });
  // Has to come before applyFilters, or the table would stay narrowed to the searched text, which
  // the replaced rows may no longer have.
  state._srPredicate = undefined;
  clearSelection();
  applyFilters();
}

export function _describeBatchEdit(changes: BatchChanges, count: number): string {
  const { cat, sub, merchant, descReplace, tagsAdd = [], tagsRemove = [], needsReview } = changes;
  // What does not apply gives a falsy entry, which is filtered out below. needsReview is compared
  // with both true and false, because undefined means that it was left alone. One added tag, two
  // removed ones and a false needsReview on 3 rows give "Batch edit +1 tag, −2 tags, mark reviewed
  // (3)".
  const parts = [
    cat && `cat "${sub ? `${cat} · ${sub}` : cat}"`,
    merchant && `merchant "${merchant}"`,
    descReplace && "desc find/replace",
    tagsAdd.length > 0 && `+${plural(tagsAdd.length, "tag")}`,
    tagsRemove.length > 0 && `−${plural(tagsRemove.length, "tag")}`,
    needsReview === true && "flag review",
    needsReview === false && "mark reviewed",
  ];
  return `Batch edit ${parts.filter(Boolean).join(", ")} (${count})`;
}

/** What the bulk bar does with the selected rows. Whatever was done ends the selection. */

import { ActionType, actionLog } from "@quibra/actions";
import { plural } from "#js/lib/text.ts";
import { tagsOf } from "#js/row-fields.ts";
import { state } from "../state/state.ts";
import { trackCategoryChanged } from "../telemetry/analytics.ts";
import { categoriesOf, deleteRows, editCategory, editTags, rowsOf } from "./edits.ts";
import { applyFilters } from "./filters.ts";
import { recordAction } from "./history.ts";
import { clearSelection } from "./selection.ts";

/** Does nothing without a category. Without a subcategory, the rows get the category alone. */
export function _bulkBarApplyCategory(cat: string, sub: string): void {
  const txIds = [...state.selectedIds];
  const count = txIds.length;
  if (cat === "" || count === 0) return;
  const oldValues = categoriesOf(txIds);
  clearSelection();
  const stored = editCategory(txIds.map((id) => ({ id, cat, sub })));
  const name = sub ? `${cat} · ${sub}` : cat;
  const snapshot = { cat, sub, txIds, oldValues };
  recordAction("BULK_CAT", `Category "${name}" (${count})`, snapshot, stored);
  trackCategoryChanged();
  actionLog.record(ActionType.BULK_EDIT_APPLIED, { field: "category", count });
}

/** Returns whether there was anything to do it with. Rows that have the tag are left alone. */
export function tagSelectedRows(tag: string): boolean {
  if (tag === "" || state.selectedIds.size === 0) return false;
  const lacking = rowsOf(state.selectedIds).filter((row) => !tagsOf(row).includes(tag));
  const txIds = lacking.map(({ id }) => id);
  clearSelection();
  if (txIds.length === 0) {
    applyFilters();
    return true;
  }
  const stored = editTags(txIds, tag, "add");
  recordAction("BULK_TAG", `Tag "${tag}" (${txIds.length})`, { tag, txIds }, stored);
  actionLog.record(ActionType.BULK_EDIT_APPLIED, { field: "tag", count: txIds.length });
  return true;
}

/** Asks first, because deleted rows cannot be brought back. */
export function deleteSelectedRows(): void {
  const txIds = [...state.selectedIds];
  if (txIds.length === 0) return;
  const what = plural(txIds.length, "transaction");
  if (!confirm(`Delete ${what}? This cannot be undone.`)) return;
  const removed = rowsOf(txIds);
  clearSelection();
  recordAction("BULK_DELETE", `Delete ${what}`, { txIds, removed }, deleteRows(txIds));
}

/** What the bulk bar does with the selected rows. Whatever was done ends the selection. */

import { plural } from "#js/lib/text.ts";
import { state } from "../state/state.ts";
import { categorizeRows, tagRows } from "./bulk.ts";
import { deleteRows, rowsOf } from "./edits.ts";
import { recordAction } from "./history.ts";
import { clearSelection } from "./selection.ts";

/** Does nothing without a category. Without a subcategory, the rows get the category alone. */
export function _bulkBarApplyCategory(cat: string, sub: string): void {
  const txIds = [...state.selectedIds];
  if (cat === "" || txIds.length === 0) return;
  clearSelection();
  categorizeRows(txIds, { cat, sub }, sub ? `${cat} · ${sub}` : cat);
}

/** Returns whether there was anything to do it with. Rows that have the tag are left alone. */
export function tagSelectedRows(tag: string): boolean {
  if (tag === "" || state.selectedIds.size === 0) return false;
  const rows = rowsOf(state.selectedIds);
  clearSelection();
  tagRows(rows, tag);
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

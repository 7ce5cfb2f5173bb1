/** Edits of all shown rows at once: one tag added, or one category set. */

import { ActionType, actionLog } from "@quibra/actions";
import { tagsOf } from "#js/row-fields.ts";
import type { WorkspaceRow } from "../model/rows.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";
import { trackCategoryChanged } from "../telemetry/analytics.ts";
import { categoriesOf, editCategory, editTags, type Stored } from "./edits.ts";
import { applyFilters } from "./filters.ts";
import { recordAction } from "./history.ts";

export interface BulkEdit {
  /** How many rows changed. */
  count: number;
  stored: Stored;
}

/** "  Road Trip " becomes "road-trip". */
export function tagFrom(text: string): string {
  return text.trim().toLowerCase().replace(/\s+/g, "-");
}

export function tagShownRows(tag: string): BulkEdit {
  return tagRows(state.filtered, tag);
}

/** Adds the tag to the rows that lack it. */
export function tagRows(rows: readonly WorkspaceRow[], tag: string): BulkEdit {
  const txIds = rows.filter((row) => !tagsOf(row).includes(tag)).map(({ id }) => id);
  const count = txIds.length;
  if (count === 0) {
    applyFilters();
    return { count, stored: Promise.resolve(true) };
  }
  const stored = editTags(txIds, tag, "add");
  recordAction("BULK_TAG", `Tag "${tag}" (${count})`, { tag, txIds }, stored);
  actionLog.record(ActionType.BULK_EDIT_APPLIED, { field: "tag", count });
  return { count, stored };
}

/** Gives the chosen category to the shown rows. Returns undefined if there is nothing to do. */
export function categorizeShownRows(): BulkEdit | undefined {
  const { cat, sub } = state._bulkCatSel;
  const txIds = state.filtered.map(({ id }) => id);
  if (cat === "" || txIds.length === 0) return undefined;
  return categorizeRows(txIds, { cat, sub }, cat);
}

/** `name` is what the history calls the category. */
export function categorizeRows(
  txIds: readonly number[],
  { cat, sub }: { cat: string; sub: string },
  name: string,
): BulkEdit {
  const count = txIds.length;
  const oldValues = categoriesOf(txIds);
  const stored = editCategory(txIds.map((id) => ({ id, cat, sub })));
  const snapshot = { cat, sub, txIds: [...txIds], oldValues };
  recordAction("BULK_CAT", `Category "${name}" (${count})`, snapshot, stored);
  trackCategoryChanged();
  actionLog.record(ActionType.BULK_EDIT_APPLIED, { field: "category", count });
  return { count, stored };
}

/** Without a subcategory, the choice is the whole category. */
export function selectBulkCat(cat: string, sub = "", _hasSubs?: boolean): void {
  state._bulkCatSel = { cat, sub };
  events.emit("bulk");
}

export function clearBulkCatSelection(): void {
  selectBulkCat("");
}

/** There is no separate list of subcategories to update. The name is kept for callers. */
export function updateBulkSubSelect(): void {}

/** The tag filter, how the tag cloud is shown, and the removal of tags. */

import { shownDescriptionOf, tagsOf } from "#js/row-fields.ts";
import { dropSecondClick } from "../kit/second-click.ts";
import type { SortMode } from "../model/sorting.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";
import { editTags } from "./edits.ts";
import { applyFilters } from "./filters.ts";
import { recordAction } from "./history.ts";

export function toggleTag(tag: string): void {
  // The tags are sorted anew, as the categories are.
  dropSecondClick();
  const { tags } = state.filterState;
  if (!tags.delete(tag)) tags.add(tag);
  applyFilters();
}

export function clearTagFilter(): void {
  state.filterState.tags.clear();
  applyFilters();
}

export function toggleTagUsed(): void {
  state.tagShowUsedOnly = !state.tagShowUsedOnly;
  events.emit("tags");
}

export function toggleUntagMode(): void {
  state.untagMode = !state.untagMode;
  events.emit("tags");
}

export function setTagSort(mode: SortMode): void {
  state.tagSortMode = mode;
  events.emit("tags");
}

export function setTagSearch(text: string): void {
  state.tagSearch = text;
  events.emit("tags");
}

/** Removes the tag from the shown rows. Hidden ones keep it. */
export function removeTag(tag: string): void {
  const txIds = state.filtered.filter((row) => tagsOf(row).includes(tag)).map(({ id }) => id);
  if (txIds.length === 0) applyFilters();
  else untag(tag, txIds, `Remove tag "${tag}" (${txIds.length})`);
}

/** The id may be text, as an attribute holds it. */
export function removeTagFromTx(txId: number | string, tag: string): void {
  const row = state.ALL_DATA.find(({ id }) => id === Number(txId));
  if (!row || !tagsOf(row).includes(tag)) return;
  const label = shownDescriptionOf(row) || "transaction";
  untag(tag, [row.id], `Remove tag "${tag}" from "${label}"`);
}

function untag(tag: string, txIds: readonly number[], description: string): void {
  recordAction("REMOVE_TAG", description, { tag, txIds }, editTags(txIds, tag, "remove"));
}

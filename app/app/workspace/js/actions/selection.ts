/** Which rows are selected. Every change replaces the set and tells the screen. */

import { events } from "../state/events.ts";
import { state } from "../state/state.ts";

export function toggleSelection(id: number): void {
  const ids = new Set(state.selectedIds);
  if (!ids.delete(id)) ids.add(id);
  state._lastClickedId = id;
  state.selectedIds = ids;
  events.emit("selection", id);
}

/** Adds the shown rows between the two, both included. Nothing happens if either is not shown. */
export function selectRange(fromId: number, toId: number): void {
  const places = [fromId, toId].map((id) => state.filtered.findIndex((row) => row.id === id));
  const [first = -1, last = -1] = places.sort((a, b) => a - b);
  if (first >= 0) addRows(state.filtered.slice(first, last + 1));
}

export function selectAll(): void {
  addRows(state.filtered);
}

/** Makes the row the whole selection. */
export function selectOnly(id: number): void {
  replaceSelection(new Set([id]));
}

export function clearSelection(): void {
  replaceSelection(new Set());
}

/** Drops the rows that the last pass has hidden. */
export function _pruneSelection(): void {
  if (state.selectedIds.size === 0) return;
  const kept = state.filtered.filter(({ id }) => state.selectedIds.has(id)).map(({ id }) => id);
  if (kept.length < state.selectedIds.size) replaceSelection(new Set(kept));
}

function addRows(rows: readonly { id: number }[]): void {
  const ids = new Set(state.selectedIds);
  for (const { id } of rows) ids.add(id);
  replaceSelection(ids);
}

function replaceSelection(ids: ReadonlySet<number>): void {
  state.selectedIds = ids;
  events.emit("selection");
}

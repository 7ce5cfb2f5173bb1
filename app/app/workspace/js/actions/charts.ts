/** What the pivot panel and the charts strip show. */

import { writePref } from "#js/lib/prefs.ts";
import type { PivotDimension, PivotSectionKey } from "../model/pivot.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";

export function setPivotDim(dim: PivotDimension): void {
  state._pivotDim = dim;
  events.emit("pivot");
}

export function _togglePivotSection(section: PivotSectionKey): void {
  state._pivotExpanded = flipped(state._pivotExpanded, section);
  events.emit("pivot");
}

export function _togglePivotShowAll(section: PivotSectionKey): void {
  state._pivotShowAll = flipped(state._pivotShowAll, section);
  events.emit("pivot");
}

export function _toggleSubPivot(cat: string): void {
  // The first toggle of a category finds no entry, reads true and so stores false.
  const isExpanded = isSubPivotExpanded(cat);
  state._subPivotExpanded = new Map(state._subPivotExpanded).set(cat, !isExpanded);
  events.emit("pivot");
}

/**
 * A category that was never toggled has no entry and counts as expanded.
 */
export function isSubPivotExpanded(cat: string): boolean {
  return state._subPivotExpanded.get(cat) ?? true;
}

/** Chooses the category whose subcategories the strip shows, or clears the choice. */
export function _selectPieCat(cat: string): void {
  // Pressing the chosen category again leaves undefined, while pressing another replaces it
  // directly.
  state._pieSelectedCat = state._pieSelectedCat === cat ? undefined : cat;
  events.emit("slice");
}

export function toggleCharts(): void {
  state.chartsVisible = !state.chartsVisible;
  // Alone among the settings changed here, this one is also written to the preferences, as the
  // text "true" or "false".
  writePref("chartsVisible", String(state.chartsVisible));
  events.emit("charts");
}

/**
 * Reverses one section's flag in a copy, so the other sections keep theirs and the record passed
 * in is unchanged.
 */
function flipped(
  flags: Record<PivotSectionKey, boolean>,
  section: PivotSectionKey,
): Record<PivotSectionKey, boolean> {
  return { ...flags, [section]: !flags[section] };
}

/** The quick filters of the toolbar, and what clears them and the others. */

import { state } from "../state/state.ts";
import { resetCatFilter } from "./categories.ts";
import { choosePreset } from "./date-scope.ts";
import { applyFilters } from "./filters.ts";

export type Direction = "all" | "debit" | "credit";

export function setDirection(direction: Direction): void {
  state.filterState.debits = direction === "debit";
  state.filterState.credits = direction === "credit";
  applyFilters();
}

/** Adds type codes, separated by commas, to those of which a row must have one, or removes them. */
export function setTypeFilter(types: string, checked: boolean): void {
  const chosen = state.filterState.types;
  for (const type of types.split(",")) {
    if (checked) chosen.add(type);
    else chosen.delete(type);
  }
  applyFilters();
}

/** Shows only the rows that wait for a review, or all again. */
export function toggleNeedsReviewFilter(): void {
  state.filterState.needsReview = !state.filterState.needsReview;
  applyFilters();
}

/** Clears the search and the quick filters. Only "needs review" stays as it is. */
export function clearFilters(): void {
  emptyQuickFilters();
  applyFilters();
}

/** Shows everything that is shown by default. Only "needs review" stays as it is. */
export function resetAllFilters(): void {
  emptyQuickFilters();
  choosePreset("all");
  state.ACCOUNTS = state.ACCOUNTS.map((account) => ({ ...account, selected: true }));
  state._activeFilters = [];
  state.tableFilters = { ...state.tableFilters, conditions: [] };
  // This ends in the pass for all of them.
  resetCatFilter();
}

function emptyQuickFilters(): void {
  const { types, tags } = state.filterState;
  types.clear();
  tags.clear();
  Object.assign(state.filterState, { debits: false, credits: false });
  state.search = "";
}

/** The search of the top bar, and the history of what was looked for. */

import { ActionType, actionLog } from "@quibra/actions";
import {
  type FilterHistoryEntry,
  getByFrequency,
  getRecent,
  isFreeText,
  record,
} from "#js/filter-history.ts";
import { attempt } from "#js/lib/attempt.ts";
import { state } from "../state/state.ts";
import { applyFilters } from "./filters.ts";

const PAUSE_MS = 150;

let pause: ReturnType<typeof setTimeout> | undefined;

/** Takes the text while the user types. The pass waits for a pause. */
export function typeSearch(text: string): void {
  state.search = text;
  if (text !== "") actionLog.record(ActionType.SEARCH_USED, { has_query: true });
  clearTimeout(pause);
  pause = setTimeout(applyFilters, PAUSE_MS);
}

export function clearSearch(): void {
  search("");
}

/** Looks for a text of the history, which counts as one more use of it. */
export function _applyFilterHistoryItem(expr: string): void {
  search(expr);
  recordSearch();
}

export function recordSearch(): void {
  // The storage may be full.
  attempt(() => record(state.search));
}

/** Returns the texts that contain what is typed: the last ones, and the others by their use. */
export function earlierSearches(): {
  recent: FilterHistoryEntry[];
  frequent: FilterHistoryEntry[];
} {
  const typed = state.search.trim().toLowerCase();
  const matches = ({ expr }: FilterHistoryEntry) => expr.toLowerCase().includes(typed);
  return {
    recent: getRecent(3, isFreeText).filter(matches),
    frequent: getByFrequency(3, isFreeText).filter(matches),
  };
}

function search(text: string): void {
  clearTimeout(pause);
  state.search = text;
  applyFilters();
}

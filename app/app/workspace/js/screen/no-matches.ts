/** What stands in place of the rows while the filters let none through. */

import { emptyState, textButton } from "#js/ui/controls.ts";
import { resetAllFilters, toggleNeedsReviewFilter } from "../actions/quick-filters.ts";
import { state } from "../state/state.ts";

const note = emptyState(
  "No transactions match these filters.",
  textButton("Clear all filters", undefined, { onclick: clearAll }),
);

/** Shows the note in the element that holds the rows, or removes it. */
export function showWhetherNoMatches(host: HTMLElement): void {
  if (state.filtered.length === 0 && state.ALL_DATA.length > 0) host.append(note);
  else note.remove();
}

function clearAll(): void {
  if (state.filterState.needsReview) toggleNeedsReviewFilter();
  resetAllFilters();
}

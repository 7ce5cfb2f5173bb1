/** The toolbar's filter button, with the quick filters under it: direction, source and review. */

import { button, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { rememberFor } from "#js/lib/remember.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { state } from "../../state/state.ts";
import { createQuickControls } from "./quick-controls.ts";

/**
 * Starts hidden; `updateFltBadge` shows it once a direction or source filter is in force.
 */
const fltBadge = h("span", { id: "fltBadge", class: "ws-dot", hidden: true });
const fltBtn = button(
  { id: "fltBtn", class: "flt-btn", "aria-label": "Quick filters" },
  icon("sliders-horizontal"),
  fltBadge,
);

/**
 * Created ahead of the panel, which takes in its elements. `render` later updates those same
 * elements, so they must not be replaced.
 */
const controls = createQuickControls("");

const needsReviewBadge = h("span", { id: "needsReviewBadge", class: "ws-count" });
const needsReviewRow = button(
  { id: "needsReviewRow", class: "quib-menu-row", ...press("toggleNeedsReviewFilter") },
  icon("flag"),
  h("span", { class: "quib-cut" }, "Flagged for review"),
  needsReviewBadge,
);

const fltPanel = h(
  "div",
  { id: "fltPanel", class: "flt-panel", role: "dialog", "aria-label": "Quick filters" },
  h("div", { class: "quib-caption" }, "Direction"),
  controls.direction,
  h("div", { class: "quib-caption" }, "Source"),
  ...controls.sources,
  h("div", { class: "quib-caption" }, "Review"),
  needsReviewRow,
  button({ class: "quib-btn", ...press("clearFilters") }, "Clear quick filters"),
);

/** For the toolbar. */
export const fltDropdown = h("div", {}, fltBtn, fltPanel);

/**
 * The returned dropdown is not kept, since nothing here opens or closes the panel from code.
 */
export function wireQuickFilters(): void {
  DropdownButton({ wrapEl: fltDropdown, btnEl: fltBtn, panelEl: fltPanel });
}

/** Draws the controls as `state` has the filters. */
export function renderQuickFilters(): void {
  controls.render();
  const { needsReview } = state.filterState;
  // `toggle` returns whether the class is now set, so the look and `aria-pressed` cannot differ.
  // `needsReview` has to be a real boolean: with `undefined`, `toggle` would flip the class on
  // each draw.
  needsReviewRow.ariaPressed = String(needsReviewRow.classList.toggle("active", needsReview));
  updateNeedsReviewBadge();
  updateFltBadge();
}

function updateFltBadge(): void {
  const { debits, credits, types } = state.filterState;
  // The review filter is left out on purpose of the count here: with only that one on, the dot
  // stays hidden and the row in the panel shows its state.
  const isActive = debits || credits || types.size > 0;
  fltBtn.classList.toggle("active", isActive);
  fltBadge.hidden = !isActive;
}

function updateNeedsReviewBadge(): void {
  // Counts over all the data and not the filtered rows, so the number stays the same while filters
  // change. 99 shows as "99", 100 as "99+".
  const count = needingReview(state.ALL_DATA);
  needsReviewBadge.textContent = count > 99 ? "99+" : String(count);
  needsReviewBadge.classList.toggle("has-items", count > 0);
}

/**
 * Being a `const`, this is only set once the module has run to its end, so `renderQuickFilters`
 * must not be called while the module loads. Rows without the flag are not counted.
 */
const needingReview = rememberFor(
  (rows: readonly WorkspaceRow[]) => rows.filter((row) => row.needsReview === true).length,
);

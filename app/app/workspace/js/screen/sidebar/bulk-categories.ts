/** The popup that gives one category to all shown rows. */

import { button, h } from "#js/lib/dom.ts";
import { plural } from "#js/lib/text.ts";
import { categorizeShownRows, selectBulkCat } from "../../actions/bulk.ts";
import { press } from "../../kit/press.ts";
import { state } from "../../state/state.ts";
import { drawCategoryList } from "../category-list.ts";
import { closeOnEscape, createFeedback, togglePanel, tool } from "./pane.ts";

export const catBulkBtn = tool("catBulkBtn", "folder-input", "Set the category of all shown rows", {
  "aria-expanded": "false",
  ...press("toggleBulkCatPopup"),
});

const bulkCatTree = h("div", { id: "bulkCatTree", role: "group", "aria-label": "Categories" });
const bulkCatSelLabel = h("span", { id: "bulkCatSelLabel", class: "quib-cut" });
const clearBtn = button(
  { "aria-label": "Clear the choice", ...press("clearBulkCatSelection") },
  "×",
);
const bulkCatSelection = h(
  "span",
  { id: "bulkCatSelection", class: "quib-chip", hidden: true },
  bulkCatSelLabel,
  clearBtn,
);
const bulkCatCount = h("span", { id: "bulkCatCount" });
const bulkCatApplyBtn = button(
  {
    id: "bulkCatApplyBtn",
    class: "quib-btn quib-btn--primary",
    disabled: true,
    ...press("bulkApplyCategory"),
  },
  "Apply",
);
const feedback = createFeedback("bulkCatFeedback");

export const bulkCatPopup = h(
  "div",
  { id: "bulkCatPopup", class: "bulk-popup", role: "group", "aria-label": "Set category" },
  h("p", { class: "bulk-popup-scope" }, "Set category of all shown", bulkCatCount),
  bulkCatTree,
  h("div", { class: "bulk-popup-end" }, bulkCatSelection, bulkCatApplyBtn),
  feedback.el,
);

export function wireBulkCategories(): void {
  closeOnEscape(bulkCatPopup, catBulkBtn);
}

/** The choice stays when the popup closes. */
export function toggleBulkCatPopup(): void {
  // The tree is drawn at each opening, so it needs no updates while the popup is closed. Closing
  // drops the last message, which would otherwise greet the next opening.
  togglePanel(bulkCatPopup, catBulkBtn, { onOpen: renderBulkCatTree, onClose: feedback.clear });
}

/**
 * Draws the list, the chip with the choice and the count from the state, so it can be called again
 * after any of them has changed.
 */
export function renderBulkCatTree(): void {
  const { cat, sub } = state._bulkCatSel;
  drawCategoryList(bulkCatTree, {
    openCat: cat,
    // An empty category means that nothing is chosen. Both parts must agree: with "Food" and no
    // subcategory chosen, "Food" itself is marked but not "Food · Coffee".
    isChosen: (itsCat, itsSub) => cat !== "" && itsCat === cat && itsSub === sub,
    onChoose: (itsCat, itsSub) => selectBulkCat(itsCat, itsSub),
  });
  _syncBulkCatSelection();
  _syncBulkCatCount();
}

/** Tells that it is done only once the change is stored. */
export async function bulkApplyCategory(): Promise<void> {
  // Read before the wait, so that the message names what was applied even if another choice is
  // made meanwhile.
  const { cat, sub } = state._bulkCatSel;
  const edit = categorizeShownRows();
  // Nothing is said if there was no edit or if storing it did not succeed.
  if (!edit || !(await edit.stored)) return;
  feedback.show(`✓ Set "${nameOf(cat, sub)}" on ${plural(edit.count, "transaction")}`);
}

export function _syncBulkCatCount(): void {
  bulkCatCount.textContent = state.filtered.length.toLocaleString();
}

/**
 * Without a category there is nothing to apply, so the chip is hidden and the button disabled
 * together.
 */
function _syncBulkCatSelection(): void {
  const { cat, sub } = state._bulkCatSel;
  bulkCatSelection.hidden = cat === "";
  bulkCatSelLabel.textContent = nameOf(cat, sub);
  bulkCatApplyBtn.disabled = cat === "";
}

function nameOf(cat: string, sub: string): string {
  return sub === "" ? cat : `${cat} · ${sub}`;
}

/** The bar of what can be done with the selected rows. It floats over the table while there are any. */

import { button, h, type Props } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { createPopover, type Popover } from "#js/lib/popover.ts";
import { tagFrom } from "../../actions/bulk.ts";
import {
  _bulkBarApplyCategory,
  deleteSelectedRows,
  tagSelectedRows,
} from "../../actions/selected-rows.ts";
import { clearSelection } from "../../actions/selection.ts";
import { press } from "../../kit/press.ts";
import { state } from "../../state/state.ts";
import { _openBatchEditModal, openTrainingReview } from "../../tools/openers.ts";
import { drawCategoryList } from "../category-list.ts";

/**
 * The status role makes this a live region, so screen readers can announce a new count without the
 * focus moving. Its text also serves showBulkBar as the record of what was last drawn.
 */
const bulkCount = h("span", { id: "bulkCount", role: "status" });
/**
 * Gets no click handler here: openingOver adds the one that toggles its panel, as it does for the
 * Tag button.
 */
const bulkCategorize = command("bulkCategorize", "tag", "Categorize");
const bulkTag = command("bulkTag", "hash", "Tag");
const bulkEdit = command("bulkEdit", "pencil", "Edit", { onclick: _openBatchEditModal });
const bulkTrainAI = command("bulkTrainAI", "sparkles", "Train", { onclick: openTrainingReview });
const bulkDelete = command("bulkDelete", "trash-2", "Delete", { onclick: deleteSelectedRows });
const bulkActionsBtn = command("bulkActionsBtn", "command", "Actions", press("openCmdPalette"));
const bulkDismiss = button(
  {
    id: "bulkDismiss",
    class: "quib-btn quib-btn--ghost",
    "aria-label": "Clear the selection",
    title: "Clear the selection",
    onclick: clearSelection,
  },
  icon("x"),
);

/**
 * Stays empty until categoryList opens, which draws the list into it.
 */
const bulkBarCatDropdown = h("div", { id: "bulkBarCatDropdown", "aria-label": "Categories" });
const bulkBarTagInput = h("input", {
  id: "bulkBarTagInput",
  type: "text",
  placeholder: "Add a tag…",
  "aria-label": "Tag",
  autocomplete: "off",
  spellcheck: "false",
  onkeydown: addOnEnter,
});
const bulkBarTagPopup = h(
  "div",
  { id: "bulkBarTagPopup" },
  h("div", { class: "quib-field" }, bulkBarTagInput),
);

/**
 * Wraps the button so that its panel has a home right beside it; openingOver hands this slot to
 * the popover.
 */
const categorySlot = h("div", { class: "bulk-slot" }, bulkCategorize);
const tagSlot = h("div", { class: "bulk-slot" }, bulkTag);

export const bulkBar = h(
  "div",
  { id: "bulkBar", role: "group", "aria-label": "Selected transactions" },
  ...[
    bulkCount,
    categorySlot,
    tagSlot,
    bulkEdit,
    bulkTrainAI,
    bulkDelete,
    bulkActionsBtn,
    bulkDismiss,
  ],
);

const categoryList = openingOver(bulkCategorize, bulkBarCatDropdown, categorySlot, () =>
  drawCategoryList(bulkBarCatDropdown, { onChoose: _bulkBarApplyCategory }),
);
/**
 * Text left from the last opening is cleared. Focus waits for the next frame, because a browser
 * ignores focus() on an element that is not being rendered yet.
 */
const tagBox = openingOver(bulkTag, bulkBarTagPopup, tagSlot, () => {
  bulkBarTagInput.value = "";
  requestAnimationFrame(() => bulkBarTagInput.focus());
});

/** The browser's own event of this name, for selected text, changes nothing here. */
export function wireBulkBar(): void {
  // The handler takes nothing from the event and reads the selection from state, so whoever
  // changes selectedIds has to dispatch this event afterwards for the bar to follow.
  document.addEventListener("selectionchange", showBulkBar);
}

/** For the selected rows, as a press on Categorize does. */
export function openBulkCategories(): void {
  categoryList.open();
}

export function _closeBulkBarDropdowns(): void {
  categoryList.close();
  tagBox.close();
}

function showBulkBar(): void {
  const count = state.selectedIds.size;
  const text = count > 0 ? `${count} selected` : "";
  // Compares the new text with the drawn one. Going from three rows to three others gives "3
  // selected" both times and ends here, as does an event while nothing is selected. Going from 3
  // to 0 gives an empty text, which hides the bar.
  if (bulkCount.textContent === text) return;
  bulkCount.textContent = text;
  bulkBar.classList.toggle("visible", count > 0);
  drawIcons(bulkBar);
  // With no rows left, an open category list or tag box would have nothing to act on.
  if (count === 0) _closeBulkBarDropdowns();
}

function addOnEnter(event: KeyboardEvent): void {
  // While an input method is composing, Enter confirms the composed text, so it must not add a
  // half-written tag.
  if (event.key !== "Enter" || event.isComposing) return;
  event.preventDefault();
  tagSelectedRows(tagFrom(bulkBarTagInput.value));
}

/**
 * The props are spread last, so an id or class among them would replace the one set here.
 */
function command(id: string, glyph: string, label: string, props: Props = {}): HTMLButtonElement {
  return button({ id, class: "quib-btn quib-btn--ghost", ...props }, icon(glyph), label);
}

/** The panel stays in the bar, because its style sheet opens it upwards. */
function openingOver(
  trigger: HTMLButtonElement,
  panel: HTMLElement,
  home: HTMLElement,
  onOpen: () => void,
): Popover {
  const popover = createPopover(panel, { trigger, home, onOpen });
  trigger.addEventListener("click", () => popover.toggle());
  return popover;
}

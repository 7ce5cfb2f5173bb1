/** The popup that adds one tag to all shown rows. */

import { button, h } from "#js/lib/dom.ts";
import { plural } from "#js/lib/text.ts";
import { tagFrom, tagShownRows } from "../../actions/bulk.ts";
import { press } from "../../kit/press.ts";
import { closeOnEscape, createFeedback, togglePanel, tool } from "./pane.ts";

export const tagAddBtn = tool("tagAddBtn", "plus", "Add a tag to all shown transactions", {
  "aria-expanded": "false",
  ...press("toggleBulkTagPopup"),
});

const bulkTagInput = h("input", {
  id: "bulkTagInput",
  type: "text",
  placeholder: "Tag all shown…",
  "aria-label": "Tag for all shown transactions",
  autocomplete: "off",
  spellcheck: "false",
  onkeydown: (event) => {
    // While text is being composed with an input method, Enter confirms the composition and must
    // not add the half-written tag.
    if (event.key === "Enter" && !event.isComposing) void bulkApplyTag();
  },
});
const feedback = createFeedback("bulkFeedback");

export const bulkTagPopup = h(
  "div",
  { id: "bulkTagPopup", class: "bulk-popup", role: "group", "aria-label": "Add a tag" },
  h(
    "div",
    { class: "bulk-popup-end" },
    h("div", { class: "quib-field" }, bulkTagInput),
    button({ class: "quib-btn quib-btn--primary", ...press("bulkApplyTag") }, "Add"),
  ),
  feedback.el,
);

export function wireBulkTags(): void {
  closeOnEscape(bulkTagPopup, tagAddBtn);
}

export function toggleBulkTagPopup(): void {
  togglePanel(bulkTagPopup, tagAddBtn, {
    onOpen: () => bulkTagInput.focus(),
    // Each opening starts with an empty field and no message from the last time.
    onClose() {
      bulkTagInput.value = "";
      feedback.clear();
    },
  });
}

/** Tells that it is done only once the change is stored. */
export async function bulkApplyTag(): Promise<void> {
  const tag = tagFrom(bulkTagInput.value);
  // Text that yields no tag stays in the field, since the field is emptied only after this check.
  if (tag === "") return;
  // Emptied before the wait below, so that a next tag typed while the change is being stored is
  // not wiped out.
  bulkTagInput.value = "";
  const { count, stored } = tagShownRows(tag);
  // No row was changed, so there is no storing to wait for. If storing fails, no message claims
  // success.
  if (count === 0) feedback.show("Already tagged");
  else if (await stored) feedback.show(`✓ Added "${tag}" to ${plural(count, "transaction")}`);
}

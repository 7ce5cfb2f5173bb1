/** The dialog that makes a rule, and the menu on selected text that leads to it. */

import { h, setChildren } from "#js/lib/dom.ts";
import { catOf } from "#js/row-fields.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { saveRule } from "../../actions/rules.ts";
import { openMenuAt } from "../../kit/menu.ts";
import { createOverlay } from "../../kit/overlay.ts";
import { press } from "../../kit/press.ts";
import { state } from "../../state/state.ts";

const textField = (id: string, props = {}) =>
  h("input", { id, class: "quib-field", type: "text", autocomplete: "off", ...props });

const rulePattern = textField("rulePattern", { required: true });
const ruleCat = h("select", {
  id: "ruleCat",
  class: "quib-field",
  onchange: _updateRuleSubOptions,
});
const ruleSub = h("select", { id: "ruleSub", class: "quib-field" });
const ruleDesc = textField("ruleDesc", { placeholder: "Unchanged" });
const ruleTags = textField("ruleTags", { placeholder: "groceries, weekly" });

const form = h(
  "form",
  {
    class: "rule-form",
    "aria-labelledby": "ruleTitle",
    novalidate: true,
    // Enter in a field and the Save button both arrive here. Without preventDefault the browser
    // would submit the form itself and load a page. The form is novalidate, so the required
    // pattern does not hold back a submit; _saveRule checks it.
    onsubmit(event) {
      event.preventDefault();
      void _saveRule();
    },
  },
  h("h2", { id: "ruleTitle" }, "Create rule"),
  labelled("If the bank's text contains", rulePattern),
  h(
    "div",
    { class: "rule-form__pair" },
    labelled("Category", ruleCat),
    labelled("Subcategory", ruleSub),
  ),
  labelled("Show this description", ruleDesc),
  labelled("Add these tags", ruleTags),
  h(
    "footer",
    {},
    textButton("Cancel", "ghost", press("_closeRuleModal")),
    textButton("Save rule", "primary", { type: "submit" }),
  ),
);

export const ruleOverlay = h("div", { id: "ruleOverlay" }, form);
export const ruleContextMenu = h("div", { id: "ruleContextMenu" });

const overlay = createOverlay(ruleOverlay, form);

let _ruleSelectionText = "";
/**
 * Undefined if the selected text was not inside an element with a data-id.
 */
let _ruleSourceTxId: number | undefined;
let isSaving = false;

/** Offers a rule for the text that is selected in a description. On a table row, the row's menu wins. */
export function wireRuleMenu(): void {
  document.addEventListener("contextmenu", (event) => {
    const { target, clientX, clientY } = event;
    const description = target instanceof Element && target.closest(".desc-main, .desc-raw");
    const selected = description ? String(getSelection()).trim() : "";
    // Returning before preventDefault leaves the browser's own menu in place for clicks elsewhere
    // or without selected text.
    if (!description || selected === "") return;
    event.preventDefault();
    const row = description.closest<HTMLElement>("[data-id]");
    // Text and row are kept now, because the entry is pressed later, when the selection may have
    // changed.
    _ruleSelectionText = selected;
    _ruleSourceTxId = row ? Number(row.dataset.id) : undefined;
    const entry = { label: "Create Rule…", lead: "plus-circle", onPress: _openRuleModal };
    openMenuAt(clientX, clientY, [entry], { el: ruleContextMenu });
  });
}

/** Opens the dialog for the text that was selected last. */
export function _openRuleModal(): void {
  // With no source id, or one that is no longer loaded, nothing is found and the dialog starts
  // with the first category.
  const source = state.ALL_DATA.find(({ id }) => id === _ruleSourceTxId);
  openRuleModal(_ruleSelectionText, source && catOf(source));
}

/** Without a category, the first one is chosen. */
export function openRuleModal(pattern: string, cat?: string): void {
  // The same elements serve each opening, so what was typed last time has to be cleared.
  rulePattern.value = pattern;
  ruleDesc.value = "";
  ruleTags.value = "";
  // The order matters: a select accepts only a value it has an option for, and the subcategories
  // depend on the category chosen. Setting the value from code fires no change event, hence the
  // direct call to _updateRuleSubOptions.
  setChildren(ruleCat, ...state.CAT_TREE.map(option));
  if (cat !== undefined) ruleCat.value = cat;
  _updateRuleSubOptions();
  overlay.open();
}

export function _closeRuleModal(): void {
  overlay.close();
}

export function _updateRuleSubOptions(): void {
  const node = state.CAT_TREE.find(({ label }) => label === ruleCat.value);
  // If no category has the chosen label, the subcategory list becomes empty.
  setChildren(ruleSub, ...(node?.subs ?? []).map(option));
}

export async function _saveRule(): Promise<void> {
  const pattern = rulePattern.value.trim();
  // A second press can come before the rule is stored and the dialog closes.
  if (pattern === "" || isSaving) return;
  const desc = ruleDesc.value.trim();
  // "a,  , b c " gives "a", "" and "b c"; the empty one is filtered out below, so ["a", "b c"] is
  // stored.
  const tags = ruleTags.value.split(",").map((tag) => tag.trim());
  // Set before the first await, so no second call can slip in between the check and this line.
  isSaving = true;
  // An empty description adds no desc key at all, so the rule leaves descriptions unchanged, as
  // the placeholder says.
  const isSaved = await saveRule({
    pattern,
    cat: ruleCat.value,
    sub: ruleSub.value,
    tags: tags.filter(Boolean),
    ...(desc && { desc }),
  });
  isSaving = false;
  // If storing failed, the dialog stays open with what was typed, ready for another try.
  if (isSaved) overlay.close();
}

function option({ label }: { label: string }): HTMLElement {
  return h("option", { value: label }, label);
}

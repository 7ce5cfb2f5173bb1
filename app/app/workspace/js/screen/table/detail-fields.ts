/** The fields in a row's details, each with its own "Find like this", Copy and Edit. */

import { button, classes, h, stop } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { showToast } from "#js/ui/toast.ts";
import { _dfFieldLabels, _dfFind } from "../../actions/chips.ts";
import { writeClipboard } from "../../kit/clipboard.ts";
import { _txFieldValue } from "../../model/chips.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { state } from "../../state/state.ts";
import { DetailEdit } from "../../tools/detail-edit.ts";
import { tbody } from "./elements.ts";

/**
 * Only a label on the button. Copy and Find read the stored value, so this text does not reach
 * them.
 */
const NO_MERCHANT = "— none —";

/** What an empty field invites to. */
const PLACEHOLDERS: Readonly<Record<string, string>> = {
  account: "Account…",
  purpose: "Memo…",
  method: "Channel…",
  type: "UNKNOWN",
};

export function fieldGrid(row: WorkspaceRow): HTMLElement {
  // The label map decides both which fields appear and their order. The merchant is chosen from a
  // picker, while the others are typed into an input.
  const fields = [..._dfFieldLabels].map(([name, label]) => {
    return name === "merchant" ? merchantField(row, label) : textField(row, name, label);
  });
  return h("dl", { class: "detail-grid" }, ...fields);
}

/** The number 0 is copied, and an empty value is not. */
export async function _dfCopy(value: string | number): Promise<void> {
  if (value === "") return;
  if (await writeClipboard(String(value))) {
    showToast("Copied", { type: "success", duration: 1500 });
  } else {
    showToast("Copy failed", { type: "error", duration: 2000 });
  }
}

/** Brings the user to a field of the open details. The merchant's opens its picker. */
export function _dfEdit(id: number, field: string): void {
  // The query below finds fields of whichever details are open and does not look at the row, so
  // without this check a call for row 5 could land in the details of row 8.
  if (state.expandedRow !== id) return;
  const controls = tbody.querySelectorAll<HTMLElement>(".detail-row [data-field]");
  // Compares the names in code instead of putting the field into the selector, so a name needs no
  // escaping. An unknown name finds nothing, and the call does nothing.
  const control = [...controls].find(({ dataset }) => dataset.field === field);
  // Text fields are focused with their text selected, so typing replaces it. The merchant's
  // control is a button, which takes a click instead.
  if (control instanceof HTMLInputElement) {
    control.focus();
    control.select();
  } else control?.click();
}

function textField(row: WorkspaceRow, name: string, label: string): HTMLElement {
  const input = h("input", {
    class: "detail-input",
    type: "text",
    value: _txFieldValue(row, name),
    placeholder: PLACEHOLDERS[name] ?? "—",
    "data-field": name,
    "aria-label": label,
    // Both handlers pass the row's id and not the row, so the editing code does not depend on this
    // object staying current.
    onblur: (event) => DetailEdit.onInputBlur(event, row.id, name),
    onkeydown: (event) => DetailEdit.onInputKeydown(event, row.id, name),
  });
  // Read back from the input, not from the row, because the browser may have altered the text. A
  // memo of "Rent", a line break and "May" shows as "RentMay". While that is unchanged, Copy gives
  // the stored text with its break; after an edit to "RentJune" it gives "RentJune".
  const shown = input.value;
  // An input drops line breaks, so its text stands for the stored value only once it was edited.
  const valueNow = () => (input.value === shown ? storedValue(row, name) : input.value);
  return field(row.id, name, label, valueNow, input);
}

/**
 * Holds the picker button, a button for adding, and a form that starts hidden. Their ids end in
 * the row's id, as in de-add-merchant-12 for row 12.
 */
function merchantField(row: WorkspaceRow, label: string): HTMLElement {
  const { id } = row;
  const picker = button(
    {
      class: "quib-btn detail-picker-btn",
      id: `de-merchant-trigger-${id}`,
      "data-field": "merchant",
      // The handler may refer to picker, although it is still being built here, because it runs on
      // a later click.
      onclick: () => DetailEdit.openMerchantPicker(id, picker),
    },
    _txFieldValue(row, "merchant") || NO_MERCHANT,
  );
  const add = button(
    {
      class: "quib-btn detail-picker-add",
      title: "Add new merchant",
      "aria-label": "Add new merchant",
      onclick: () => DetailEdit.showAddMerchant(id),
    },
    "+",
  );
  const name = h("input", {
    class: "detail-input",
    id: `de-add-merchant-input-${id}`,
    type: "text",
    placeholder: "New merchant name…",
    "aria-label": "New merchant name",
    autocomplete: "off",
    spellcheck: "false",
    onkeydown(event) {
      stop(event);
      if (event.key === "Escape") DetailEdit.cancelAddMerchant(id);
      // An Enter that ends an input method's composition must not submit a name that is still
      // being written.
      if (event.key !== "Enter" || event.isComposing) return;
      event.preventDefault();
      void DetailEdit.confirmAddMerchant(id);
    },
  });
  const confirm = { class: "quib-btn detail-add-merchant-ok" };
  const form = h(
    "div",
    { class: "detail-add-merchant-form", id: `de-add-merchant-${id}`, hidden: true },
    name,
    button({ ...confirm, onclick: () => DetailEdit.confirmAddMerchant(id) }, "Add"),
  );
  // Reads the data instead of the button, so a row without a merchant gives an empty value, which
  // _dfCopy ignores.
  const valueNow = () => storedValue(row, "merchant");
  return field(id, "merchant", label, valueNow, picker, add, form);
}

/**
 * Takes a function for the value, not the value itself, so that Find and Copy use what holds at
 * the moment of the press.
 */
function field(
  id: number,
  name: string,
  label: string,
  valueNow: () => string,
  ...controls: HTMLElement[]
): HTMLElement {
  // The accessible name includes the field's label, such as "Copy: Memo", because the same three
  // icons repeat in all the fields.
  const action = (title: string, glyph: string, onclick: () => void) =>
    button({ class: "df-act", title, "aria-label": `${title}: ${label}`, onclick }, icon(glyph));
  const actions = h(
    "span",
    { class: "df-actions" },
    action("Find like this", "search", () => _dfFind(name, valueNow())),
    action("Copy", "copy", () => void _dfCopy(valueNow())),
    action("Edit", "pencil", () => _dfEdit(id, name)),
  );
  const isMerchant = name === "merchant";
  return h(
    "div",
    { class: classes("detail-field detail-field-edit", isMerchant && "detail-field-merchant") },
    h("dt", {}, label, actions),
    h("dd", {}, ...controls),
  );
}

/** Returns the value as it is now, because the row may have been edited since it was opened. */
function storedValue(row: WorkspaceRow, name: string): string {
  // Looks the row up by its id. If it is no longer in the data, the row that the details were
  // built from is used.
  return _txFieldValue(state.ALL_DATA.find(({ id }) => id === row.id) ?? row, name);
}

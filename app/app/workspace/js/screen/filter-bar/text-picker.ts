/** Takes any number of texts, one of which a description must contain. */

import { button, h, setChildren } from "#js/lib/dom.ts";
import { press } from "../../kit/press.ts";
import { type Picker, showHint } from "./picker.ts";

/**
 * The list is replaced on each change and never altered in place. It keeps the order of typing,
 * and the chips are drawn from it.
 */
let _tblPanelTextVals: readonly string[] = [];

const chips = h("div", { class: "tbl-flt-texts" });
const tblPanelTextInput = h("input", {
  id: "tblPanelTextInput",
  class: "quib-field",
  type: "text",
  placeholder: "Type and press Enter…",
  "aria-label": "Text",
  autocomplete: "off",
  onkeydown: addOnEnter,
});

export const textPicker: Picker = {
  el: h("div", {}, chips, tblPanelTextInput),
  show() {
    draw();
    showHint("Enter or comma to add");
  },
  // A text still in the field is taken over first, so it counts without Enter. With no texts at
  // all there is no condition.
  condition(op) {
    _tblPanelTextAdd();
    const values = [..._tblPanelTextVals];
    return values.length > 0 ? { field: "text", op, values } : undefined;
  },
  clear() {
    _tblPanelTextVals = [];
    tblPanelTextInput.value = "";
  },
};

/** Takes over what is typed, unless it is empty or there already. */
export function _tblPanelTextAdd(): void {
  const text = tblPanelTextInput.value.trim();
  // The set drops a text that is there already and keeps its first place: "rent", "gas" and then
  // "rent" again leaves "rent", "gas". Capitals count as different.
  if (text) _tblPanelTextVals = [...new Set([..._tblPanelTextVals, text])];
  tblPanelTextInput.value = "";
  draw();
}

/**
 * The index is the chip's place at the last drawing, so the redraw below must follow to renumber
 * the buttons.
 */
export function _tblPanelTextRemove(index: number): void {
  _tblPanelTextVals = _tblPanelTextVals.filter((_, place) => place !== index);
  draw();
}

function draw(): void {
  const texts = _tblPanelTextVals.map((text, index) =>
    h(
      "span",
      { class: "quib-chip" },
      h("span", { class: "quib-cut" }, text),
      button({ "aria-label": `Remove ${text}`, ...press("_tblPanelTextRemove", index) }, "×"),
    ),
  );
  setChildren(chips, ...texts);
  tblPanelTextInput.focus();
}

function addOnEnter(event: KeyboardEvent): void {
  // While an input method is composing, Enter belongs to the composition and must not add a
  // half-written text.
  if (event.isComposing || (event.key !== "Enter" && event.key !== ",")) return;
  // Without this the comma would be typed into the field that was just emptied.
  event.preventDefault();
  _tblPanelTextAdd();
}

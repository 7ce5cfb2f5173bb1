/** Takes an amount to compare with, or the two ends of a range. */

import { button, h } from "#js/lib/dom.ts";
import { press } from "../../kit/press.ts";
import type { AmountOp } from "../../model/conditions.ts";
import { type Picker, showActive } from "./picker.ts";

let _tblAmountOp: AmountOp = "gt";

const ops = [
  opButton("gt", "> greater than"),
  opButton("lt", "< less than"),
  opButton("eq", "= equal to"),
  opButton("between", "↔ between"),
];
const tblAmtVal1 = amountInput("tblAmtVal1");
const tblAmtVal2 = amountInput("tblAmtVal2");
/**
 * The dash and the second field with its dollar sign, shown together for "between" and hidden
 * otherwise.
 */
const second = [h("span", {}, "–"), dollars(tblAmtVal2)];

export const amountPicker: Picker = {
  el: h(
    "div",
    {},
    ...ops.map(({ el }) => el),
    h("div", { class: "tbl-flt-amounts" }, dollars(tblAmtVal1), ...second),
  ),
  // Choosing the current operator again marks its button, sets which fields show and focuses the
  // first one.
  show: () => _tblSetAmountOp(_tblAmountOp),
  condition() {
    // Only the fields in view are read, so a maximum left over from "between" has no effect on
    // "greater than".
    const inputs = _tblAmountOp === "between" ? [tblAmtVal1, tblAmtVal2] : [tblAmtVal1];
    const values = inputs.map((input) => input.valueAsNumber);
    // An empty number input yields NaN, and NaN >= 0 is false, so both an empty field and -5 give
    // no condition, while 0 passes. The ends of a range stay in the order typed: 500 and 9 give
    // [500, 9].
    const isAmount = values.every((value) => value >= 0);
    return isAmount ? { field: "amount", op: _tblAmountOp, values } : undefined;
  },
  clear() {
    // Changes just the variable. The buttons are marked again at the next show().
    _tblAmountOp = "gt";
    for (const input of [tblAmtVal1, tblAmtVal2]) input.value = "";
  },
};

/** Chooses how to compare. The amounts that are typed already stay. */
export function _tblSetAmountOp(op: AmountOp): void {
  _tblAmountOp = op;
  for (const each of ops) showActive(each.el, each.op === op);
  const isRange = op === "between";
  for (const each of second) each.hidden = !isRange;
  nameInput(tblAmtVal1, isRange ? "Min" : "Amount");
  nameInput(tblAmtVal2, "Max");
  tblAmtVal1.focus();
}

function opButton(op: AmountOp, label: string) {
  return { op, el: button({ class: "quib-menu-row", ...press("_tblSetAmountOp", op) }, label) };
}

function amountInput(id: string): HTMLInputElement {
  return h("input", { id, type: "number", min: 0, step: 0.01 });
}

function nameInput(input: HTMLInputElement, name: string): void {
  Object.assign(input, { placeholder: name, ariaLabel: name });
}

function dollars(input: HTMLInputElement): HTMLElement {
  return h("label", { class: "quib-field" }, "$", input);
}

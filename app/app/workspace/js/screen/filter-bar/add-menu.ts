/** The menu that adds a condition: a list of fields, and for each field a picker of its values. */

import { button, h } from "#js/lib/dom.ts";
import { moveFocus, tabStops } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { addCondition, clearConditions, withNewId } from "../../actions/conditions.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import type { IsOp } from "../../model/conditions.ts";
import { picker } from "../../tools/picker.ts";
import { amountPicker } from "./amount-picker.ts";
import { type ConditionField, FIELDS } from "./fields.ts";
import { listPicker } from "./list-picker.ts";
import { type Picker, showActive, showHint, tblFltPanelHint } from "./picker.ts";
import { quickSections } from "./quick-sections.ts";
import { textPicker } from "./text-picker.ts";

/**
 * Category and tag share one picker object, so the picker alone does not tell which field is open.
 * The field is passed to show() and is kept in _tblPanelField as well.
 */
const PICKERS: Record<ConditionField, Picker> = {
  category: listPicker,
  tag: listPicker,
  text: textPicker,
  amount: amountPicker,
};
/**
 * Holds listPicker once, although PICKERS names it twice. The panel is built from this list, and
 * so are the loops that hide and clear, so a picker that stands only in PICKERS would have no
 * element in the menu.
 */
const pickers = [listPicker, textPicker, amountPicker];

/**
 * Undefined while the list of fields is shown, which makes _tblPanelApply do nothing there.
 */
let _tblPanelField: ConditionField | undefined;
let _tblPanelOp: IsOp = "is";

export const tblFltBtn = iconBtn("list-filter", "Add filter");
tblFltBtn.id = "tblFltBtn";
tblFltBtn.ariaHasPopup = "dialog";

/**
 * Kept by field so that _tblPanelBack can give the focus back to the right row. The order of the
 * keys is also the order of the rows in the menu.
 */
const fieldRows = {
  category: fieldRow("category"),
  tag: fieldRow("tag"),
  text: fieldRow("text"),
  amount: fieldRow("amount"),
};
const tblFltTypeView = h(
  "div",
  {
    id: "tblFltTypeView",
    // The tab stops are collected anew at each key press, so rows that a redraw has replaced or
    // hidden do not get in the way.
    onkeydown: (event) => void moveFocus(event, tabStops(tblFltTypeView), "column"),
  },
  ...Object.values(fieldRows),
  h("div", { class: "tbl-flt-line" }),
  ...quickSections,
);

const tblFltPickerHdrTitle = h("span", { id: "tblFltPickerHdrTitle", class: "quib-cut" });
const tblFltPanelOpIs = button({ id: "tblFltPanelOpIs", ...press("_tblPanelSetOp", "is") }, "is");
const tblFltPanelOpIsNot = button(
  { id: "tblFltPanelOpIsNot", ...press("_tblPanelSetOp", "is_not") },
  "is not",
);
const opRow = h(
  "div",
  { class: "tbl-flt-panel-op quib-segments" },
  tblFltPanelOpIs,
  tblFltPanelOpIsNot,
);
const tblFltPickerView = h(
  "div",
  { id: "tblFltPickerView" },
  h(
    "div",
    { class: "tbl-flt-head" },
    iconBtn("chevron-left", "Back to the fields", () => _tblPanelBack()),
    tblFltPickerHdrTitle,
    opRow,
  ),
  h("div", { id: "tblFltPanelContent", onkeydown: applyOnEnter }, ...pickers.map(({ el }) => el)),
  h(
    "div",
    { class: "tbl-flt-foot" },
    button({ class: "quib-btn quib-btn--primary", ...press("_tblPanelApply") }, "Apply"),
    tblFltPanelHint,
  ),
);

const tblFltTypeMenu = h(
  "div",
  { id: "tblFltTypeMenu", class: "tbl-flt-menu", role: "dialog", "aria-label": "Add filter" },
  tblFltTypeView,
  tblFltPickerView,
);

/** For the toolbar. */
export const tblFltBtnWrap = h("div", { id: "tblFltBtnWrap" }, tblFltBtn, tblFltTypeMenu);

const dropdown = DropdownButton({
  wrapEl: tblFltBtnWrap,
  btnEl: tblFltBtn,
  panelEl: tblFltTypeMenu,
  align: "right",
  onOpen() {
    // The shared picker and this menu are not meant to be open together.
    _closeTblPicker();
    drawIcons(tblFltTypeMenu);
    fieldRows.category.focus();
  },
  onClose: showFieldList,
});

/** Opens the menu, or closes it if it is open. */
export function _openTblTypeMenu(): void {
  dropdown.toggle();
}

export function _closeTblTypeMenu(): void {
  dropdown.close();
}

export function _closeTblPicker(): void {
  picker.close();
}

/**
 * If the menu was open, closing it also drops a half-entered condition, because onClose runs
 * showFieldList.
 */
export function clearTableFilters(): void {
  _closeTblPicker();
  _closeTblTypeMenu();
  clearConditions();
}

/** Goes on to the picker of a field. */
export function _tblPanelShowPicker(field: ConditionField): void {
  // Has to come first: it empties the pickers and sets the operator back to "is", but it also
  // unsets _tblPanelField, which the next line fills.
  showFieldList();
  _tblPanelField = field;
  const { title, menuWidth } = FIELDS[field];
  tblFltPickerHdrTitle.textContent = title;
  // Amounts bring their own comparisons, and amountPicker takes no notice of the operator that is
  // passed to it.
  opRow.hidden = field === "amount";
  for (const picker of pickers) picker.el.hidden = picker !== PICKERS[field];
  tblFltTypeView.hidden = true;
  tblFltPickerView.classList.add("is-active");
  tblFltTypeMenu.style.setProperty("--menu-width", `${menuWidth}px`);
  // Comes last because show() focuses an input, and an element inside a hidden parent cannot take
  // the focus.
  PICKERS[field].show(field);
}

export function _tblPanelBack(): void {
  // Read before showFieldList() forgets it; otherwise no row would get the focus.
  const field = _tblPanelField;
  showFieldList();
  if (field) fieldRows[field].focus();
}

export function _tblPanelSetOp(op: IsOp): void {
  _tblPanelOp = op;
  showActive(tblFltPanelOpIs, op === "is");
  showActive(tblFltPanelOpIsNot, op === "is_not");
}

/** Adds the condition. If nothing usable was entered, this only closes the menu. */
export function _tblPanelApply(): void {
  if (!_tblPanelField) return;
  // The entry has to be read before the menu closes, since closing clears the pickers and the
  // operator. Read afterwards, a typed "x" would already be gone.
  const condition = PICKERS[_tblPanelField].condition(_tblPanelOp);
  _closeTblTypeMenu();
  if (condition) addCondition(withNewId(condition));
}

/** Returns to the list of fields, and forgets what was entered. */
function showFieldList(): void {
  _tblPanelField = undefined;
  for (const picker of pickers) picker.clear();
  // Goes through the setter so that the two buttons are marked along with the variable.
  _tblPanelSetOp("is");
  showHint("");
  tblFltTypeView.hidden = false;
  tblFltPickerView.classList.remove("is-active");
  tblFltTypeMenu.style.removeProperty("--menu-width");
}

/** Works as in a form. In a field for text, Enter has a meaning of its own. */
function applyOnEnter(event: KeyboardEvent): void {
  const { key, target } = event;
  // Lets Enter apply from a checkbox or a number input. Buttons are not input elements, so Enter
  // on "Back" still presses "Back".
  if (key !== "Enter" || !(target instanceof HTMLInputElement) || target.type === "text") return;
  // The same key press would otherwise go on to the button that gets the focus back.
  event.preventDefault();
  _tblPanelApply();
}

/**
 * A function declaration, because fieldRows calls it further up while the module loads.
 */
function fieldRow(field: ConditionField): HTMLButtonElement {
  const { title, glyph } = FIELDS[field];
  return button(
    { class: "quib-menu-row", ...press("_tblPanelShowPicker", field) },
    icon(glyph),
    h("span", { class: "tbl-flt-name" }, title),
    icon("chevron-right"),
  );
}

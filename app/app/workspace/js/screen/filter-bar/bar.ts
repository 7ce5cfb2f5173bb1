/** The chips of the active filters, and the conditions, in one line above the table. */

import { button, type Child, h, type Props, setChildren } from "#js/lib/dom.ts";
import { hasFocusWithin, keepingFocus, tabStops } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { resetCatFilter } from "../../actions/categories.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import { amountText, categoryText } from "../../model/condition-texts.ts";
import type { TableFilterCondition } from "../../model/conditions.ts";
import { categoryChips, isDefaultSelection, quickFilterChips } from "../../model/filter-summary.ts";
import { state } from "../../state/state.ts";
import { tblFltBtn } from "./add-menu.ts";
import { FIELDS } from "./fields.ts";
import { barHistory } from "./history-menu.ts";
import { _openTblPicker } from "./shared-picker.ts";

const line = h("div", { class: "filter-line" });
const catClearBtn = iconBtn("rotate-ccw", "Reset the categories", resetCatFilter);
catClearBtn.id = "catClearBtn";
const filterBarCollapseBtn = iconBtn("chevron-down", "Show all filters");
filterBarCollapseBtn.id = "filterBarCollapseBtn";
const filterBarDropdown = h("div", {
  id: "filterBarDropdown",
  class: "filter-all",
  role: "dialog",
  "aria-label": "Active filters",
});

const collapsed = h("div", {}, filterBarCollapseBtn, filterBarDropdown);

export const filterBar = h(
  "div",
  { id: "filterBar", role: "group", "aria-label": "Active filters", hidden: true },
  line,
  catClearBtn,
  collapsed,
  barHistory,
);

/** Shows what the line has no room for: the same chips, wrapped. */
const dropdown = DropdownButton({
  wrapEl: collapsed,
  btnEl: filterBarCollapseBtn,
  panelEl: filterBarDropdown,
  align: "right",
  // The panel is filled when it opens. While it is open, renderFilterBar keeps it up to date;
  // while closed, it may hold old chips.
  onOpen: () => draw(filterBarDropdown),
});

// The line can change its width without a render, for example with the window, and then has to be
// measured again.
new ResizeObserver(markOverflow).observe(line);

export function _toggleFilterBarDropdown(): void {
  dropdown.toggle();
}

export function renderFilterBar(): void {
  // A function, because the answer is needed twice: before the redraw and after it.
  const hasFocus = () => hasFocusWithin(filterBar) || hasFocusWithin(filterBarDropdown);
  // Has to be read before draw(), which replaces the elements that may hold the focus.
  const hadFocus = hasFocus();
  draw(line);
  catClearBtn.hidden = isDefaultSelection(state.CAT_TREE);
  if (dropdown.isOpen()) draw(filterBarDropdown);
  // Counts what draw() has just put in the line, so it must follow that call. No chip and no
  // condition means no bar.
  filterBar.hidden = line.childElementCount === 0;
  if (filterBar.hidden) dropdown.close();
  // What had the focus may be gone, and the whole bar with it.
  if (hadFocus && !hasFocus()) (tabStops(filterBar)[0] ?? tblFltBtn).focus();
  // Measured after the bar is shown or hidden, because a hidden element has a width of zero and
  // would not count as overflowing.
  markOverflow();
}

function markOverflow(): void {
  filterBar.classList.toggle("overflowing", line.scrollWidth > line.clientWidth);
}

/**
 * Fills the line and the panel alike, which keeps their contents the same. The children are
 * replaced inside keepingFocus because the focused button is removed along with the old ones.
 */
function draw(container: HTMLElement): void {
  keepingFocus(container, () =>
    setChildren(container, ...summaryChips(), ...state.tableFilters.conditions.flatMap(condition)),
  );
  // Each redraw brings in new icon elements, so the icons are drawn after the children are in
  // place.
  drawIcons(container);
}

function summaryChips(): Child[] {
  const { CAT_TREE, _activeFilters, search } = state;
  const categories = categoryChips(CAT_TREE);
  // An empty list of chips can mean two things: the default selection, about which there is
  // nothing to say, or no category chosen at all. Only the second gets a text and a "Reset"
  // button.
  const hasNone = categories.length === 0 && !isDefaultSelection(CAT_TREE);
  // An entry that is false draws nothing. The chips of _activeFilters pass their position to the
  // handler, so the line has to be redrawn whenever that list changes, or a chip would remove its
  // neighbour.
  return [
    ...categories.map(chip),
    hasNone && chip("No categories selected"),
    hasNone &&
      button({ class: "quib-btn", "data-key": "reset", ...press("resetCatFilter") }, "Reset"),
    ...quickFilterChips(state).map(chip),
    ..._activeFilters.map(({ type, label }, index) =>
      removable(label, `Remove filter: ${label}`, type, press("_removeFilterChip", index)),
    ),
    search !== "" &&
      removable(`🔍 ${search}`, `Clear search: ${search}`, "search", press("clearSearch")),
  ];
}

function chip(text: string): HTMLElement {
  return h("span", { class: "quib-chip filter-chip" }, h("span", { class: "quib-cut" }, text));
}

/**
 * The visible text ends in a bare "×", so the button gets a spoken name that says what pressing it
 * does. The key tells this button from the others across redraws.
 */
function removable(text: string, name: string, key: string, props: Props): HTMLElement {
  return button(
    { class: "quib-chip filter-chip", "aria-label": name, "data-key": key, ...props },
    h("span", { class: "quib-cut" }, text),
    " ×",
  );
}

/** Returns the condition and, if it is not the first, the word that joins it to the one before. */
function condition(condition: TableFilterCondition, index: number): Child[] {
  const { id, field } = condition;
  const { logic } = state.tableFilters;
  // The caller flattens these lists, so two conditions become condition, AND, condition. There is
  // one logic for the whole set, and pressing any of the joining words changes all of them.
  return [
    index > 0 &&
      button(
        {
          class: "filter-logic",
          title: "Click to toggle AND/OR",
          "data-key": `logic-${index}`,
          ...press("toggleTblLogic"),
        },
        logic.toUpperCase(),
      ),
    h(
      "span",
      { class: "filter-condition", role: "group", "aria-label": field, "data-key": `${id}` },
      icon(FIELDS[field].glyph),
      ...(condition.field === "amount"
        ? [h("span", { class: "filter-amount" }, amountText(condition, " – "))]
        : [opButton(condition), ...valueChips(condition), addButton(condition)]),
      cross("Remove condition", {
        "data-key": `${id}-remove`,
        ...press("removeTblCondition", id),
      }),
    ),
  ];
}

/**
 * The conditions that have an is / is not operator and a list of values. Without the amount, the
 * switch in valueTexts covers every field and needs no default.
 */
type ValueCondition = Exclude<TableFilterCondition, { field: "amount" }>;

function opButton({ id, op }: ValueCondition): HTMLElement {
  // Pairs the text on show with the operator that a click sets: "is" sends "is_not", and "is not"
  // sends "is".
  const [text, other] = op === "is" ? (["is", "is_not"] as const) : (["is not", "is"] as const);
  return button(
    { class: "filter-op", title: "Click to toggle operator", ...press("setTblCondOp", id, other) },
    text,
  );
}

function valueChips(condition: ValueCondition): HTMLElement[] {
  // The index is sent as the position in condition.values. For the tags a and trip, the cross on
  // #trip sends 1.
  return valueTexts(condition).map((text, index) =>
    h(
      "span",
      { class: "quib-chip" },
      h("span", { class: "quib-cut" }, text),
      cross(`Remove ${text}`, press("removeTblCondValue", condition.id, index)),
    ),
  );
}

/**
 * Gives one text for each value, in the same order. valueChips depends on this, because it removes
 * values by position.
 */
function valueTexts(condition: ValueCondition): string[] {
  switch (condition.field) {
    case "category":
      return condition.values.map((value) => categoryText(value, " / "));
    case "tag":
      return condition.values.map((tag) => `#${tag}`);
    case "text":
      return condition.values;
  }
}

function addButton({ id }: ValueCondition): HTMLElement {
  const props = { class: "filter-add", title: "Add value", "aria-label": "Add value" };
  // Refers to the button declared on the next line, which works because the handler does not run
  // before a click. The picker is given the button together with the id of the condition.
  const onclick = () => _openTblPicker(id, add);
  const add = button({ ...props, "data-key": `${id}-add`, "data-tbl-add": id, onclick }, "+");
  return add;
}

function cross(name: string, props: Props): HTMLElement {
  return button({ "aria-label": name, title: name, ...props }, "×");
}

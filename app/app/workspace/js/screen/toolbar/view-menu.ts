/** The view menu: density, columns, and whether the table has pages or is one long list. */

import { button, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { HIDEABLE_COLUMNS } from "../../actions/columns.ts";
import {
  PAGE_SIZE_PRESETS,
  setPageSizeCustom,
  toggleColumnVisibility,
} from "../../actions/table-view.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import { state } from "../../state/state.ts";

const viewMenuBtn = button(
  { id: "viewMenuBtn", class: "view-menu-btn toolbar-icon-btn", "aria-label": "View" },
  icon("columns-3"),
);

/**
 * The order matters: `renderViewMenu` takes a button's place plus one as its view mode, so these
 * must stay in the order 1, 2, 3 of the values they send.
 */
const densities = [
  button({ id: "vopt1", ...press("setViewMode", 1) }, "Compact"),
  button({ id: "vopt2", ...press("setViewMode", 2) }, "Default"),
  button({ id: "vopt3", ...press("setViewMode", 3) }, "Relaxed"),
];

/**
 * One checkbox for each entry of `HIDEABLE_COLUMNS`, in the same order. `columnToggle` and
 * `renderViewMenu` both find a checkbox by its index, so the list must be neither sorted nor
 * filtered on its own.
 */
const columnChecks = HIDEABLE_COLUMNS.map(({ key }) =>
  h("input", { type: "checkbox", onchange: () => toggleColumnVisibility(key) }),
);

const voptFit = button({ id: "voptFit", class: "quib-btn", ...press("fitColumns") }, "Fit Columns");

/**
 * The check mark has to stay the first child, because `renderViewMenu` reaches it through
 * `firstElementChild`.
 */
const voptVirtualScroll = button(
  {
    id: "voptVirtualScroll",
    class: "quib-menu-row",
    role: "switch",
    ...press("toggleVirtualScroll"),
  },
  h("span", { class: "quib-menu-check", "aria-hidden": "true" }, icon("check")),
  "Scroll without pages",
);

const perPageLabel = h("div", { id: "perPageLabel", class: "quib-caption" }, "Rows per page");
/**
 * `data-ps` holds the size as text. `_syncPageSizeBtns` turns it back into a number to find the
 * preset in use.
 */
const presets = PAGE_SIZE_PRESETS.map((size) =>
  button({ class: "vopt-ps-btn", "data-ps": size, ...press("setPageSize", size) }, size),
);
const voptPsCustom = h("input", {
  id: "voptPsCustom",
  class: "quib-field",
  inputmode: "numeric",
  placeholder: "Other",
  "aria-label": "Other number of rows",
  // The handler names the very constant being defined here. That works because it runs only on a
  // later change, when the field exists.
  onchange: () => setPageSizeCustom(voptPsCustom),
});
const voptPagesizeRow = h(
  "div",
  { id: "voptPagesizeRow" },
  h(
    "div",
    { class: "quib-segments", role: "group", "aria-labelledby": "perPageLabel" },
    ...presets,
  ),
  voptPsCustom,
);

/**
 * This runs while the module loads, so `columnChecks` has to be defined above it. `columnToggle`
 * may stand below, since function declarations are hoisted.
 */
const viewMenuPanel = h(
  "div",
  { id: "viewMenuPanel", role: "group", "aria-label": "View" },
  h("div", { class: "quib-caption" }, "Density"),
  h("div", { class: "quib-segments", role: "group", "aria-label": "Density" }, ...densities),
  h("div", { class: "quib-caption" }, "Columns"),
  h("div", { id: "viewColToggles" }, ...HIDEABLE_COLUMNS.map(columnToggle)),
  voptFit,
  voptVirtualScroll,
  perPageLabel,
  voptPagesizeRow,
);

/** The button with its panel, for the toolbar. */
export const viewMenu = h("div", {}, viewMenuBtn, viewMenuPanel);

export function wireViewMenu(): void {
  DropdownButton({ wrapEl: viewMenu, btnEl: viewMenuBtn, panelEl: viewMenuPanel, align: "right" });
}

/** Draws the menu's controls as `state` has them. */
export function renderViewMenu(): void {
  const { viewMode, virtualScroll, hiddenColumns } = state;
  viewMenuBtn.dataset.density = String(viewMode);
  // With `viewMode` 2, the button at index 1, "Default", is shown as pressed and the other two are
  // not.
  for (const [index, choice] of densities.entries()) showChosen(choice, index + 1 === viewMode);
  for (const [index, { key }] of HIDEABLE_COLUMNS.entries()) {
    const check = columnChecks[index];
    // The state lists the hidden columns, so a tick means that the key is absent from the set.
    if (check) check.checked = !hiddenColumns.has(key);
  }
  voptVirtualScroll.classList.toggle("active", virtualScroll);
  voptVirtualScroll.ariaChecked = String(virtualScroll);
  voptVirtualScroll.firstElementChild?.classList.toggle("is-checked", virtualScroll);
  // A list without pages has no page size, so the label and the row of sizes disappear together.
  for (const part of [perPageLabel, voptPagesizeRow]) part.hidden = virtualScroll;
  _syncPageSizeBtns();
}

/** Shows for a moment that the columns have been fitted. */
export function flashFit(): void {
  voptFit.classList.add("active");
  setTimeout(() => voptFit.classList.remove("active"), 600);
}

function _syncPageSizeBtns(): void {
  const { pageSize } = state;
  for (const preset of presets) showChosen(preset, Number(preset.dataset.ps) === pageSize);
  // A size that equals no preset belongs to the text field, which is then marked in place of a
  // preset button.
  const isCustom = !PAGE_SIZE_PRESETS.some((size) => size === pageSize);
  voptPsCustom.classList.toggle("active", isCustom);
  // The field is rewritten only if its number differs from the state, so "075" stays as typed
  // while the size is 75. After a change to a preset size, a different number left in the field is
  // cleared.
  if (Number(voptPsCustom.value) !== pageSize) voptPsCustom.value = isCustom ? `${pageSize}` : "";
}

function showChosen(choice: HTMLElement, isChosen: boolean): void {
  choice.classList.toggle("active", isChosen);
  choice.ariaPressed = String(isChosen);
}

/**
 * The label wraps its checkbox, so a press on the text ticks it too and no id is needed to join
 * them.
 */
function columnToggle({ label }: { label: string }, index: number): HTMLElement {
  return h("label", { class: "quib-menu-row" }, columnChecks[index], label);
}

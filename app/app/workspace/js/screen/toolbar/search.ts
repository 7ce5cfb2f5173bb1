/** The search of the top bar, with the earlier searches under it. */

import type { FilterHistoryEntry } from "#js/filter-history.ts";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { createSearchInput } from "#js/ui/search-input.ts";
import {
  _applyFilterHistoryItem,
  clearSearch,
  earlierSearches,
  recordSearch,
  typeSearch,
} from "../../actions/search.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { setSection } from "../../state/sections.ts";
import { state } from "../../state/state.ts";

/** A press on an earlier search must act before the field's loss of focus closes the list. */
const BLUR_DELAY_MS = 150;

const searchMount = h("div", { id: "searchMount" });
const searchHistory = h("div", {
  id: "searchHistory",
  role: "listbox",
  "aria-label": "Earlier searches",
  // The field keeps the focus.
  onmousedown: (event) => event.preventDefault(),
});
const searchPanel = h("div", { id: "searchPanel" }, searchHistory);
const searchBtn = button(
  {
    id: "searchBtn",
    class: "toolbar-icon-btn",
    title: "Earlier searches",
    "aria-label": "Earlier searches",
  },
  icon("clock"),
);

/** For the top bar. */
export const searchDropdown = h(
  "div",
  { id: "searchDropdown" },
  searchMount,
  searchBtn,
  searchPanel,
);

const search = createSearchInput(searchMount, {
  placeholder: "Search transactions…",
  initialMode: "auto",
  inputId: "searchInput",
  inputTestId: "search-input",
  testId: "search-widget",
  title: "Search transactions",
  onInput,
  onClear() {
    clearSearch();
    dropdown?.close();
  },
  onEnter: closeRecorded,
  onFocus: _renderFilterHistory,
  onBlur: () => setTimeout(leave, BLUR_DELAY_MS),
});
const { input } = search;
search.el.querySelector(".quib-search-clear")?.setAttribute("id", "searchClear");

let dropdown: DropdownButton | undefined;
let rows: HTMLElement[] = [];
/** The row that the arrow keys have come to. */
let highlighted: HTMLElement | undefined;

export function wireSearch(): void {
  input.role = "combobox";
  input.setAttribute("aria-controls", searchHistory.id);
  // These keys must not reach the widget, which would take Enter for the typed text.
  searchMount.addEventListener("keydown", takeKey, { capture: true });
  dropdown = DropdownButton({
    wrapEl: searchDropdown,
    btnEl: searchBtn,
    panelEl: searchPanel,
    anchorEl: search.el,
    // This also draws the list.
    onOpen: search.focus,
    onClose: () => showList(false),
  });
  showList(false);
}

/** Shows Transactions, where the search is. */
export function focusSearch(): void {
  setSection("transactions");
  search.focus();
}

/** Brings the field in step with a search that was not typed. */
export function _syncSearchClear(): void {
  if (search.value() !== state.search) search.setValue(state.search);
}

/** Lists the earlier searches that contain the typed text, or closes the list if there are none. */
function _renderFilterHistory(): void {
  const { recent, frequent } = earlierSearches();
  rows = [];
  setChildren(
    searchHistory,
    ...group("Recent", "clock", recent),
    ...group("Used often", "repeat", frequent, ({ count }) => `${count}×`),
  );
  highlight(undefined);
  drawIcons(searchHistory);
  showList(rows.length > 0);
  if (rows.length > 0) dropdown?.open();
  else dropdown?.close();
}

function showList(isVisible: boolean): void {
  searchHistory.classList.toggle("visible", isVisible);
  input.ariaExpanded = String(isVisible);
}

function group(
  title: string,
  glyph: string,
  entries: readonly FilterHistoryEntry[],
  hintOf: (entry: FilterHistoryEntry) => string = () => "",
): HTMLElement[] {
  if (entries.length === 0) return [];
  const own = entries.map((entry) => {
    const { expr } = entry;
    const props = {
      id: `searchHistory-${rows.length}`,
      class: "quib-menu-row",
      role: "option",
      "data-expr": expr,
      onmousedown: () => pick(expr),
    };
    const row = h(
      "div",
      props,
      icon(glyph),
      h("span", { class: "quib-cut" }, expr),
      h("span", { class: "ws-hint" }, hintOf(entry)),
    );
    rows.push(row);
    return row;
  });
  return [h("div", { class: "quib-caption" }, title), ...own];
}

function highlight(row: HTMLElement | undefined): void {
  highlighted = row;
  for (const each of rows) {
    each.ariaSelected = String(each.classList.toggle("is-highlighted", each === row));
  }
  input.setAttribute("aria-activedescendant", row?.id ?? "");
  row?.scrollIntoView({ block: "nearest" });
}

function takeKey(event: KeyboardEvent): void {
  if (!dropdown?.isOpen() || event.isComposing) return;
  const { key } = event;
  if (key === "ArrowDown" || key === "ArrowUp") {
    const order = key === "ArrowDown" ? rows : rows.toReversed();
    highlight(order[(highlighted ? order.indexOf(highlighted) + 1 : 0) % order.length]);
  } else if (key === "Enter" && highlighted) {
    pick(highlighted.dataset.expr ?? "");
  } else {
    return;
  }
  event.preventDefault();
}

function pick(expr: string): void {
  _applyFilterHistoryItem(expr);
  dropdown?.close();
}

function onInput(text: string): void {
  // The field also says so when it is brought in step with the state.
  if (text === state.search) return;
  typeSearch(text);
  _renderFilterHistory();
}

function closeRecorded(): void {
  recordSearch();
  dropdown?.close();
}

/** The focus may be back already, for example from the button beside the field. */
function leave(): void {
  if (document.activeElement !== input || !document.hasFocus()) closeRecorded();
}

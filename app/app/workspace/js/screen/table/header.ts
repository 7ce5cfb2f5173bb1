/** The header row: the columns' names, by which the table is sorted, and the handles to resize them. */

import { button, h } from "#js/lib/dom.ts";
import { COLUMN_KEYS, type ColumnKey } from "../../actions/columns.ts";
import { press } from "../../kit/press.ts";
import { state } from "../../state/state.ts";

/**
 * A column named here gets a button that sorts by it. One named in `LABELS` gets plain text,
 * without a button.
 */
const SORTABLE: Partial<Record<ColumnKey, string>> = {
  date: "Date",
  desc: "Description",
  merchant: "Merchant",
  account: "Account",
  cat: "Category",
  amount: "Amount",
};

const LABELS: Partial<Record<ColumnKey, string>> = { week: "Week", tags: "Tags" };

/** Selects every shown row. */
export const headerCheck = button({
  class: "header-check",
  role: "checkbox",
  "aria-checked": "false",
  "aria-label": "Select all shown transactions",
});

/**
 * There is one arrow for the whole header. Appending it to another cell moves it, so two columns
 * cannot show it at once.
 */
const arrow = h("span", { class: "sort-arrow", "aria-hidden": "true" });

/**
 * Has to stay below `SORTABLE`, `LABELS` and `headerCheck`, which `headerCell` reads while this
 * line runs. The cells keep the order of `COLUMN_KEYS`, and `renderSortState` relies on that to
 * match them by index.
 */
export const headerCells = COLUMN_KEYS.map(headerCell);
export const thead = h("thead", {}, h("tr", {}, ...headerCells));

/** Marks the column that the rows are sorted by. */
export function renderSortState(): void {
  // A direction of -1 means ascending here, and any other value descending.
  const isAscending = state.sortDir === -1;
  arrow.textContent = isAscending ? "↑" : "↓";
  for (const [index, cell] of headerCells.entries()) {
    const isSorted = COLUMN_KEYS[index] === state.sortCol;
    // Null removes the attribute, so only the sorted column carries one.
    cell.ariaSort = isSorted ? (isAscending ? "ascending" : "descending") : null;
    if (isSorted) cell.querySelector(".th-sort")?.append(arrow);
  }
}

function headerCell(key: ColumnKey): HTMLTableCellElement {
  const className = `col-${key}`;
  if (key === "check") return h("th", { class: className }, headerCheck);
  const label = SORTABLE[key];
  const content = label
    ? button({ class: "th-sort", ...press("sortBy", key) }, label)
    : h("span", {}, LABELS[key]);
  const handle = h("span", { class: "col-resize-handle", "aria-hidden": "true" });
  return h("th", { class: className, scope: "col" }, content, handle);
}

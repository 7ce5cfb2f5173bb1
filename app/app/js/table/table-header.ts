/** A table's header row. Tab stops at one of its cells, and the arrow keys lead to the others. */

import { classes, h } from "../lib/dom.ts";
import { clickOnPress, keepingFocus, moveFocus } from "../lib/focus.ts";
import type { ColumnWidths } from "./column-widths.ts";
import type { TableColumn, TableSort } from "./columns.ts";

export interface TableHeader<Row> {
  el: HTMLElement;
  render(columns: TableColumn<Row>[], sort: TableSort | null): void;
}

/** How many pixels Shift with an arrow key adds to a column's width. */
const RESIZE_STEPS: Record<string, number> = { ArrowLeft: -10, ArrowRight: 10 };

/**
 * The `thead` lasts as long as the header, and each render swaps the one row in it. A click only
 * reports the wanted sort through `onSort`; the arrow changes once the caller renders again.
 */
export function createHeader<Row>(
  widths: ColumnWidths,
  onSort: (sort: TableSort) => void,
): TableHeader<Row> {
  const el = h("thead", { class: "tv-thead" });
  // The cells of the latest render that can be sorted or resized, in column order. The tab stop
  // and the arrow keys both work on this list, so it must be replaced together with the cells.
  let workable: HTMLElement[] = [];

  function render(columns: TableColumn<Row>[], sort: TableSort | null): void {
    const cells = columns.map((column) => headerCell(column, sort));
    workable = cells.filter((cell) => cell.hasAttribute("tabindex"));
    setTabStop(workable[0]);
    keepingFocus(el, () => el.replaceChildren(h("tr", {}, ...cells)));
  }

  function headerCell(column: TableColumn<Row>, sort: TableSort | null): HTMLElement {
    const { key, resizable } = column;
    const sortable = column.sortable !== false;
    // A sort without a direction counts as ascending. A column that is not sortable shows no
    // arrow, even if the rows are sorted by it.
    const dir = sortable && sort?.key === key ? (sort.dir ?? "asc") : undefined;
    const cell = h(
      "th",
      {
        class: classes("tv-th", column.headerClassName),
        scope: "col",
        tabindex: (sortable || resizable) && -1,
        "data-key": key,
        "data-sortable": String(sortable),
        "aria-sort": dir && (dir === "desc" ? "descending" : "ascending"),
        // Only an ascending column turns to descending; any other state leads to ascending, so
        // clicks never bring back the unsorted order.
        onclick: () => sortable && onSort({ key, dir: dir === "asc" ? "desc" : "asc" }),
        onfocus: () => setTabStop(cell),
        onkeydown: (event) => takeKey(event, column, cell),
      },
      column.label,
      dir && sortArrow(dir),
    );
    cell.style.textAlign = column.align ?? "";
    if (resizable) cell.append(widths.resizeHandle(column, cell));
    return cell;
  }

  function setTabStop(tabStop: HTMLElement | undefined): void {
    for (const cell of workable) cell.tabIndex = cell === tabStop ? 0 : -1;
  }

  function takeKey(event: KeyboardEvent, column: TableColumn<Row>, cell: HTMLElement): void {
    if (event.target !== cell) return;
    // Falsy without Shift, for a column that cannot be resized or for another key, and the key
    // press then goes on to `moveFocus`.
    const step = event.shiftKey && column.resizable && RESIZE_STEPS[event.key];
    if (step) {
      event.preventDefault();
      widths.set(column, widths.current(column, cell) + step);
    } else if (!moveFocus(event, workable, "row")) {
      clickOnPress(event);
    }
  }

  return { el, render };
}

function sortArrow(dir: TableSort["dir"]): HTMLElement {
  return h("span", { class: "tv-sort-arrow", "aria-hidden": "true" }, dir === "desc" ? "▼" : "▲");
}

/** Shows, hides and sizes the table's columns, and lets the user drag the edges of their headers. */

import { clamp } from "#js/lib/clamp.ts";
import { h, stop } from "#js/lib/dom.ts";
import { startDrag } from "#js/lib/drag.ts";
import {
  _persistColumnWidths,
  _visibleColCount,
  COL_MIN_WIDTH,
  COLUMN_KEYS,
  HIDEABLE_COLUMNS,
  setColumnWidth,
  setHeaderWidths,
} from "../../actions/columns.ts";
import { recordAction } from "../../actions/history.ts";
import { toggleColumnVisibility } from "../../actions/table-view.ts";
import { closeAllDropdowns } from "../../kit/dropdown.ts";
import { openMenuAt } from "../../kit/menu.ts";
import { state } from "../../state/state.ts";
import { flashFit } from "../toolbar/view-menu.ts";
import { mainTable, tbody } from "./elements.ts";
import { headerCells, thead } from "./header.ts";

const MAX_FITTED_WIDTH = 600;
const MOST_MEASURED_ROWS = 300;

/** Room for the arrow of the sorted column. */
const HEADER_EXTRA = 20;
const CELL_EXTRA = 4;
/** What takes room beside the text: an icon with its gap, or the padding of a tag. */
const DECORATIONS = ".merchant-icon, .cat-icon, .row-tag";
const DECORATION_WIDTH = 28;

/** The menu that a right click on the header opens. */
export const columnContextMenu = h("div", { id: "columnContextMenu" });

/** Draws the columns as `state` has them. */
export function renderColumns(): void {
  _applyColumnVisibility();
  applyColumnWidths();
  updateHeaderMenu();
}

function _applyColumnVisibility(): void {
  for (const { key } of HIDEABLE_COLUMNS) {
    mainTable.classList.toggle(`hide-col-${key}`, state.hiddenColumns.has(key));
  }
  for (const cell of tbody.querySelectorAll<HTMLTableCellElement>(":scope > tr > [colspan]")) {
    cell.colSpan = _visibleColCount();
  }
}

/**
 * The description takes the room that the other columns leave. Once it has a width of its own, an
 * empty column at the right takes that room.
 */
function applyColumnWidths(): void {
  const widths = state.columnWidths;
  for (const [index, cell] of headerCells.entries()) {
    cell.style.width = widths.get(COLUMN_KEYS[index] ?? "") ?? "";
  }
  const shown = COLUMN_KEYS.filter((key) => !state.hiddenColumns.has(key));
  const least = shown.map((key) => widths.get(key) ?? `var(--col-${key})`);
  mainTable.style.minWidth = `calc(${least.join(" + ")})`;
  mainTable.classList.toggle("has-spare-column", widths.has("desc"));
}

/** Called once. */
export function _initColumnResize(): void {
  thead.addEventListener("pointerdown", (press) => {
    const handle = handleOf(press);
    if (handle) _onResizePointerDown(press, handle);
  });
  thead.addEventListener("dblclick", (event) => {
    const cell = handleOf(event)?.closest("th");
    if (!cell) return;
    event.preventDefault();
    _autoFitColumn(cell);
  });
  thead.addEventListener("contextmenu", openHeaderMenu);
}

function handleOf({ target }: Event): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>(".col-resize-handle") : null;
}

function _onResizePointerDown(press: PointerEvent, handle: HTMLElement): void {
  const cell = handle.closest("th");
  const key = cell && _colKeyFromTh(cell);
  if (!key || press.button !== 0) return;
  stop(press);
  const { width } = cell.getBoundingClientRect();
  const beforeWidth = state.columnWidths.get(key) ?? `${width}px`;
  let hasMoved = false;
  startDrag(press, handle, {
    bodyClasses: ["col-resizing"],
    onMove({ clientX }) {
      hasMoved = true;
      const wanted = Math.round(width + clientX - press.clientX);
      setColumnWidth(key, `${Math.max(COL_MIN_WIDTH, wanted)}px`);
    },
    onEnd() {
      const afterWidth = state.columnWidths.get(key) ?? "";
      _persistColumnWidths();
      if (!hasMoved || beforeWidth === afterWidth) return;
      recordAction("RESIZE_COLUMN", `Resize ${key}`, { key, beforeWidth, afterWidth });
    },
  });
}

/** Makes the column as wide as its longest text, within limits. */
function _autoFitColumn(cell: HTMLTableCellElement): void {
  const key = _colKeyFromTh(cell);
  if (!key) return;
  const beforeWidth = state.columnWidths.get(key) ?? "";
  const widest = Math.ceil(widestText(cell));
  const afterWidth = `${clamp(widest, COL_MIN_WIDTH, MAX_FITTED_WIDTH)}px`;
  setColumnWidth(key, afterWidth);
  _persistColumnWidths();
  if (beforeWidth === afterWidth) return;
  recordAction("AUTOFIT_COLUMN", `Auto-fit ${key}`, { key, beforeWidth, afterWidth });
}

function widestText(header: HTMLTableCellElement): number {
  const ruler = h("span", { class: "column-ruler", "aria-hidden": "true" });
  document.body.append(ruler);
  const measure = (cell: Element, text: string) => {
    const { font, letterSpacing, paddingLeft, paddingRight } = getComputedStyle(cell);
    Object.assign(ruler.style, { font, letterSpacing });
    ruler.textContent = text.trim();
    const padding = Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight);
    return ruler.getBoundingClientRect().width + padding;
  };
  const title = (header.textContent ?? "").replace(/[↑↓⇅]/g, "");
  const widths = [measure(header, title) + HEADER_EXTRA];
  for (const row of tbody.querySelectorAll<HTMLTableRowElement>(":scope > tr[data-id]")) {
    const cell = row.cells[header.cellIndex];
    if (!cell || !row.checkVisibility()) continue;
    const decoration = cell.querySelectorAll(DECORATIONS).length * DECORATION_WIDTH;
    widths.push(measure(cell, cell.textContent ?? "") + decoration + CELL_EXTRA);
    if (widths.length > MOST_MEASURED_ROWS) break;
  }
  ruler.remove();
  return Math.max(...widths);
}

/** Makes every column as wide as its content needs, and gives the description the rest. */
export function fitColumns(): void {
  closeAllDropdowns();
  // Hidden, as in another section, every column would measure nothing and be gone for good.
  if (!mainTable.checkVisibility()) return;
  const before = headerCells.map((_, index) => {
    const widthStyle = state.columnWidths.get(COLUMN_KEYS[index] ?? "") ?? "";
    return { index, widthStyle, widthPct: widthStyle || "auto" };
  });
  setHeaderWidths(before.map(({ index }) => ({ index, widthStyle: "" })));
  mainTable.classList.add("is-fitting");
  requestAnimationFrame(() => {
    const whole = mainTable.getBoundingClientRect().width || 1;
    const after = headerCells.map((cell, index) => {
      const { width } = cell.getBoundingClientRect();
      const widthPct = `${((width / whole) * 100).toFixed(2)}%`;
      // The description goes on taking the rest when the window or the columns change.
      const widthStyle = COLUMN_KEYS[index] === "desc" ? "" : `${width}px`;
      return { index, widthStyle, widthPct };
    });
    mainTable.classList.remove("is-fitting");
    setHeaderWidths(after);
    recordAction("FIT_COLUMNS", "Fit Columns", { before, after });
    flashFit();
  });
}

function openHeaderMenu(event: MouseEvent): void {
  event.preventDefault();
  const entries = HIDEABLE_COLUMNS.map(({ key, label }) => ({
    label,
    lead: h("span", { class: "col-menu-check" }),
    staysOpen: true,
    props: { class: "col-menu-item", role: "menuitemcheckbox", "data-col": key },
    onPress: () => toggleColumnVisibility(key),
  }));
  openMenuAt(event.clientX, event.clientY, entries, { el: columnContextMenu });
  updateHeaderMenu();
}

function updateHeaderMenu(): void {
  for (const item of columnContextMenu.querySelectorAll<HTMLElement>(".col-menu-item")) {
    const isShown = !state.hiddenColumns.has(item.dataset.col ?? "");
    item.ariaChecked = String(isShown);
    const mark = item.querySelector(".col-menu-check");
    if (mark) mark.textContent = isShown ? "✓" : "";
  }
}

function _colKeyFromTh(cell: HTMLTableCellElement): string | undefined {
  return COLUMN_KEYS[headerCells.indexOf(cell)];
}

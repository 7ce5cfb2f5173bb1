/**
 * A table with sorting, selection, resizable columns and expandable rows. It renders every row that
 * it is given, so pass a long list one page at a time.
 */

import { classes, h } from "../lib/dom.ts";
import { createEmitter, type Emitter } from "../lib/emitter.ts";
import { tabStops } from "../lib/focus.ts";
import { listOf } from "../lib/lists.ts";
import { isPresent } from "../lib/records.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { type ColumnResize, createColumnWidths } from "./column-widths.ts";
import {
  type ColumnDefinition,
  normalizeColumn,
  sortRows,
  type TableColumn,
  type TableSort,
} from "./columns.ts";
import {
  afterClick,
  haveSameKeys,
  type Modifier,
  type Selection,
  type SelectionMode,
  selectionOf,
} from "./selection.ts";
import { type BodyOptions, createBody, type ShownRow } from "./table-body.ts";
import { createHeader } from "./table-header.ts";
import style from "./table-view.css?inline";
import { showTopFirst } from "./top-first.ts";

export { clampColumnWidth, parseCssWidth } from "./column-widths.ts";
export type { ColumnDefinition, TableColumn, TableSort } from "./columns.ts";
export { defaultCmp, normalizeColumn, sortRows } from "./columns.ts";

export const EV_ROW_CLICK = "row-click";
export const EV_ROW_ACTIVATE = "row-activate";

export type Density = "comfy" | "compact";

/** Identifies a row. The table converts keys to strings and reports them as strings. */
export type RowKey = string | number;

export interface TableViewConfig<Row> {
  rows?: readonly Row[];
  columns?: readonly ColumnDefinition<Row>[];
  defaultSort?: TableSort | null;
  density?: Density;
  /** The content to show while there are no rows. A function is called on each such render. */
  emptyText?: BodyOptions<Row>["emptyText"];
  /** Returns a row's key. Defaults to its displayed position, which changes with the sort. */
  rowKey?(row: Row, index: number): RowKey;
  widthsStorageKey?: string | null;
  selectable?: SelectionMode | boolean;
  className?: string;
}

export interface RowContextMenu<Row> {
  row: Row;
  /** The selected keys if the row is selected, and otherwise only the row's own key. */
  selection: string[];
  x: number;
  y: number;
  /** A listener that shows a menu must call `preventDefault` on this event. */
  event: MouseEvent;
}

export interface TableEvents<Row> {
  sort: [TableSort | null];
  "row-click": [ShownRow<Row> & { modifier: Modifier }];
  "row-activate": [ShownRow<Row>];
  "row-contextmenu": [RowContextMenu<Row>];
  "selection-change": [{ keys: string[]; last: string | null }];
  "rows-changed": [{ count: number }];
  "columns-changed": [{ key: string; visible: boolean }];
  "column-resize": [ColumnResize];
  "row-expanded": [{ key: string }];
  "row-collapsed": [{ key: string }];
}

export type ColumnInfo = Pick<TableColumn<never>, "key" | "label" | "hidden" | "hideable" | "icon">;

export interface TableView<Row> {
  el: HTMLElement;
  /** Replaces the rows. The selection is kept, including the keys of rows that are gone. */
  setRows(rows: readonly Row[]): void;
  /** Returns the rows in the order they were given, not in display order. */
  getRows(): Row[];
  setSort(sort: TableSort | null): void;
  getSort(): TableSort | null;
  setDensity(density: Density): void;
  getColumns(): ColumnInfo[];
  /** Returns true if the visibility changed. */
  setColumnVisibility(key: string, visible: boolean): boolean;
  getColumnVisibility(): Record<string, boolean>;
  getColumnWidths(): Record<string, number>;
  /** Without a width, the column goes back to its configured one. */
  setColumnWidth(key: string, px?: number | null): void;
  /** Sets the width that applies unless the user has resized the column. It is not stored. */
  configureWidth(key: string, px: number): void;
  resetColumnWidths(): void;
  getSelectedKeys(): string[];
  setSelection(keys: readonly RowKey[] | null): void;
  clearSelection(): void;
  /**
   * Shows `node` under the row for as long as the row is shown, and collapses any other row.
   * Returns false if the row is not shown or is already expanded.
   */
  expandRow(key: RowKey | null, node: Node): boolean;
  /** Collapses the given row, or by default the expanded one. Returns false if nothing changed. */
  collapseRow(key?: RowKey | null): boolean;
  isRowExpanded(key: RowKey | null): boolean;
  getExpandedKey(): string | null;
  /**
   * Focuses the row that last had the focus or, if there are no rows, the placeholder's first
   * control.
   */
  focus(): void;
  /** Scrolls to the first row. Call it right after `setRows` to paint the visible rows sooner. */
  showTop(): void;
  /**
   * Runs `redraw`, then scrolls so that the expanded row, or else the first row in sight, is where it
   * was. A table at its top with no row expanded stays there, so that new first rows are seen.
   */
  keepingPlace(redraw: () => void): void;
  on: Emitter<TableEvents<Row>>["on"];
  destroy(): void;
}

export function createTableView<Row>(
  host: Element | null,
  config: TableViewConfig<Row> = {},
): TableView<Row> {
  required(host, "createTableView: host element required");
  addStyleOnce("tv-base-styles-v1", style);

  const events = createEmitter<TableEvents<Row>>("table-view");
  const columns = listOf(config.columns).map(normalizeColumn);
  const mode = selectionMode(config.selectable);
  const rowKey = config.rowKey ?? ((_, index) => index);
  let rows = listOf(config.rows);
  let sort = copyOf(config.defaultSort);
  let selection: Selection = { keys: new Set(), anchor: null };
  let showRest: (() => void) | undefined;

  const widths = createColumnWidths(config.widthsStorageKey, (resize) =>
    events.emit("column-resize", resize),
  );
  const header = createHeader<Row>(widths, setSort);
  const body = createBody<Row>({
    emptyText: config.emptyText || "No rows.",
    mode,
    onClick(shown, modifier) {
      if (mode === "multi") select(afterClick(selection, shown.key, modifier, body.keys()));
      else setSelection([shown.key]);
      events.emit(EV_ROW_CLICK, { ...shown, modifier });
    },
    onActivate: (shown) => events.emit(EV_ROW_ACTIVATE, { ...shown }),
    onContextMenu({ row, key }, event) {
      const keys = selection.keys.has(key) ? [...selection.keys] : [key];
      const { clientX: x, clientY: y } = event;
      events.emit("row-contextmenu", { row, selection: keys, x, y, event });
    },
  });
  const roles = { role: mode && "grid", "aria-multiselectable": mode === "multi" && "true" };
  const table = h("table", { class: "tv-table", ...roles }, widths.colgroup, header.el, body.el);
  const scroller = h("div", { class: "tv-scroll" }, table);
  const el = h("div", { class: classes("tv-root", config.className) }, scroller);
  setDensity(config.density ?? "comfy");
  host.append(el);
  render();

  function columnOf(key: string): TableColumn<Row> | undefined {
    return columns.find((column) => column.key === key);
  }

  function visibleColumns(): TableColumn<Row>[] {
    return columns.filter(({ hidden }) => !hidden);
  }

  function render(): void {
    widths.render(visibleColumns());
    header.render(visibleColumns(), sort);
    renderBody();
  }

  function renderBody(): void {
    showRest?.();
    const sorted = sortRows(rows, columns, sort);
    const shown = sorted.map((row, index) => ({ row, index, key: String(rowKey(row, index)) }));
    body.render(shown, visibleColumns(), selection.keys);
  }

  function setRows(given: readonly Row[]): void {
    rows = listOf(given);
    renderBody();
    events.emit("rows-changed", { count: rows.length });
  }

  function setSort(given: TableSort | null): void {
    sort = copyOf(given);
    render();
    events.emit("sort", copyOf(sort));
  }

  function setDensity(density: Density): void {
    el.classList.toggle("tv-density-compact", density === "compact");
    el.classList.toggle("tv-density-comfy", density !== "compact");
  }

  function setColumnVisibility(key: string, visible: boolean): boolean {
    const column = columnOf(key);
    if (!column || column.hidden === !visible) return false;
    column.hidden = !visible;
    render();
    events.emit("columns-changed", { key, visible });
    return true;
  }

  function setSelection(keys: readonly RowKey[] | null): void {
    if (mode) select(selectionOf(listOf(keys).map(String), mode));
  }

  function select(next: Selection): void {
    const isChanged = !haveSameKeys(selection, next);
    selection = next;
    body.markSelected(next.keys);
    if (isChanged) events.emit("selection-change", { keys: [...next.keys], last: next.anchor });
  }

  function isRowExpanded(key: RowKey | null): boolean {
    return isPresent(key) && String(key) === body.expandedKey();
  }

  function expandRow(key: RowKey | null, node: Node): boolean {
    if (!isPresent(key) || !node || isRowExpanded(key)) return false;
    collapseRow();
    if (!body.expand(String(key), node)) return false;
    events.emit("row-expanded", { key: String(key) });
    return true;
  }

  function collapseRow(key?: RowKey | null): boolean {
    const expanded = body.expandedKey();
    if (expanded === null || (isPresent(key) && !isRowExpanded(key))) return false;
    body.collapse();
    events.emit("row-collapsed", { key: expanded });
    return true;
  }

  function keepingPlace(redraw: () => void): void {
    const anchor = scrollAnchor();
    const before = anchor?.getBoundingClientRect().top ?? 0;
    redraw();
    if (anchor?.isConnected) scroller.scrollBy(0, anchor.getBoundingClientRect().top - before);
  }

  function scrollAnchor(): HTMLElement | undefined {
    const expanded = body.lines().find(({ dataset }) => dataset.key === body.expandedKey());
    if (expanded || scroller.scrollTop === 0) return expanded;
    const { top } = scroller.getBoundingClientRect();
    return body.lines().find((line) => line.getBoundingClientRect().bottom > top);
  }

  return {
    el,
    setRows,
    getRows: () => [...rows],
    setSort,
    getSort: () => copyOf(sort),
    setDensity,
    getColumns: () => columns.map(infoOf),
    setColumnVisibility,
    getColumnVisibility: () => Object.fromEntries(columns.map(({ key, hidden }) => [key, !hidden])),
    getColumnWidths: widths.get,
    setColumnWidth(key, px) {
      const column = columnOf(key);
      if (column) widths.set(column, px);
    },
    configureWidth(key, px) {
      const column = columnOf(key);
      if (column) column.width = px;
      widths.render(visibleColumns());
    },
    resetColumnWidths: widths.reset,
    getSelectedKeys: () => [...selection.keys],
    setSelection,
    clearSelection: () => setSelection([]),
    expandRow,
    collapseRow,
    isRowExpanded,
    getExpandedKey: body.expandedKey,
    focus: () => tabStops(body.el)[0]?.focus({ preventScroll: true }),
    showTop() {
      showRest?.();
      showRest = showTopFirst(table, body.lines());
      scroller.scrollTo({ top: 0 });
    },
    keepingPlace,
    on: events.on,
    destroy() {
      events.clear();
      widths.destroy();
      el.remove();
    },
  };
}

function selectionMode(selectable: SelectionMode | boolean | undefined): SelectionMode | undefined {
  if (selectable === "multi") return "multi";
  return selectable === "single" || selectable === true ? "single" : undefined;
}

function copyOf(sort: TableSort | null | undefined): TableSort | null {
  return sort ? { ...sort } : null;
}

function infoOf({ key, label, hidden, hideable, icon }: ColumnInfo): ColumnInfo {
  return { key, label, hidden, hideable, icon };
}

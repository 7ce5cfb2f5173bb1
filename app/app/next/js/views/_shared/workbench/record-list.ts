/** The toolbar and the table of a list of Documents or dovets, and the reads that fill them. */

import { messageOf } from "@quibra/common";
import { attempt } from "#js/lib/attempt.ts";
import { shortDate } from "#js/lib/days.ts";
import { h } from "#js/lib/dom.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import type { FilterState } from "#js/table/filter-state.ts";
import {
  type ColumnDefinition,
  createTableView,
  parseCssWidth,
  type TableView,
} from "#js/table/table-view.ts";
import { emptyState } from "#js/ui/controls.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import type { TableToolbar } from "#js/ui/table-toolbar.ts";
import { createFilterIsland } from "../filter-island.ts";
import type { WorkbenchRow } from "./records.ts";
import style from "./workbench.css?inline";

export interface RecordListOptions<Row> {
  /** Names the list in the log and in the key of its column widths. */
  name: string;
  columns: readonly ColumnDefinition<Row>[];
  filterState: FilterState<Row>;
  /** The dimension in which a free-text entry of the filter history is looked for. */
  textDim?: string;
  emptyText: string;
  /** Precedes the reason when the first read fails. */
  failureLead: string;
}

export interface RecordList<Row> {
  toolbar: TableToolbar;
  table: TableView<Row>;
  /** The element around the table. */
  tableArea: HTMLElement;
  /** Passes what was read to `show`, unless a later load has begun since. Never rejects. */
  load<Data>(read: Promise<Data>, show: (data: Data) => void): Promise<void>;
  /** Replaces the rows, and keeps the scroll position unless `fromTop` is set. */
  showRows(rows: readonly Row[], fromTop: boolean): void;
  /** Marks the row with this id as selected, or none. */
  select(id?: string): void;
  /** Focuses the selected row, or else the nearest thing that is left. */
  focus(): void;
  destroy(): void;
}

/** A column with a percentage for its width shrinks to this many pixels before the table scrolls. */
const LEAST_FLEXIBLE_WIDTH = 90;

/** Appends the toolbar and the table to `host`. */
export function createRecordList<Row extends WorkbenchRow>(
  host: HTMLElement,
  options: RecordListOptions<Row>,
): RecordList<Row> {
  const { name, columns, filterState, textDim } = options;
  addStyleOnce("workbench-styles-v1", style);
  let latestLoad = 0;
  let phase: "loading" | "shown" | "ended" = "loading";

  const toolbarArea = h("div", { class: "view-toolbar record-list__toolbar" });
  const tableArea = h("div", { class: "record-list__table", "aria-busy": "true" });
  host.append(toolbarArea, tableArea);
  const toolbar = createFilterIsland(toolbarArea, { filterState, textDim });
  const table = createTableView<Row>(tableArea, {
    columns,
    defaultSort: { key: "updatedAt", dir: "desc" },
    density: "compact",
    selectable: "single",
    rowKey: ({ id }) => id,
    widthsStorageKey: `quib-next-${name}-widths`,
    emptyText: () => (phase === "loading" ? "" : emptyState(options.emptyText)),
  });
  table.on("column-resize", setLeastWidth);
  table.on("columns-changed", setLeastWidth);
  table.on("sort", table.showTop);
  setLeastWidth();

  /** The table's own minimum honours the percentages in full, which few windows have room for. */
  function setLeastWidth(): void {
    const [resized, isShown] = [table.getColumnWidths(), table.getColumnVisibility()];
    const least = columns
      .filter(({ key }) => isShown[key])
      .map(({ key, width }) => resized[key] ?? parseCssWidth(width) ?? LEAST_FLEXIBLE_WIDTH)
      .reduce((sum, width) => sum + width, 0);
    tableArea.style.setProperty("--least-width", `${least}px`);
  }

  async function load<Data>(read: Promise<Data>, show: (data: Data) => void): Promise<void> {
    const own = ++latestLoad;
    try {
      const data = await read;
      if (own !== latestLoad || phase === "ended") return;
      phase = "shown";
      show(data);
    } catch (error) {
      console.error(`[${name}] refresh failed`, error);
      if (own !== latestLoad || phase !== "loading") return;
      phase = "ended";
      const message = options.failureLead + messageOf(error);
      tableArea.replaceChildren(h("p", { class: "view-error", role: "alert" }, message));
    }
    tableArea.ariaBusy = null;
  }

  function showRows(rows: readonly Row[], fromTop: boolean): void {
    const goesToTop = fromTop || table.el.firstElementChild?.scrollTop === 0;
    table.setRows(rows);
    if (goesToTop) table.showTop();
  }

  function focus(): void {
    table.focus();
    tableArea.querySelector<HTMLElement>(".is-selected")?.focus({ preventScroll: true });
    if (table.getRows().length === 0) toolbar.trailingEl.querySelector("button")?.focus();
  }

  return {
    toolbar,
    table,
    tableArea,
    load,
    showRows,
    select: (id) => table.setSelection(id === undefined ? [] : [id]),
    focus,
    destroy() {
      phase = "ended";
      destroyAll(toolbar, table);
    },
  };
}

export function updatedColumn(width: number): ColumnDefinition<WorkbenchRow> {
  const format = (value: unknown) => shortDate(value);
  return { key: "updatedAt", label: "Updated", width, format, className: "record-muted" };
}

/** Creates a toolbar button that starts unpressed and flips with each click. */
export function toggleButton(
  icon: string,
  label: string,
  onToggle: (isPressed: boolean) => void,
): HTMLElement {
  const toggle = iconBtn(icon, label, () => {
    const isPressed = toggle.ariaPressed !== "true";
    toggle.ariaPressed = String(isPressed);
    onToggle(isPressed);
  });
  toggle.ariaPressed = "false";
  return toggle;
}

/** Destroys every widget, even if an earlier one throws. */
export function destroyAll(...widgets: { destroy(): void }[]): void {
  for (const widget of widgets) attempt(() => widget.destroy(), "[workbench] clean-up failed");
}

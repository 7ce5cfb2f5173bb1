/**
 * Which columns the table shows, and how wide they are. Nothing is recorded for undo here: the user's
 * own changes are in `table-view.ts`, and undo and redo use `COLUMN_APPLIERS`.
 */

import { readJsonPref, readMapPref, readPref, writeJsonPref, writePref } from "#js/lib/prefs.ts";
import { textsOf } from "#js/lib/records.ts";
import type { HeaderWidth, Snapshots } from "../model/history.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";

/** All columns, from left to right. */
export const COLUMN_KEYS = [
  "check",
  "week",
  "date",
  "desc",
  "merchant",
  "account",
  "cat",
  "tags",
  "amount",
] as const;

export type ColumnKey = (typeof COLUMN_KEYS)[number];

export const HIDEABLE_COLUMNS: readonly { key: ColumnKey; label: string }[] = [
  { key: "week", label: "Week" },
  { key: "date", label: "Date" },
  { key: "merchant", label: "Merchant" },
  { key: "account", label: "Account" },
  { key: "cat", label: "Category" },
  { key: "tags", label: "Tags" },
  { key: "amount", label: "Amount" },
];

export const TOTAL_COL_COUNT = COLUMN_KEYS.length;

export const COL_MIN_WIDTH = 48;

const HIDDEN_KEY = "quib_hidden_columns";
const VERSION_KEY = "quib_col_ver";
const WIDTHS_KEY = "quib_col_widths";

/** Version 2 has the account column. */
const VERSION = "2";

/** What undo and redo do with the entries of each type. */
export const COLUMN_APPLIERS = {
  TOGGLE_COLUMN: {
    undo: ({ key, wasHidden }: Snapshots["TOGGLE_COLUMN"]) => setColumnHidden(key, wasHidden),
    redo: ({ key, wasHidden }: Snapshots["TOGGLE_COLUMN"]) => setColumnHidden(key, !wasHidden),
  },
  RESIZE_COLUMN: {
    undo: ({ key, beforeWidth }: Snapshots["RESIZE_COLUMN"]) => storeWidth(key, beforeWidth),
    redo: ({ key, afterWidth }: Snapshots["RESIZE_COLUMN"]) => storeWidth(key, afterWidth),
  },
  AUTOFIT_COLUMN: {
    undo: ({ key, beforeWidth }: Snapshots["AUTOFIT_COLUMN"]) => storeWidth(key, beforeWidth),
    redo: ({ key, afterWidth }: Snapshots["AUTOFIT_COLUMN"]) => storeWidth(key, afterWidth),
  },
  FIT_COLUMNS: {
    undo: ({ before }: Snapshots["FIT_COLUMNS"]) => setHeaderWidths(before),
    redo: ({ after }: Snapshots["FIT_COLUMNS"]) => setHeaderWidths(after),
  },
};

/** Reads which columns are hidden. Called once, before the table is first drawn. */
export function _initHiddenCols(): void {
  if (readPref(HIDDEN_KEY) === undefined) {
    state.hiddenColumns = new Set(["week", "tags", "account"]);
    writePref(VERSION_KEY, VERSION);
    return;
  }
  const stored = textsOf(readJsonPref(HIDDEN_KEY));
  state.hiddenColumns = new Set(stored.filter(isHideable));
  if (readPref(VERSION_KEY) !== undefined) return;
  state.hiddenColumns = new Set([...state.hiddenColumns, "account"]);
  _persistColumnVisibility();
  writePref(VERSION_KEY, VERSION);
}

export function isHideable(key: string): boolean {
  return HIDEABLE_COLUMNS.some((column) => column.key === key);
}

/** How many columns a cell spans that is as wide as the table. */
export function _visibleColCount(): number {
  return TOTAL_COL_COUNT - state.hiddenColumns.size;
}

export function setColumnHidden(key: string, isHidden: boolean): void {
  if (!isHideable(key)) return;
  const hidden = new Set(state.hiddenColumns);
  if (isHidden) hidden.add(key);
  else hidden.delete(key);
  state.hiddenColumns = hidden;
  _persistColumnVisibility();
  setColumnWidth(key, state.columnWidths.get(key) ?? "");
}

/** The width is one such as "120px", or "" for the column's natural one. */
export function setColumnWidth(key: string, width: string): void {
  const index = (COLUMN_KEYS as readonly string[]).indexOf(key);
  setHeaderWidths([{ index, widthStyle: width }]);
}

/** Sets the widths of the columns at these positions. */
export function setHeaderWidths(
  widths: readonly Pick<HeaderWidth, "index" | "widthStyle">[],
): void {
  const explicit = new Map(state.columnWidths);
  for (const { index, widthStyle } of widths) {
    const key = COLUMN_KEYS[index];
    if (!key) continue;
    // "Fit Columns" gives a hidden column the width 0, which must not outlast its being hidden.
    const least = state.hiddenColumns.has(key) ? 0 : 1;
    if (Number.parseFloat(widthStyle) >= least) explicit.set(key, widthStyle);
    else explicit.delete(key);
  }
  state.columnWidths = explicit;
  events.emit("columns");
}

/** Applies the stored widths, and leaves the columns alone that have none. */
export function _loadColumnWidths(): void {
  const stored = readMapPref(WIDTHS_KEY);
  const widths = COLUMN_KEYS.flatMap((key, index) => {
    const width = stored.get(key);
    return Number.isFinite(width) && Number(width) >= COL_MIN_WIDTH
      ? [{ index, widthStyle: `${width}px` }]
      : [];
  });
  setHeaderWidths(widths);
}

export function _persistColumnWidths(): void {
  const widths = [...state.columnWidths].map(
    ([key, width]) => [key, Math.round(Number.parseFloat(width))] as const,
  );
  const stored = widths.filter(([key, width]) => key !== "check" && width > 0);
  writeJsonPref(WIDTHS_KEY, Object.fromEntries(stored));
}

export function _persistColumnVisibility(): void {
  writeJsonPref(HIDDEN_KEY, [...state.hiddenColumns]);
}

function storeWidth(key: string, width: string): void {
  setColumnWidth(key, width);
  _persistColumnWidths();
}

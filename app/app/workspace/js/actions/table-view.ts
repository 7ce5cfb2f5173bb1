/**
 * How the user arranges the table: its density, its pages or the one long list in their place, and
 * its columns.
 */

import { clamp } from "#js/lib/clamp.ts";
import { readPref, writePref } from "#js/lib/prefs.ts";
import { deviceTier } from "../kit/device.ts";
import { closeAllDropdowns } from "../kit/dropdown.ts";
import { events } from "../state/events.ts";
import { state, type ViewMode } from "../state/state.ts";
import { HIDEABLE_COLUMNS, setColumnHidden } from "./columns.ts";
import { recordAction } from "./history.ts";

export const PAGE_SIZE_PRESETS = [25, 50, 100] as const;

const MAX_PAGE_SIZE = 10_000;
const NO_CUSTOM_SIZE = 1000;

const PAGE_SIZE_KEY = "quib_page_size";
const VIRTUAL_SCROLL_KEY = "quib_virtual_scroll";

/** Reads the stored choices. Called once, before the table is first drawn. */
export function initTableView(): void {
  const stored = Number(readPref(PAGE_SIZE_KEY));
  const isUsable = Number.isInteger(stored) && stored >= 1 && stored <= MAX_PAGE_SIZE;
  state.pageSize = isUsable ? stored : deviceTier() === "xl" ? 100 : 25;
  state.virtualScroll = readPref(VIRTUAL_SCROLL_KEY) !== "0";
}

export function setViewMode(mode: ViewMode): void {
  state.viewMode = mode;
  closeAllDropdowns();
  events.emit("table");
}

/** Shows the page with this index, from 0. */
export function goPage(page: number): void {
  state.page = page;
  state.expandedRow = undefined;
  events.emit("page");
}

export function goPrevPage(): void {
  if (state.page > 0) goPage(state.page - 1);
}

export function goNextPage(): void {
  if (state.page < lastPage()) goPage(state.page + 1);
}

/** The index of the last page, and −1 if no rows are shown. */
export function lastPage(): number {
  return Math.ceil(state.filtered.length / state.pageSize) - 1;
}

export function setPageSize(size: number): void {
  state.pageSize = size;
  writePref(PAGE_SIZE_KEY, String(size));
  goPage(0);
}

/** Takes what the user typed. Text without a number, and 0, stand for 1000 rows. */
export function setPageSizeCustom(input: HTMLInputElement): void {
  const size = clamp(Number.parseInt(input.value, 10) || NO_CUSTOM_SIZE, 1, MAX_PAGE_SIZE);
  input.value = String(size);
  setPageSize(size);
}

export function toggleVirtualScroll(): void {
  state.virtualScroll = !state.virtualScroll;
  writePref(VIRTUAL_SCROLL_KEY, state.virtualScroll ? "1" : "0");
  goPage(0);
}

export function toggleColumnVisibility(key: string): void {
  const column = HIDEABLE_COLUMNS.find((known) => known.key === key);
  if (!column) return;
  const wasHidden = state.hiddenColumns.has(key);
  setColumnHidden(key, !wasHidden);
  const description = `${wasHidden ? "Show" : "Hide"} ${column.label}`;
  recordAction("TOGGLE_COLUMN", description, { key, wasHidden });
}

export function toggleTagsCol(): void {
  toggleColumnVisibility("tags");
}

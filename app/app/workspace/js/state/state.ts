/**
 * What the workspace holds in memory. Actions change it and end in a pass or an event; the screen is
 * drawn from it and never read back. Nothing here survives a reload, except where the module that
 * owns a field stores it.
 */

import { CAT_TREE } from "#js/classify/category-tree.ts";
import type { RecurringInfo } from "#js/classify/recurring.ts";
import type { StoredRule } from "#js/store.ts";
import type { DatePreset } from "#js/ui/date-picker.ts";
import type { PipelineResult, PipelineState } from "../model/pipeline.ts";
import type { PivotDimension, PivotSectionKey } from "../model/pivot.ts";
import type { WorkspaceRow } from "../model/rows.ts";
import { SORT_DEFAULT, type SortMode } from "../model/sorting.ts";

export type ViewMode = 1 | 2 | 3;

export interface WorkspaceState extends PipelineState, PipelineResult {
  RECURRING_MAP: ReadonlyMap<number, RecurringInfo>;
  ALL_RULES: readonly StoredRule[];
  /** Replaced, never changed in place. */
  selectedIds: ReadonlySet<number>;
  /** Where a range selection begins. */
  _lastClickedId: number | undefined;
  /** From 0. */
  page: number;
  pageSize: number;
  virtualScroll: boolean;
  viewMode: ViewMode;
  /** The row whose details are open. */
  expandedRow: number | undefined;
  hiddenColumns: ReadonlySet<string>;
  /** The CSS widths of the columns that the user has given one. */
  columnWidths: ReadonlyMap<string, string>;
  isMobile: boolean;

  /** The date panel marks this preset, also while a year or a range is in force. */
  lastDatePreset: DatePreset;
  /** The year of the date panel's months. */
  rangeYear: number;
  /** The month that was pressed first, while the other end of the range is still to come. */
  rangeAnchor: number | undefined;

  /** Expanded. Otherwise only the rail of sections is shown. */
  sidebarVisible: boolean;
  /** Collapsed because the window is too narrow, and to be expanded again when it is not. */
  _sidebarAutoHidden: boolean;
  catShowUsedOnly: boolean;
  catSortMode: SortMode;
  catSearch: string;
  tagShowUsedOnly: boolean;
  tagSortMode: SortMode;
  tagSearch: string;
  untagMode: boolean;
  /** The choice in the bulk category popup. */
  _bulkCatSel: { cat: string; sub: string };

  chartsVisible: boolean;
  _pivotDim: PivotDimension;
  _pivotExpanded: Record<PivotSectionKey, boolean>;
  _pivotShowAll: Record<PivotSectionKey, boolean>;
  /** By category: false for a folded sub-pivot. */
  _subPivotExpanded: ReadonlyMap<string, boolean>;
  _pieSelectedCat: string | undefined;

  /** Set once the start-up has ended, also if it failed. Files from the host wait for it. */
  _appReady: boolean;
}

/** When the page was loaded. Every relative stretch of time counts back from here. */
const NOW = new Date();

export const state: WorkspaceState = {
  ALL_DATA: [],
  ACCOUNTS: [],
  CAT_TREE,
  RECURRING_MAP: new Map(),
  ALL_RULES: [],

  dateFilter: { type: "preset", value: "all" },
  search: "",
  filterState: {
    types: new Set(),
    tags: new Set(),
    debits: false,
    credits: false,
    needsReview: false,
  },
  _activeFilters: [],
  tableFilters: { logic: "and", conditions: [] },
  _srPredicate: undefined,
  sortCol: "date",
  sortDir: -1,
  NOW,

  filtered: [],
  filteredBase: [],
  selectedIds: new Set(),
  _lastClickedId: undefined,
  page: 0,
  pageSize: 25,
  virtualScroll: true,
  viewMode: 1,
  expandedRow: undefined,
  hiddenColumns: new Set(),
  columnWidths: new Map(),
  isMobile: false,

  lastDatePreset: "all",
  rangeYear: NOW.getFullYear(),
  rangeAnchor: undefined,

  sidebarVisible: false,
  _sidebarAutoHidden: false,
  catShowUsedOnly: true,
  catSortMode: SORT_DEFAULT,
  catSearch: "",
  tagShowUsedOnly: true,
  tagSortMode: SORT_DEFAULT,
  tagSearch: "",
  untagMode: false,
  _bulkCatSel: { cat: "", sub: "" },

  chartsVisible: true,
  _pivotDim: "category",
  _pivotExpanded: { income: true, expense: true },
  _pivotShowAll: { income: false, expense: false },
  _subPivotExpanded: new Map(),
  _pieSelectedCat: undefined,

  _appReady: false,
};

declare global {
  /** For the console and for tests. The workspace's own code reads `state`. */
  var ALL_DATA: readonly WorkspaceRow[];
}

/** Replaces the loaded rows. */
export function setRows(rows: readonly WorkspaceRow[]): void {
  state.ALL_DATA = rows;
  globalThis.ALL_DATA = rows;
}

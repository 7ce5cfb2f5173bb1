/** From all loaded rows to those that are shown. It touches neither screen nor store. */

import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import { inRange } from "#js/filters.ts";
import { textOf } from "#js/lib/records.ts";
import { remember, rememberFor } from "#js/lib/remember.ts";
import { accountOf, amountOf, catOf, dayOf, rawOf, tagsOf } from "#js/row-fields.ts";
import type { DateFilter } from "#js/ui/date-picker.ts";
import { treeTest } from "./category-selection.ts";
import { chipTest, type FilterChip } from "./chips.ts";
import {
  hasCategoryCondition,
  type TableFilterSet,
  testOf,
  withoutCategories,
} from "./conditions.ts";
import { type SortDirection, sortedRows } from "./order.ts";
import type { WorkspaceRow } from "./rows.ts";

export interface QuickFilters {
  /** Type codes, of which a row must have one. */
  types: Set<string>;
  /** Tags, all of which a row must have. */
  tags: Set<string>;
  debits: boolean;
  credits: boolean;
  needsReview: boolean;
}

export interface AccountEntry {
  id: string;
  label: string;
  icon: string;
  selected: boolean;
}

export type RowTest = (row: WorkspaceRow) => boolean;

/** An empty set, and a flag that is off, filter nothing. */
export interface PipelineState {
  ALL_DATA: readonly WorkspaceRow[];
  ACCOUNTS: readonly AccountEntry[];
  CAT_TREE: readonly CategoryTreeNode[];
  dateFilter: DateFilter;
  /** As typed. It is compared in lower case and never trimmed. */
  search: string;
  filterState: QuickFilters;
  _activeFilters: readonly FilterChip[];
  tableFilters: TableFilterSet;
  _srPredicate: RowTest | undefined;
  sortCol: string;
  sortDir: SortDirection;
  NOW: Date;
}

export interface PipelineResult {
  /** The rows that pass every filter, in their order. */
  filtered: readonly WorkspaceRow[];
  /** The same without the condition bar's category conditions. If it has none, the same list. */
  filteredBase: readonly WorkspaceRow[];
}

export function runPipeline(state: PipelineState): PipelineResult {
  const { tableFilters } = state;
  const tests = ordinaryTests(state);
  const rows = inOrder(state);
  const pass = (set: TableFilterSet) => {
    const all = set.conditions.length > 0 ? [...tests, testOf(set)] : tests;
    return all.length > 0 ? rows.filter((row) => all.every((test) => test(row))) : rows;
  };
  const filtered = pass(tableFilters);
  const filteredBase = hasCategoryCondition(tableFilters)
    ? pass(withoutCategories(tableFilters))
    : filtered;
  return { filtered, filteredBase };
}

/** Returns the tests of every filter but the condition bar, the cheap ones first. */
function ordinaryTests(state: PipelineState): RowTest[] {
  const { dateFilter, filterState, NOW } = state;
  const { types, tags, debits, credits, needsReview } = filterState;
  const tests: RowTest[] = [];

  if (dateFilter.type !== "preset" || dateFilter.value !== "all") {
    const isInside = remember((day: string) => inRange(day, dateFilter, NOW));
    tests.push((row) => isInside(dayOf(row)));
  }
  const selected = state.ACCOUNTS.filter((account) => account.selected);
  if (selected.length > 0 && selected.length < state.ACCOUNTS.length) {
    const labels = new Set(selected.map(({ label }) => label));
    tests.push((row) => labels.has(accountOf(row)));
  }
  const query = state.search.toLowerCase();
  if (query !== "") tests.push((row) => searchText(row).includes(query));
  tests.push(treeTest(state.CAT_TREE));
  if (types.size > 0) tests.push((row) => types.has(textOf(row.type)));
  if (debits !== credits) tests.push((row) => amountOf(row) < 0 === debits);
  if (tags.size > 0) tests.push((row) => [...tags].every((tag) => tagsOf(row).includes(tag)));
  if (needsReview) tests.push((row) => row.needsReview === true);
  tests.push(...state._activeFilters.map(chipTest));
  if (state._srPredicate) tests.push(state._srPredicate);
  return tests;
}

/** No text that is typed into the search box holds a line break, so it cannot match across fields. */
const searchText = rememberFor((row: WorkspaceRow) =>
  [textOf(row.desc), catOf(row), ...tagsOf(row), rawOf(row)].join("\n").toLowerCase(),
);

const lastOrder = new WeakMap<object, { by: string; rows: WorkspaceRow[] }>();

/** Filters keep the order, so only a new list or another sort key needs sorting. */
function inOrder({ ALL_DATA, sortCol, sortDir }: PipelineState): WorkspaceRow[] {
  const by = `${sortDir} ${sortCol}`;
  const last = lastOrder.get(ALL_DATA);
  if (last?.by === by) return last.rows;
  const order = { by, rows: sortedRows(ALL_DATA, sortCol, sortDir) };
  lastOrder.set(ALL_DATA, order);
  return order.rows;
}

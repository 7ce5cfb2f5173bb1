/** From all loaded transactions to the page that is shown. It touches neither screen nor store. */

import { inRange, isAllDates } from "#js/filters.ts";
import { clamp } from "#js/lib/clamp.ts";
import { dayPart } from "#js/lib/days.ts";
import { textOf } from "#js/lib/records.ts";
import { remember, rememberFor } from "#js/lib/remember.ts";
import { resolveMerchantName } from "#js/merchant-icons.ts";
import { dayOf } from "#js/row-fields.ts";
import { type ColumnDefinition, sortRows, type TableSort } from "#js/table/columns.ts";
import type { FilterState } from "#js/table/filter-state.ts";
import type { DateFilter } from "#js/ui/date-picker.ts";
import type { Transaction } from "../../../data/store-adapter.ts";

export interface ListState {
  /** Neither the list nor its rows are changed in place: their order and texts are remembered. */
  rows: Transaction[];
  columns: readonly ColumnDefinition<Transaction>[];
  sort: TableSort;
  dateFilter: DateFilter;
  filterState: Pick<FilterState<Transaction>, "filter">;
  /** Trimmed and in lower case. */
  search: string;
  /** From 0; one that does not exist gives the nearest that does. */
  page: number;
  pageSize: number;
  /** If this row passes the filters, its page is shown instead of `page`. */
  followed?: Transaction;
}

export interface ListPage {
  /** The rows of all pages. */
  matching: Transaction[];
  rows: Transaction[];
  page: number;
  totalPages: number;
  /** "101–200 of 1,234" */
  info: string;
}

export function buildPage(state: ListState, now = new Date()): ListPage {
  const { filterState, search, pageSize } = state;
  const matching = filterState.filter(inScope(found(sorted(state), search), state.dateFilter, now));

  const total = matching.length;
  const totalPages = Math.max(1, Math.ceil(total / pageSize));
  const position = state.followed ? matching.indexOf(state.followed) : -1;
  const page =
    position < 0 ? clamp(state.page, 0, totalPages - 1) : Math.floor(position / pageSize);
  const start = page * pageSize;
  const rows = matching.slice(start, start + pageSize);
  const info = total > 0 ? `${start + 1}–${start + rows.length} of ${total.toLocaleString()}` : "";
  return { matching, rows, page, totalPages, info };
}

/** All that the search looks at in a row. */
export const searchTextOf = rememberFor((row: Transaction) => {
  const { raw, desc, cat, sub, account, amount } = row;
  const parts = [raw, desc, resolveMerchantName(row), cat, sub, account, amount];
  return parts.map(textOf).filter(Boolean).join(" ").toLowerCase();
});

const lastOrder = new WeakMap<object, { by: string; columns: object; rows: Transaction[] }>();

/** Filters keep the order, so sorting first lets a key press in the search do without it. */
function sorted({ rows, columns, sort }: ListState): Transaction[] {
  const by = `${sort.key} ${sort.dir}`;
  const last = lastOrder.get(rows);
  if (last?.by === by && last.columns === columns) return last.rows;
  const order = { by, columns, rows: sortRows(rows, columns, sort) };
  lastOrder.set(rows, order);
  return order.rows;
}

const searchTextsOf = rememberFor((rows: Transaction[]) => rows.map(searchTextOf));

function found(rows: Transaction[], search: string): Transaction[] {
  if (search === "") return rows;
  const texts = searchTextsOf(rows);
  return rows.filter((_, index) => texts[index]?.includes(search));
}

function inScope(rows: Transaction[], filter: DateFilter, now: Date): Transaction[] {
  if (isAllDates(filter)) return rows;
  const isInside = remember((day: string) => day !== "" && inRange(dayPart(day), filter, now));
  return rows.filter((row) => isInside(dayOf(row)));
}

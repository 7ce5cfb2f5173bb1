/**
 * The list behind Transactions and Review: it holds the loaded rows, and puts the toolbar and the
 * table around them. Its view loads the rows, and tells it how to store a change.
 */

import { CAT_TREE } from "#js/classify/category-tree.ts";
import { attempt } from "#js/lib/attempt.ts";
import { h } from "#js/lib/dom.ts";
import { listOf } from "#js/lib/lists.ts";
import { isPresent, withFields } from "#js/lib/records.ts";
import { rememberFor } from "#js/lib/remember.ts";
import { required } from "#js/lib/required.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { mapYielding } from "#js/lib/yielding.ts";
import type { FilterState } from "#js/table/filter-state.ts";
import type { CategoryBranch } from "#js/table/predicates.ts";
import type { ContextMenuItem } from "#js/ui/context-menu.ts";
import { emptyState, textButton } from "#js/ui/controls.ts";
import { onChange, setState, state } from "../../app-state.ts";
import type { Transaction } from "../../data/store-adapter.ts";
import type { BulkAction } from "../../ui/bulk-action-bar.ts";
import { haveSameFormValues, type TxnPatch } from "../../ui/txn-form.ts";
import { type BulkOperations, createBulkOperations, defaultBulkActions } from "./txn-list/bulk.ts";
import {
  arrangeColumns,
  defaultColumns,
  defaultRenderStats,
  type ExtraColumn,
} from "./txn-list/columns.ts";
import { buildDiagnostics } from "./txn-list/diagnostics.ts";
import { buildPage, searchTextOf } from "./txn-list/pipeline.ts";
import { rowMenuItems } from "./txn-list/row-menu.ts";
import { createListTable, type ListTable } from "./txn-list/table.ts";
import { createListToolbar } from "./txn-list/toolbar.ts";
import style from "./txn-list/txn-list.css?inline";

export {
  ICON_BASE,
  iconUrl,
  resolveCategoryIconSlug,
  resolveMerchantIconSlug,
  resolveMerchantName,
} from "#js/merchant-icons.ts";
export { buildDiagnostics, type TxnDiagnostics } from "./txn-list/diagnostics.ts";
export { formatAmount, formatDate, mutedDash } from "./txn-list/format.ts";

export interface TxnListOptions {
  filterState: FilterState<Transaction>;
  extraColumns?: readonly ExtraColumn[];
  /** The keys of default columns to leave out. */
  hideColumns?: readonly string[];
  /** Of the keys under which date scope, widths and visible columns are kept. */
  storageKeyPrefix?: string;
  /** Where no row meets the locked predicates, and what the user may do then. */
  emptyTextEmpty?: string;
  renderNextStep?(loadedCount: number): Node;
  /** Where the user's own filters leave none. */
  emptyTextFiltered?: string;
  pageSize?: number;
  bulkActions?: readonly BulkAction<number>[];
  /** Further fields that the row menu's "Categorize…" writes with the category. */
  menuCategorizePatch?: TxnPatch;
  /** Gets the rows of all pages. A text is markup here, so it must never come from a row. */
  renderStats?(rows: readonly Transaction[], loadedCount: number, search: string): string | Node;
  catTree?: readonly CategoryBranch[];
  /** Both reject where the store fails. */
  onUpdateTransaction?(id: number, patch: TxnPatch): Promise<void>;
  onDeleteTransactions?(ids: readonly number[]): Promise<void>;
  /** After the edit of a single row. */
  onRowUpdated?(row: Transaction): void;
  /** Where the list was destroyed before all of its writes had ended. */
  onLateChange?(): void;
  contextMenuExtras?(row: Transaction, selectedIds: readonly number[]): ContextMenuItem[];
}

export interface TxnList {
  /**
   * Replaces the rows and keeps filters, page, selection and scroll position. The page turns only to
   * follow an open editor. With `precomputeRecurring` false, cadences come from the earlier rows.
   */
  setRows(rows?: readonly Transaction[], options?: { precomputeRecurring?: boolean }): void;
  /** Takes the place of the loaded row of its id. */
  updateRow(row: Transaction): void;
  removeRows(ids: readonly number[]): void;
  getRawRows(): readonly Transaction[];
  clearSelection(): void;
  /** Leaves selected whatever else is. */
  deselect(ids: readonly number[]): void;
  refresh(): void;
  bulk: BulkOperations;
  destroy(): void;
}

const byKey = rememberFor(
  (rows: readonly Transaction[]) => new Map(rows.map((row) => [String(row.id), row])),
);

export function createTxnListView(host: Element | null, options: TxnListOptions): TxnList {
  required(host, "createTxnListView: host required");
  required(options?.filterState, "createTxnListView: filterState required");
  addStyleOnce("quib-txn-list-styles-v1", style);
  const { filterState, storageKeyPrefix = "quib-next-txn", pageSize = 100 } = options;
  const { catTree = CAT_TREE, renderStats = defaultRenderStats } = options;
  const life = new AbortController();

  /** Replaced at every change, like the rows in it: what is worked out of them is remembered. */
  let rows: Transaction[] = [];
  let recurringRows = rows;
  let isLoaded = false;
  let page = 0;
  let worksUnderWay = 0;
  let table: ListTable | undefined;

  const getRows = () => rows;
  const getDiagnostics = rememberFor((row: Transaction) => buildDiagnostics(row));
  const clearSelection = () => table?.clearSelection();
  const columns = arrangeColumns(
    defaultColumns({ getRows, getRecurringRows: () => recurringRows, getDiagnostics }),
    options.hideColumns,
    options.extraColumns,
  );
  const bulk = createBulkOperations({ catTree, getRows, getDiagnostics, write, remove, whileBusy });

  const toolbarHost = h("div", { class: "view-toolbar txn-list__toolbar" });
  const tableHost = h("div", { class: "txn-list__table" });
  const el = h("div", { class: "txn-list" }, toolbarHost, tableHost);
  host.replaceChildren(el);
  const toolbar = createListToolbar(toolbarHost, {
    filterState,
    catTree,
    getRows,
    storageKey: `${storageKeyPrefix}-date-filter`,
    onDateChange: showFirstPage,
    onTurn: (pages) => showPage(page + pages),
  });
  const subscriptions = [
    onChange("filters", showFirstPage),
    filterState.on("change", showFirstPage),
  ];

  function render(followed?: Transaction): void {
    if (life.signal.aborted) return;
    const search = (state.filters[0] ?? "").trim().toLowerCase();
    const sort = { key: state.sortKey, dir: state.sortDir };
    const dateFilter = toolbar.getDateFilter();
    const shown = buildPage({
      rows,
      columns,
      sort,
      dateFilter,
      filterState,
      search,
      page,
      pageSize,
      followed,
    });
    page = shown.page;
    toolbar.show(shown, renderStats(shown.matching, rows.length, search));
    table ??= createTable();
    table.setRows(shown.rows);
    // A filter only hides a selected row. One that has left the list for good must not be acted on.
    table.keepSelected(filterState.admits);
  }

  function showPage(wanted: number): void {
    page = wanted;
    render();
    table?.showTop();
  }

  function showFirstPage(): void {
    showPage(0);
  }

  function createTable(): ListTable {
    return createListTable(tableHost, {
      columns,
      storageKeyPrefix,
      catTree,
      getDiagnostics,
      renderEmpty,
      pickerHost: toolbar.trailingEl,
      bulkActions: options.bulkActions ?? defaultBulkActions(bulk, clearSelection),
      rowOf: (key) => byKey(rows).get(key),
      menuItems: ({ row, x, y }, ids) => [
        ...rowMenuItems({
          row,
          ids,
          x,
          y,
          bulk,
          onSaved,
          categorizePatch: options.menuCategorizePatch,
        }),
        ...listOf(options.contextMenuExtras?.(row, ids)),
      ],
      async save(row, patch) {
        await options.onUpdateTransaction?.(row.id, patch);
        updateRow(withFields(row, patch));
      },
      onSort: showFirstPage,
    });
  }

  function renderEmpty(): Node | string {
    if (!isLoaded) return "";
    if (rows.some(filterState.admits)) {
      const text = options.emptyTextFiltered ?? "No transactions match that filter.";
      return emptyState(text, textButton("Clear filters", undefined, { onclick: clearFilters }));
    }
    const text = options.emptyTextEmpty ?? "No transactions imported yet.";
    return emptyState(text, options.renderNextStep?.(rows.length));
  }

  function clearFilters(): void {
    toolbar.clearDateFilter();
    filterState.clear();
    setState({ filters: [] });
    table?.focus();
  }

  /** An open editor would still hold the old values, and save them again. */
  function replaceRow(id: number, change: (row: Transaction) => Transaction): void {
    rows = rows.map((row) => (row.id === id ? change(row) : row));
    table?.collapseRow(id);
  }

  function rowInEditor(): Transaction | undefined {
    const key = table?.getExpandedKey();
    return isPresent(key) ? byKey(rows).get(key) : undefined;
  }

  function updateRow(row: Transaction): void {
    if (!isPresent(row?.id)) return;
    replaceRow(row.id, () => row);
    attempt(() => options.onRowUpdated?.(row), "[txn-list] onRowUpdated failed");
    showChange();
  }

  /** The row that the dialog would return the focus to may have left the list. */
  function onSaved(row: Transaction): void {
    updateRow(row);
    table?.focus();
  }

  function dropRows(ids: readonly number[]): void {
    const gone = new Set(ids);
    rows = rows.filter(({ id }) => !gone.has(id));
  }

  function showChange(): void {
    if (life.signal.aborted) options.onLateChange?.();
    else render();
  }

  async function write(id: number, patch: TxnPatch): Promise<void> {
    await options.onUpdateTransaction?.(id, patch);
    replaceRow(id, (row) => withFields(row, patch));
  }

  async function remove(ids: readonly number[]): Promise<void> {
    await options.onDeleteTransactions?.(ids);
    dropRows(ids);
  }

  async function whileBusy(work: () => Promise<void>): Promise<void> {
    el.ariaBusy = String(++worksUnderWay > 0);
    try {
      await work();
    } finally {
      el.ariaBusy = String(--worksUnderWay > 0);
      showChange();
    }
  }

  return {
    setRows(given, { precomputeRecurring = true } = {}) {
      const before = rowInEditor();
      rows = listOf(given);
      if (precomputeRecurring) recurringRows = rows;
      isLoaded = true;
      const edited = rowInEditor();
      // If the row was edited elsewhere, its editor would save the old values again.
      if (before && edited && !haveSameFormValues(before, edited)) table?.collapseRow(edited.id);
      // An editor closes when its row leaves the page, and new rows may push it off.
      if (table) table.keepingPlace(() => render(edited));
      else render();
      // Ahead of the first key in the search, which would have to wait for all of them.
      mapYielding(rows, searchTextOf, life.signal).catch(() => {});
    },
    updateRow,
    removeRows(ids) {
      dropRows(ids);
      render();
    },
    getRawRows: getRows,
    clearSelection,
    deselect: (ids) => table?.keepSelected(({ id }) => !ids.includes(id)),
    refresh: () => render(),
    bulk,
    destroy() {
      life.abort();
      for (const unsubscribe of subscriptions) unsubscribe();
      table?.destroy();
      toolbar.destroy();
      el.remove();
    },
  };
}

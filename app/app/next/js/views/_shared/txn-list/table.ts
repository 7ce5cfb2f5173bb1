/** The list's table, with what belongs to its rows: selection, editor, menu and choice of columns. */

import { failureText } from "#js/import/failure-text.ts";
import { hasFocusWithin, noteFocus } from "#js/lib/focus.ts";
import { createColumnPicker } from "#js/table/column-picker.ts";
import type { CategoryBranch } from "#js/table/predicates.ts";
import {
  createTableView,
  EV_ROW_ACTIVATE,
  type RowContextMenu,
  type TableView,
} from "#js/table/table-view.ts";
import { type ContextMenuItem, openContextMenu } from "#js/ui/context-menu.ts";
import { showToast } from "#js/ui/toast.ts";
import { setState, state } from "../../../app-state.ts";
import type { Transaction } from "../../../data/store-adapter.ts";
import { type BulkAction, createBulkActionBar } from "../../../ui/bulk-action-bar.ts";
import { closeCatPicker } from "../../../ui/cat-picker.ts";
import type { TxnPatch } from "../../../ui/txn-form.ts";
import { buildTxnRowExpander } from "../../../ui/txn-row-expander.ts";
import { fitColumns } from "./column-fit.ts";
import type { TxnColumn } from "./columns.ts";
import type { TxnDiagnostics } from "./diagnostics.ts";

export interface ListTableOptions {
  columns: readonly TxnColumn[];
  storageKeyPrefix: string;
  /** The column picker's place. */
  pickerHost: HTMLElement;
  catTree: readonly CategoryBranch[];
  bulkActions: readonly BulkAction<number>[];
  /** The loaded row that the table knows by this key. */
  rowOf(key: string): Transaction | undefined;
  getDiagnostics(row: Transaction): TxnDiagnostics | undefined;
  renderEmpty(): Node | string;
  menuItems(menu: RowContextMenu<Transaction>, ids: readonly number[]): ContextMenuItem[];
  /** Stores and shows the change, or throws. */
  save(row: Transaction, patch: TxnPatch): Promise<void>;
  /** The new sort is in the session's state by then. */
  onSort(): void;
}

export interface ListTable extends TableView<Transaction> {
  /** Leaves only those of the selected rows selected that pass, and are still loaded. */
  keepSelected(passes: (row: Transaction) => boolean): void;
}

/**
 * Builds the table, its column picker and its bulk bar on one host and ties them together through
 * the table's events. The table holds the selection; the session's state and the bar receive
 * copies of it on each selection change. The starting sort is read from the state once, here.
 */
export function createListTable(host: HTMLElement, options: ListTableOptions): ListTable {
  const { columns, storageKeyPrefix, catTree, getDiagnostics } = options;
  // Set only while a menu is open, so that `destroy` can close it.
  let menu: { close(): void } | undefined;

  const table = createTableView<Transaction>(host, {
    columns,
    defaultSort: { key: state.sortKey, dir: state.sortDir },
    density: "compact",
    widthsStorageKey: `${storageKeyPrefix}-widths`,
    rowKey: ({ id }) => id,
    selectable: "multi",
    emptyText: options.renderEmpty,
  });
  const fit = fitColumns(table, columns);
  const picker = createColumnPicker(options.pickerHost, {
    view: fit.view,
    label: "Columns",
    title: "Show Columns",
    icon: "columns-3",
    chromeless: true,
    storageKey: `${storageKeyPrefix}-columns`,
  });
  fit.apply();
  const bar = createBulkActionBar(host, { actions: options.bulkActions });

  // When the table reports no sort, the session keeps its earlier key and direction, but `onSort`
  // still runs.
  table.on("sort", (sort) => {
    if (sort) setState({ sortKey: sort.key, sortDir: sort.dir });
    options.onSort();
  });
  table.on("selection-change", () => {
    const ids = selectedIds();
    // The bar is about to go, and the keys would have to find their way back from the page's top.
    if (ids.length === 0 && hasFocusWithin(bar.el)) table.focus();
    setState({ selection: new Set(ids) });
    bar.setSelection(ids);
  });
  // Activating a row toggles its editor: a truthy result from `collapseRow` ends the expression,
  // and otherwise the editor opens.
  table.on(EV_ROW_ACTIVATE, ({ row }) => table.collapseRow(row.id) || openEditor(row));
  table.on("row-contextmenu", openMenu);

  // Turns the table's string keys back into the rows' numeric ids. A key whose row is no longer
  // loaded adds nothing: with "4" and "9" selected and only 4 loaded, the result is [4].
  function selectedIds(passes = (_: Transaction) => true): number[] {
    const rows = table.getSelectedKeys().flatMap((key) => options.rowOf(key) ?? []);
    return rows.filter(passes).map(({ id }) => id);
  }

  // Cancel collapses the row. Saving does not do so here, so a failed save leaves the editor to
  // this code's user as it was.
  function openEditor(row: Transaction): void {
    const onCancel = () => table.collapseRow(row.id);
    const onSave = (patch: TxnPatch) => saveRow(row, patch);
    const editor = buildTxnRowExpander(row, { catTree, getDiagnostics, onCancel, onSave });
    table.expandRow(row.id, editor);
    const isCalm = matchMedia("(prefers-reduced-motion: reduce)").matches;
    editor.scrollIntoView({ block: "nearest", behavior: isCalm ? "instant" : "smooth" });
  }

  // Never rejects on a failed save: the error is logged and shown as a toast, and the success
  // toast is skipped.
  async function saveRow(row: Transaction, patch: TxnPatch): Promise<void> {
    try {
      await options.save(row, patch);
      showToast("Transaction updated", { type: "success" });
    } catch (error) {
      console.error("[txn-list] save failed", error);
      showToast(`Save failed: ${failureText(error)}`, { type: "error" });
    }
  }

  function openMenu(request: RowContextMenu<Transaction>): void {
    const { x, y, event, selection } = request;
    event.preventDefault();
    // This must come before `selectedIds`, which reads the table: a menu for a single row then
    // acts on that row and not on an earlier selection. A larger selection is left alone.
    if (selection.length === 1) table.setSelection(selection);
    const items = options.menuItems(request, selectedIds());
    // The focus is noted before the menu opens, so that closing it can lead back to that place.
    const restoreFocus = noteFocus();
    const onClose = () => {
      menu = undefined;
      restoreFocus();
    };
    menu = openContextMenu({ x, y, items, onClose });
  }

  return {
    ...table,
    keepSelected(passes) {
      // Filtering can only remove ids, so an equal count means that nothing changed and the table
      // is left alone. With three keys selected, one unloaded and one failing the test, one id is
      // kept, and 1 < 3 sets the new selection.
      const kept = selectedIds(passes);
      if (kept.length < table.getSelectedKeys().length) table.setSelection(kept);
    },
    destroy() {
      menu?.close();
      closeCatPicker();
      // The selection is cleared while the bar and the table still exist, because the handler of a
      // selection change uses both.
      table.clearSelection();
      for (const widget of [fit, picker, bar, table]) widget.destroy();
    },
  };
}

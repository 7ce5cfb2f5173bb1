/** The documents list: a filtered table above a preview, with a reader that covers both. */

import { h } from "#js/lib/dom.ts";
import { createHeldRefresh } from "#js/lib/held-refresh.ts";
import { createColumnPicker } from "#js/table/column-picker.ts";
import type { FilterState } from "#js/table/filter-state.ts";
import { type ColumnDefinition, EV_ROW_ACTIVATE, EV_ROW_CLICK } from "#js/table/table-view.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { createSplitter } from "#js/ui/splitter.ts";
import { listDocuments } from "../../data/store-adapter.ts";
import { createReader } from "../_shared/workbench/reader.ts";
import {
  createRecordList,
  destroyAll,
  toggleButton,
  updatedColumn,
} from "../_shared/workbench/record-list.ts";
import { formatCommaList, newestFirst } from "../_shared/workbench/records.ts";
import { createPane } from "./pane.ts";
import {
  type DocumentRow,
  defaultIntent,
  type IntentChip,
  isUnderChip,
  KNOWN_INTENTS,
  toDocumentRow,
} from "./rows.ts";

/**
 * What the caller hands over once, when the list is made. The tuple type rules out an empty chip
 * array, so falling back to the first chip always finds one.
 */
export interface DocumentsListConfig {
  /** The list draws no chips. Its caller chooses among them with `setChip`. */
  intentChips: readonly [IntentChip, ...IntentChip[]];
  /** Defaults to the first chip. */
  initialChipId?: string;
  /**
   * The caller keeps a hold on this state, and a condition added before the list is created
   * already applies to the first load. Later changes trigger a refresh through the list's own
   * subscription.
   */
  filterState: FilterState<DocumentRow>;
  /** A Document with none of these intents is untagged. */
  knownIntents?: ReadonlySet<string>;
}

export interface DocumentsList {
  /** Reads the Documents again. This drops unsaved input in the editor of a stored Document. */
  refresh(): Promise<void>;
  /**
   * Does nothing for an id that is not among `intentChips`, or for the chip that is already
   * chosen.
   */
  setChip(id: string): void;
  /** Shows what has changed in the store, as soon as neither the editor nor the reader is open. */
  reload(): void;
  /**
   * Stops the subscription and any held reload as well as the drawn parts.
   */
  destroy(): void;
}

const COLUMNS: readonly ColumnDefinition<DocumentRow>[] = [
  { key: "code", label: "MintId", width: 100, className: "record-code" },
  { key: "title", label: "Title", width: "40%", className: "record-title" },
  { key: "intent", label: "Intent", width: "15%", format: (_, row) => formatCommaList(row.intent) },
  {
    key: "tags",
    label: "Tags",
    width: "15%",
    // Tags `a` and `b` are drawn as `#a #b`.
    format: (_, { tags }) => tags.map((tag) => `#${tag}`).join(" "),
  },
  { key: "sourceLabel", label: "Source", width: "15%", className: "record-muted" },
  { key: "sourcePath", label: "Path", width: "25%", className: "record-muted", hidden: true },
  updatedColumn(110),
];

/**
 * Builds the table, splitter, pane and reader, wires them together, and starts the first load.
 * `chip` and `includeArchived` are the state that `refresh` reads. Whatever changes them, or the
 * filter, calls `refresh` afterwards, and that one function brings the table, the count and the
 * pane up to date.
 */
export function createDocumentsListView(
  host: HTMLElement,
  cfg: DocumentsListConfig,
): DocumentsList {
  const { intentChips, filterState, knownIntents = new Set(KNOWN_INTENTS) } = cfg;
  let chip = intentChips.find(({ id }) => id === cfg.initialChipId) ?? intentChips[0];
  let includeArchived = false;

  const el = h("div", { class: "record-list documents__list" });
  // The reader is attached to this outer element, as a sibling of `el`, because `el` is what it
  // covers.
  const root = host.appendChild(h("div", { class: "workbench" }, el));
  const list = createRecordList(el, {
    name: "documents",
    columns: COLUMNS,
    filterState,
    emptyText:
      'No documents yet — add some via "+ New" or set up a Document folder in Settings → Import.',
    failureLead: "Failed to load: ",
  });
  const { table, toolbar } = list;
  const splitter = createSplitter({
    orientation: "horizontal",
    min: 160,
    max: 600,
    initial: 240,
    target: list.tableArea,
    persistKey: "quib-next-documents-list-h",
  });
  const pane = createPane({
    // A function rather than a value, because `setChip` can change the chip later. Under the chip
    // `kb` a new Document starts as `kb`; under `all` or `untagged` it starts as `note`.
    defaultIntent: () => defaultIntent(chip),
    onSelect: list.select,
    onFocusLost: list.focus,
    onOpen: openReader,
    onWritten: () => void refresh("write"),
  });
  el.append(splitter.el, pane.el);
  const reader = createReader(root, {
    covered: el,
    emptyText: "Empty document.",
    sidebarKey: "quib-next-doc-reader-sidebar-w",
    onClose: list.focus,
  });

  toolbar.trailingEl.append(
    toggleButton("archive", "Show archived", (isPressed) => {
      // Must be set before the refresh, which passes it to the store query as it starts.
      includeArchived = isPressed;
      void refresh();
    }),
    iconBtn("plus", "New document", () => pane.edit()),
  );
  const picker = createColumnPicker(toolbar.trailingEl, {
    view: table,
    label: "Columns",
    title: "Show Columns",
    icon: "columns-3",
    chromeless: true,
    storageKey: "quib-next-documents-columns",
  });
  table.on(EV_ROW_CLICK, ({ row }) => {
    // A click on the selected row keeps an editor that holds input, which also protects it from
    // the first click of a double click. A click on another row replaces the editor, input or not.
    if (row.id !== pane.selectedId() || !pane.editor()?.hasInput()) pane.preview(row);
  });
  table.on(EV_ROW_ACTIVATE, ({ row }) => openReader(row));
  const stopFiltering = filterState.on("change", () => void refresh());
  const heldReload = createHeldRefresh(() => void refresh("reload"), isBusy);
  void refresh();

  function isBusy(): boolean {
    return pane.editor() !== undefined || reader.isOpen();
  }

  // Reads the store, then narrows the result by chip and by filter. The chip and the filter are
  // looked up when the read has finished, so a change made meanwhile counts. `cause` decides
  // whether the pane may be redrawn, since `pane.update` rebuilds an open editor from the stored
  // row and so loses what was typed.
  function refresh(cause: "user" | "write" | "reload" = "user"): Promise<void> {
    return list.load(listDocuments({ includeArchived }), (stored) => {
      const rows = stored.map(toDocumentRow).filter((row) => isUnderChip(row, chip, knownIntents));
      const visible = newestFirst(filterState.filter(rows));
      // The total is taken after the chip but before the filter. With 12 rows under the chip and 3
      // of them matching, the count reads "3 of 12 documents"; without a filter it would be "12
      // documents".
      const isFiltered = filterState.list().length > 0;
      toolbar.setStats(counts(visible.length, isFiltered ? rows.length : undefined));
      list.showRows(visible, cause === "user");
      // A write can end long after its click, and the user may be typing somewhere else by then.
      if (cause === "write" && pane.editor()?.hasInput()) return;
      // The editor or the reader may have opened during the read.
      if (cause === "reload" && isBusy()) heldReload.request();
      else pane.update(visible);
    });
  }

  function openReader(row: DocumentRow): void {
    // Keeps the pane on the Document being read. If it is selected already, the preview is
    // skipped, because it would replace an open editor.
    if (pane.selectedId() !== row.id) pane.preview(row);
    reader.open(row);
  }

  return {
    refresh,
    setChip(wanted) {
      const next = intentChips.find(({ id }) => id === wanted);
      if (!next || next === chip) return;
      chip = next;
      void refresh();
    },
    reload: heldReload.request,
    destroy() {
      // Both can start a refresh, so they are stopped before the parts that a refresh draws into
      // are destroyed.
      heldReload.cancel();
      stopFiltering();
      destroyAll(picker, reader, pane, splitter, list);
    },
  };
}

/** `total` is given while a filter is set. */
function counts(visible: number, total: number | undefined): HTMLElement {
  const [tip, number] =
    total === undefined
      ? ["Documents shown", visible]
      : ["Documents matching filter", `${visible} of ${total}`];
  const noun = visible === 1 ? " document" : " documents";
  return h("span", { class: "record-count", "data-tip": tip }, h("b", {}, number), noun);
}

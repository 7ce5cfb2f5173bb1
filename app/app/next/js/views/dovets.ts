/** The Dovets tab of the Documents page: the workbench's tasks, with a detail panel and a reader. */

import { createQueue } from "@quibra/common";
import { h } from "#js/lib/dom.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { createFilterState } from "#js/table/filter-state.ts";
import { type ColumnDefinition, EV_ROW_ACTIVATE, EV_ROW_CLICK } from "#js/table/table-view.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { listDovets, patchDovet } from "../data/store-adapter.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import { createReader } from "./_shared/workbench/reader.ts";
import {
  createRecordList,
  destroyAll,
  toggleButton,
  updatedColumn,
} from "./_shared/workbench/record-list.ts";
import { newestFirst, stillStored } from "./_shared/workbench/records.ts";
import style from "./dovets/dovets.css?inline";
import { createPanel } from "./dovets/panel.ts";
import { createReaderFields, type SaveField, type UnsavedFields } from "./dovets/reader-fields.ts";
import { type DovetRow, dovetDims, shownStatus, toDovetRow } from "./dovets/rows.ts";
import { renderStats, statusPill } from "./dovets/status.ts";

const COLUMNS: readonly ColumnDefinition<DovetRow>[] = [
  {
    key: "code",
    label: "MintId",
    width: 120,
    className: "record-code",
    format: (_, row) => row.shownCode,
  },
  { key: "status", label: "Status", width: 120, format: (_, row) => statusPill(shownStatus(row)) },
  { key: "title", label: "Title", width: "50%", className: "record-title" },
  { key: "assignee", label: "Assignee", width: 160 },
  updatedColumn(120),
];

export function mount(host: HTMLElement, _ctx: ViewContext): ViewHandle {
  addStyleOnce("dovets-stats-styles-v1", style);
  /** All dovets, including the deleted ones. */
  let loaded: DovetRow[] = [];
  let showsDeleted = false;
  let isMounted = true;
  const inTurn = createQueue();
  const unsavedById = new Map<string, UnsavedFields>();
  const filterState = createFilterState({ dims: dovetDims(() => loaded) });

  const listEl = h("div", { class: "record-list" });
  const el = h("div", { class: "dovets" }, listEl);
  const root = host.appendChild(h("div", { class: "workbench" }, el));
  const list = createRecordList(listEl, {
    name: "dovets",
    columns: COLUMNS,
    filterState,
    textDim: "title",
    emptyText: 'No dovets yet. Click "+ New dovet" to add one.',
    failureLead: "Failed to load dovets: ",
  });
  const { table, toolbar } = list;
  const panel = createPanel({
    onSelect: list.select,
    onFocusLost: list.focus,
    onWritten(id) {
      // What the panel has stored is newer than anything that the reader failed to save.
      unsavedById.delete(id);
      refresh({ isAfterWrite: true });
    },
  });
  el.append(panel.el);
  const reader = createReader(root, {
    covered: el,
    emptyText: "Empty body.",
    sidebarKey: "quib-next-dovets-reader-sidebar-w",
    onClose: list.focus,
  });

  toolbar.trailingEl.append(
    toggleButton("trash-2", "Show deleted", (isPressed) => {
      showsDeleted = isPressed;
      refresh();
    }),
    iconBtn("plus", "New dovet", panel.startNew),
  );
  table.on(EV_ROW_CLICK, ({ row }) => {
    if (row.id !== panel.selected()?.id || !panel.hasInput()) panel.renderDetail(row);
  });
  table.on(EV_ROW_ACTIVATE, ({ row }) => openReader(row));
  onCoveredDoubleClick(el, panel.el, () => {
    const row = panel.selected();
    if (row) openReader(row);
  });
  filterState.on("change", () => render());
  refresh();

  function refresh({ isAfterWrite = false } = {}): void {
    void list.load(listDovets({ includeDeleted: true }), (stored) => {
      loaded = stored.map(toDovetRow);
      render({ isAfterWrite });
    });
  }

  function render({ isAfterWrite = false } = {}): void {
    const inScope = loaded.filter(({ deletedAt }) => Boolean(deletedAt) === showsDeleted);
    const visible = newestFirst(filterState.filter(inScope));
    toolbar.setStats(renderStats(visible));
    list.showRows(visible, !isAfterWrite);
    // A write can end long after it was asked for, and the user may be typing in the panel by then.
    if (!(isAfterWrite && panel.hasInput())) panel.update(visible);
  }

  function openReader(row: DovetRow): void {
    if (panel.selected()?.id !== row.id) panel.renderDetail(row);
    const save: SaveField = (...change) => inTurn(() => persistReaderField(row.id, ...change));
    const unsaved: UnsavedFields = unsavedById.get(row.id) ?? new Map();
    unsavedById.set(row.id, unsaved);
    reader.open({ ...row, code: row.shownCode }, createReaderFields(row, save, unsaved));
  }

  /** This also runs after the reader has closed, so that nothing typed there is lost. */
  async function persistReaderField(id: string, ...[name, value]: Parameters<SaveField>) {
    const before = loaded.find((row) => row.id === id);
    if (!before || JSON.stringify(before[name]) === JSON.stringify(value)) return;
    const saved = toDovetRow(await stillStored(patchDovet(id, { [name]: value })));
    loaded = loaded.map((row) => (row.id === id ? saved : row));
    if (isMounted) render({ isAfterWrite: true });
  }

  return {
    unmount() {
      isMounted = false;
      destroyAll(reader, list);
    },
  };
}

/**
 * The first click on a row opens the panel, possibly right under the pointer. The second press of a
 * double click must then still count for the row, and not for whichever button has appeared there.
 */
function onCoveredDoubleClick(page: HTMLElement, panel: HTMLElement, activate: () => void): void {
  let beganOnRow = false;
  page.addEventListener("mousedown", (event) => {
    if (!(event.target instanceof Element)) return;
    if (event.detail === 1) beganOnRow = event.target.closest(".tv-tr") !== null;
    else if (beganOnRow && panel.contains(event.target)) {
      event.preventDefault();
      activate();
    }
  });
}

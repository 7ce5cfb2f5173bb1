/**
 * A column of checkboxes for a table, and a strip of what can be done with the checked rows.
 * What is checked here has nothing to do with the table's own selection.
 */

import { button, classes, h, stop } from "../lib/dom.ts";
import { createEmitter, type Emitter } from "../lib/emitter.ts";
import { hasFocusWithin } from "../lib/focus.ts";
import { addStyleOnce } from "../lib/style.ts";
import { named } from "../ui/icon-btn.ts";
import style from "./batch-actions.css?inline";
import { normalizeColumn, type TableColumn } from "./columns.ts";
import type { RowKey, TableView } from "./table-view.ts";

export interface BatchAction<Row> {
  id: string;
  label: string;
  danger?: boolean;
  run?(rows: Row[]): void;
  /** False keeps the rows checked afterwards. */
  clearAfter?: boolean;
}

export interface BatchOptions<Row> {
  /** `index` is the record's position in the view's `getRows()`, which is the key without it. */
  rowKey?(row: Row, index: number): RowKey;
  actions?: readonly BatchAction<Row>[];
}

interface BatchEvents {
  "selection-change": [{ count: number; keys: string[] }];
}

export interface BatchActions<Row> {
  /** For the first place among the view's columns. */
  selectionColumn(): TableColumn<Row>;
  /** Called once, when the view exists. */
  attach(view: TableView<Row>): void;
  mountStrip(host: Element): { el: HTMLElement; destroy(): void };
  getSelectedKeys(): string[];
  /** Of these rows, else of the view's. */
  getSelectedRows(rows?: readonly Row[]): Row[];
  clearSelection(): void;
  selectAllInView(): void;
  on: Emitter<BatchEvents>["on"];
}

export function createBatchActions<Row>(options: BatchOptions<Row> = {}): BatchActions<Row> {
  addStyleOnce("tv-batch-actions-styles-v1", style);
  const { rowKey, actions = [] } = options;
  const events = createEmitter<BatchEvents>("batch-actions");
  /** The checked records by their keys. */
  const selected = new Map<string, Row>();
  /** Where the view's records stand in its list. Its cells only know where they are displayed. */
  let positions = new Map<Row, number>();
  let rowsByKey = new Map<string, Row>();
  /** How each drawn checkbox finds its key: a cell is drawn before the view tells of its rows. */
  const keyFinders = new WeakMap<Element, () => string>();
  const headerBox = checkbox("Select all rows", (on) => (on ? selectAll() : clearSelection()));
  let view: TableView<Row> | undefined;
  let strip: Strip | undefined;

  function keyOf(row: Row, index: number): string {
    const position = positions.get(row) ?? index;
    return String(rowKey ? rowKey(row, position) : position);
  }

  function rowBox(_: unknown, row: Row, index: number): HTMLElement {
    const findKey = () => keyOf(row, index);
    const box = checkbox("Select row", () => {
      if (!selected.delete(findKey())) selected.set(findKey(), row);
      tellChange();
    });
    keyFinders.set(box, findKey);
    updateBox(box);
    return box;
  }

  function attach(attached: TableView<Row>): void {
    view = attached;
    view.on("columns-changed", placeHeaderBox);
    view.on("sort", placeHeaderBox);
    view.on("rows-changed", dropGoneRows);
    noteRows();
    placeHeaderBox();
  }

  function noteRows(): void {
    const rows = view?.getRows();
    positions = new Map(rows?.map((row, index) => [row, index]));
    rowsByKey = new Map(rows?.map((row, index) => [keyOf(row, index), row]));
  }

  function placeHeaderBox(): void {
    view?.el.querySelector(".tv-ba-cb-head")?.replaceChildren(headerBox);
    updateBoxes();
  }

  function dropGoneRows(): void {
    noteRows();
    // A position names a record only for as long as that record stands there.
    const gone = [...selected].filter(([key, row]) =>
      rowKey ? !rowsByKey.has(key) : rowsByKey.get(key) !== row,
    );
    for (const [key] of gone) selected.delete(key);
    if (gone.length > 0) tellChange();
    else updateBoxes();
  }

  function updateBox(box: HTMLInputElement): void {
    const key = keyFinders.get(box)?.();
    if (key === undefined) return;
    box.dataset.rowKey = key;
    box.checked = selected.has(key);
  }

  function updateBoxes(): void {
    if (!view) return;
    for (const box of view.el.querySelectorAll<HTMLInputElement>(".tv-ba-cb")) updateBox(box);
    const keys = [...rowsByKey.keys()];
    headerBox.checked = keys.length > 0 && keys.every((key) => selected.has(key));
    headerBox.indeterminate = !headerBox.checked && selected.size > 0;
  }

  function tellChange(): void {
    updateBoxes();
    renderStrip();
    events.emit("selection-change", { count: selected.size, keys: [...selected.keys()] });
  }

  function selectAll(): void {
    if (!view) return;
    for (const [key, row] of rowsByKey) selected.set(key, row);
    tellChange();
  }

  function clearSelection(): void {
    if (selected.size === 0) return;
    selected.clear();
    tellChange();
  }

  function getSelectedRows(rows: readonly Row[] = view?.getRows() ?? []): Row[] {
    // A record that is not the view's has no position there, and so no key.
    const keyed = view && !rowKey ? rows.filter((row) => positions.has(row)) : rows;
    return keyed.filter((row, index) => selected.has(keyOf(row, index)));
  }

  function runAction(action: BatchAction<Row>): void {
    action.run?.(getSelectedRows());
    if (action.clearAfter !== false) clearSelection();
  }

  function renderStrip(): void {
    const hadFocus = strip && hasFocusWithin(strip.el);
    strip?.show(selected.size);
    if (hadFocus && selected.size === 0) headerBox.focus({ preventScroll: true });
  }

  function mountStrip(host: Element): { el: HTMLElement; destroy(): void } {
    const mounted = createStrip(actions, runAction, clearSelection);
    strip?.el.remove();
    strip = mounted;
    host.append(mounted.el);
    renderStrip();
    return {
      el: mounted.el,
      destroy() {
        mounted.el.remove();
        if (strip === mounted) strip = undefined;
      },
    };
  }

  return {
    selectionColumn: () => normalizeColumn({ ...SELECTION_COLUMN, format: rowBox }),
    attach,
    mountStrip,
    getSelectedKeys: () => [...selected.keys()],
    getSelectedRows,
    clearSelection,
    selectAllInView: selectAll,
    on: events.on,
  };
}

const SELECTION_COLUMN = {
  key: "__sel__",
  label: "",
  width: "30px",
  sortable: false,
  hideable: false,
  resizable: false,
  headerClassName: "tv-ba-cb-head",
  className: "tv-ba-cb-cell",
};

/** Neither its click nor two quick ones reach the row or the header cell around it. */
function checkbox(label: string, onToggle: (checked: boolean) => void): HTMLInputElement {
  const box: HTMLInputElement = h("input", {
    type: "checkbox",
    class: "tv-ba-cb",
    "aria-label": label,
    onclick(event) {
      stop(event);
      onToggle(box.checked);
    },
    ondblclick: stop,
  });
  return box;
}

interface Strip {
  el: HTMLElement;
  /** For so many checked rows; for none it is hidden. */
  show(count: number): void;
}

function createStrip<Row>(
  actions: readonly BatchAction<Row>[],
  onRun: (action: BatchAction<Row>) => void,
  onClear: () => void,
): Strip {
  const el = h("div", { class: "tv-ba-strip", role: "group", "aria-label": "Selected rows" });
  const counter = h("span", { class: "tv-ba-count", role: "status" });
  const buttons = actions.map((action) => {
    const names = classes("tv-ba-btn quib-btn", action.danger && "tv-ba-btn-danger");
    const props = { class: names, "data-action-id": action.id, onclick: () => onRun(action) };
    return button(props, action.label);
  });
  const divided = buttons.length > 0 ? [h("span", { class: "tv-ba-divider" }), ...buttons] : [];
  const clear = button(
    { class: "tv-ba-clear", ...named("Clear Selection"), onclick: onClear },
    "×",
  );
  return {
    el,
    show(count) {
      counter.textContent = `${count} selected`;
      el.hidden = count === 0;
      if (el.hidden) el.replaceChildren();
      else if (!el.hasChildNodes()) el.append(counter, ...divided, clear);
    },
  };
}

/**
 * Adds a checkbox column to a table, and a strip of actions for the checked rows. The checked rows
 * are independent of the table's own selection.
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
  /** Returns a row's key. `index` is the row's position in `getRows()` and is the default key. */
  rowKey?(row: Row, index: number): RowKey;
  actions?: readonly BatchAction<Row>[];
}

interface BatchEvents {
  "selection-change": [{ count: number; keys: string[] }];
}

export interface BatchActions<Row> {
  /** Returns the checkbox column, which belongs first among the view's columns. */
  selectionColumn(): TableColumn<Row>;
  /** Call this once, after creating the view. */
  attach(view: TableView<Row>): void;
  mountStrip(host: Element): { el: HTMLElement; destroy(): void };
  getSelectedKeys(): string[];
  /** Returns the checked rows among `rows`, which defaults to the view's rows. */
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
  /** Maps each row to its position in `getRows()`. Cells only get the index after sorting. */
  let positions = new Map<Row, number>();
  let rowsByKey = new Map<string, Row>();
  /**
   * Checkboxes look up their keys lazily, because cells render before "rows-changed" is emitted.
   */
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
    // Without `rowKey`, a key is a position, and is valid only while the same row is there.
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
    // Without `rowKey`, a row that is not in the view has no position and therefore no key.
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

/** Creates a checkbox whose clicks and double clicks do not reach its row or header cell. */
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
  /** Shows the number of checked rows, or hides the strip if it is 0. */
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

/** A table's rows, and the one expansion under one of them. */

import { classes, h } from "../lib/dom.ts";
import { controlsOf, hasFocusWithin, keepingFocus, moveFocus } from "../lib/focus.ts";
import { fieldOf } from "../lib/records.ts";
import type { TableColumn } from "./columns.ts";
import { type Modifier, modifierOf, type SelectionMode } from "./selection.ts";

export interface ShownRow<Row> {
  row: Row;
  /** Its position from the top, as displayed. */
  index: number;
  key: string;
}

export interface BodyOptions<Row> {
  emptyText: string | (() => Node | string);
  mode: SelectionMode | undefined;
  onClick(shown: ShownRow<Row>, modifier: Modifier): void;
  onActivate(shown: ShownRow<Row>): void;
  onContextMenu(shown: ShownRow<Row>, event: MouseEvent): void;
}

export interface TableBody<Row> {
  el: HTMLElement;
  /** Replaces the rows, all at once or, where a column's function throws, not at all. */
  render(rows: ShownRow<Row>[], columns: TableColumn<Row>[], selected: ReadonlySet<string>): void;
  keys(): string[];
  lines(): HTMLElement[];
  markSelected(selected: ReadonlySet<string>): void;
  /** False where no row of that key is shown. */
  expand(key: string, node: Node): boolean;
  collapse(): void;
  expandedKey(): string | null;
}

interface Expansion {
  key: string;
  under: HTMLElement;
  el: HTMLElement;
}

/** The controls in a row that have no use for the arrow keys themselves. */
const KEYLESS = "a, button, [type=checkbox]";

export function createBody<Row>(options: BodyOptions<Row>): TableBody<Row> {
  const { mode } = options;
  const el = h("tbody", { class: "tv-tbody" });
  let lines = new Map<HTMLElement, ShownRow<Row>>();
  let span = 1;
  let expansion: Expansion | undefined;
  /** The row that had the focus last. Tab stops at it and its controls, and at no other row's. */
  let current: HTMLElement | undefined;

  // Keys are any text, quotes and all, so rows are never looked for by a selector.
  const lineOf = (wanted?: string) => [...lines].find(([, { key }]) => key === wanted)?.[0];

  function render(
    rows: ShownRow<Row>[],
    columns: TableColumn<Row>[],
    selected: ReadonlySet<string>,
  ): void {
    lines = new Map(rows.map((shown) => [line(shown, columns), shown]));
    span = Math.max(columns.length, 1);
    markSelected(selected);
    const [first] = lines.keys();
    makeCurrent(lineOf(current?.dataset.key) ?? first);
    keepingFocus(el, showLines);
  }

  /** Around the expansion: taken off the page, it would lose its focus and where it is scrolled to. */
  function showLines(): void {
    const open = expansion;
    const under = open && lineOf(open.key);
    for (const old of [...el.children]) if (old !== open?.el) old.remove();
    let next = open?.el ?? null;
    for (const tr of lines.size > 0 ? lines.keys() : [emptyRow()]) {
      el.insertBefore(tr, next);
      if (tr === under) next = null;
    }
    expansion = under && { ...open, under };
    under?.classList.add("is-expanded");
    if (under) open.el.firstElementChild?.setAttribute("colspan", String(span));
    else open?.el.remove();
  }

  function makeCurrent(tr: HTMLElement | undefined): void {
    setTabIndex(current, -1);
    current = tr;
    setTabIndex(current, 0);
  }

  function line(shown: ShownRow<Row>, columns: TableColumn<Row>[]): HTMLElement {
    const tr = h(
      "tr",
      {
        class: "tv-tr",
        "data-key": shown.key,
        tabindex: -1,
        onclick: (event) => options.onClick(shown, modifierOf(event)),
        ondblclick: () => options.onActivate(shown),
        oncontextmenu: (event) => options.onContextMenu(shown, event),
        onkeydown: (event) => takeKey(event, shown),
        onmousedown(event) {
          if (mode !== "multi" || !event.shiftKey) return;
          // A range of rows is meant, not the text in them.
          event.preventDefault();
          tr.focus({ preventScroll: true });
        },
        onfocusin: () => makeCurrent(tr),
      },
      ...columns.map((column) => cell(column, shown)),
    );
    setTabIndex(tr, -1);
    return tr;
  }

  /** The arrow keys click the row that they come to, unless Cmd or Ctrl is held. */
  function takeKey(event: KeyboardEvent, shown: ShownRow<Row>): void {
    const isOnRow = event.target === event.currentTarget;
    if (!isOnRow && !(event.target instanceof Element && event.target.matches(KEYLESS))) return;
    const modifier = modifierOf(event);
    const next = moveFocus(event, [...lines.keys()], "column");
    const reached = next && lines.get(next);
    if (reached) {
      if (mode && reached !== shown && modifier !== "meta") options.onClick(reached, modifier);
    } else if (isOnRow && event.key === " ") {
      event.preventDefault();
      options.onClick(shown, modifier ?? (mode === "multi" ? "meta" : null));
    } else if (isOnRow && event.key === "Enter") {
      event.preventDefault();
      options.onActivate(shown);
    }
  }

  function markSelected(selected: ReadonlySet<string>): void {
    if (!mode) return;
    for (const [tr, { key }] of lines) {
      tr.ariaSelected = String(tr.classList.toggle("is-selected", selected.has(key)));
    }
  }

  function expand(key: string, node: Node): boolean {
    const under = lineOf(key);
    if (!under) return false;
    collapse();
    expansion = { key, under, el: wideRow("tv-expansion-cell", node) };
    expansion.el.className = "tv-expansion-row";
    expansion.el.dataset.key = key;
    under.classList.add("is-expanded");
    under.after(expansion.el);
    return true;
  }

  function collapse(): void {
    const closed = expansion;
    expansion = undefined;
    if (closed && hasFocusWithin(closed.el)) closed.under.focus({ preventScroll: true });
    closed?.under.classList.remove("is-expanded");
    closed?.el.remove();
  }

  function emptyRow(): HTMLElement {
    const { emptyText } = options;
    return wideRow("tv-empty", typeof emptyText === "function" ? emptyText() : emptyText);
  }

  function wideRow(cellClass: string, content: Node | string): HTMLElement {
    return h("tr", {}, h("td", { class: cellClass, colspan: span }, content));
  }

  return {
    el,
    render,
    keys: () => [...lines.values()].map(({ key }) => key),
    lines: () => [...lines.keys()],
    markSelected,
    expand,
    collapse,
    expandedKey: () => expansion?.key ?? null,
  };
}

function setTabIndex(tr: HTMLElement | undefined, tabIndex: number): void {
  for (const control of tr ? controlsOf(tr) : []) control.tabIndex = tabIndex;
}

function cell<Row>(column: TableColumn<Row>, { row, index }: ShownRow<Row>): HTMLElement {
  const { className } = column;
  const names = typeof className === "function" ? className(row, index) : className;
  const raw = fieldOf(row, column.key);
  const value = column.format ? column.format(raw, row, index) : raw;
  const td = h("td", { class: classes("tv-td", names) });
  td.append(value instanceof Node ? value : String(value ?? ""));
  td.style.textAlign = column.align ?? "";
  return td;
}

/** Renders a table's rows, and the expansion that one row at a time can have under it. */

import { classes, h } from "../lib/dom.ts";
import { controlsOf, hasFocusWithin, keepingFocus, moveFocus } from "../lib/focus.ts";
import { fieldOf } from "../lib/records.ts";
import type { TableColumn } from "./columns.ts";
import { type Modifier, modifierOf, type SelectionMode } from "./selection.ts";

export interface ShownRow<Row> {
  row: Row;
  /** The row's position in display order. */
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
  /** Replaces the rows. If a column's callback throws, the old rows stay untouched. */
  render(rows: ShownRow<Row>[], columns: TableColumn<Row>[], selected: ReadonlySet<string>): void;
  keys(): string[];
  lines(): HTMLElement[];
  markSelected(selected: ReadonlySet<string>): void;
  /** Returns false if no row with that key is shown. */
  expand(key: string, node: Node): boolean;
  collapse(): void;
  expandedKey(): string | null;
}

interface Expansion {
  key: string;
  under: HTMLElement;
  el: HTMLElement;
}

/** Matches the controls in a row that do not use the arrow keys themselves. */
const KEYLESS = "a, button, [type=checkbox]";

export function createBody<Row>(options: BodyOptions<Row>): TableBody<Row> {
  const { mode } = options;
  const el = h("tbody", { class: "tv-tbody" });
  let lines = new Map<HTMLElement, ShownRow<Row>>();
  let span = 1;
  let expansion: Expansion | undefined;
  /** The row that last had the focus. Only this row and its controls are tab stops. */
  let current: HTMLElement | undefined;
  /** The row that last received a single click, or the first half of a double click. */
  let pressed: HTMLElement | undefined;

  // Keys may contain any character, including quotes, so rows are not looked up by selector.
  const lineOf = (wanted?: string) => [...lines].find(([, { key }]) => key === wanted)?.[0];

  function render(
    rows: ShownRow<Row>[],
    columns: TableColumn<Row>[],
    selected: ReadonlySet<string>,
  ): void {
    const drawn = rows.map((shown) => ({
      shown,
      cells: columns.map((column) => cell(column, shown)),
    }));
    const before = [...lines.keys()];
    const hadFocus = hasFocusWithin(el);
    span = Math.max(columns.length, 1);
    keepingFocus(el, () => {
      fillLines(drawn);
      markSelected(selected);
      showLines();
      const stays = current !== undefined && lines.has(current);
      makeCurrent(stays ? current : successorOf(current, before, [...lines.keys()]));
      // An open expansion keeps the focus, even if the current row has gone.
      if (hadFocus && !stays && !hasFocusWithin(el)) current?.focus({ preventScroll: true });
    });
  }

  /** A row keeps its element while it is shown, so that a menu or dialog can return the focus to it. */
  function fillLines(drawn: { shown: ShownRow<Row>; cells: HTMLElement[] }[]): void {
    const unused = new Map([...lines].map(([tr, { key }]) => [key, tr]));
    lines = new Map();
    for (const { shown, cells } of drawn) {
      const tr = unused.get(shown.key) ?? line(shown.key);
      unused.delete(shown.key);
      tr.replaceChildren(...cells);
      setTabIndex(tr, -1);
      lines.set(tr, shown);
    }
  }

  /**
   * Inserts the rows around the expansion, which would lose its focus and scroll position if moved.
   */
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

  function line(key: string): HTMLElement {
    const withRow = (act: (shown: ShownRow<Row>) => void) => {
      const shown = lines.get(tr);
      if (shown) act(shown);
    };
    // A double click on a button that then disappears, such as Save, ends on the row beneath it.
    const isStray = ({ detail }: MouseEvent) => detail > 1 && pressed !== tr;
    const tr: HTMLElement = h("tr", {
      class: "tv-tr",
      "data-key": key,
      tabindex: -1,
      onclick(event) {
        if (!isStray(event)) withRow((shown) => options.onClick(shown, modifierOf(event)));
      },
      ondblclick(event) {
        if (!isStray(event)) withRow(options.onActivate);
      },
      oncontextmenu: (event) => withRow((shown) => options.onContextMenu(shown, event)),
      onkeydown: (event) => withRow((shown) => takeKey(event, shown)),
      onmousedown(event) {
        if (isStray(event)) return event.preventDefault();
        pressed = tr;
        if (mode !== "multi" || !event.shiftKey) return;
        // Shift-click selects a range of rows, so it must not select their text.
        event.preventDefault();
        tr.focus({ preventScroll: true });
      },
      onfocusin: () => makeCurrent(tr),
    });
    return tr;
  }

  /** An arrow key moves to a row and selects it as a click would, unless Cmd or Ctrl is held. */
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

/** Returns the row that replaces one that is gone: the one after the nearest remaining row above. */
function successorOf(
  gone: HTMLElement | undefined,
  before: readonly HTMLElement[],
  after: readonly HTMLElement[],
): HTMLElement | undefined {
  const above = gone ? before.slice(0, before.indexOf(gone)) : [];
  const neighbour = above.findLast((tr) => tr.isConnected);
  return neighbour ? (after[after.indexOf(neighbour) + 1] ?? neighbour) : after[0];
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

/** A table's rows, and the one expansion under one of them. */

import { classes, h } from "../lib/dom.ts";
import { keepingFocus, moveFocus, setTabStop } from "../lib/focus.ts";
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
  emptyText: string;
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
  markSelected(selected: ReadonlySet<string>): void;
  /** False where no row of that key is shown. */
  expand(key: string, node: Node): boolean;
  collapse(): void;
  expandedKey(): string | null;
}

interface Expansion {
  key: string;
  node: Node;
  under: HTMLElement;
  el: HTMLElement;
}

export function createBody<Row>(options: BodyOptions<Row>): TableBody<Row> {
  const { mode } = options;
  const el = h("tbody", { class: "tv-tbody" });
  let lines = new Map<HTMLElement, ShownRow<Row>>();
  let span = 1;
  let expansion: Expansion | undefined;
  /** Tab comes back to the row that had the focus last. */
  let focusedKey: string | undefined;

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
    setTabStop([...lines.keys()], lineOf(focusedKey));
    keepingFocus(el, () => {
      const drawn = document.createDocumentFragment();
      for (const tr of lines.keys()) drawn.append(tr);
      el.replaceChildren(rows.length > 0 ? drawn : wideRow("tv-empty", options.emptyText));
      if (expansion && !expand(expansion.key, expansion.node)) expansion = undefined;
    });
  }

  function line(shown: ShownRow<Row>, columns: TableColumn<Row>[]): HTMLElement {
    const tr = h(
      "tr",
      {
        class: "tv-tr",
        "data-key": shown.key,
        onclick: (event) => options.onClick(shown, modifierOf(event)),
        ondblclick: () => options.onActivate(shown),
        oncontextmenu: (event) => options.onContextMenu(shown, event),
        onkeydown: (event) => event.target === tr && takeKey(event, shown),
        onmousedown(event) {
          if (mode !== "multi" || !event.shiftKey) return;
          // A range of rows is meant, not the text in them.
          event.preventDefault();
          tr.focus({ preventScroll: true });
        },
        onfocus() {
          focusedKey = shown.key;
          setTabStop([...lines.keys()], tr);
        },
      },
      ...columns.map((column) => cell(column, shown)),
    );
    return tr;
  }

  /** The arrow keys click the row that they come to, unless Cmd or Ctrl is held. */
  function takeKey(event: KeyboardEvent, shown: ShownRow<Row>): void {
    const modifier = modifierOf(event);
    const next = moveFocus(event, [...lines.keys()], "column");
    const reached = next && lines.get(next);
    if (reached) {
      if (mode && modifier !== "meta") options.onClick(reached, modifier);
    } else if (event.key === " ") {
      event.preventDefault();
      options.onClick(shown, modifier ?? (mode === "multi" ? "meta" : null));
    } else if (event.key === "Enter") {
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
    expansion = { key, node, under, el: wideRow("tv-expansion-cell", node) };
    expansion.el.className = "tv-expansion-row";
    expansion.el.dataset.key = key;
    under.classList.add("is-expanded");
    under.after(expansion.el);
    return true;
  }

  function collapse(): void {
    const closed = expansion;
    expansion = undefined;
    if (closed?.el.contains(document.activeElement)) closed.under.focus({ preventScroll: true });
    closed?.under.classList.remove("is-expanded");
    closed?.el.remove();
  }

  function wideRow(cellClass: string, content: Node | string): HTMLElement {
    return h("tr", {}, h("td", { class: cellClass, colspan: span }, content));
  }

  return {
    el,
    render,
    keys: () => [...lines.values()].map(({ key }) => key),
    markSelected,
    expand,
    collapse,
    expandedKey: () => expansion?.key ?? null,
  };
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

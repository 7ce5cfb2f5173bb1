/** The widths that the user gave a table's columns: kept in local storage, changed at a column's edge. */

import { clamp } from "../lib/clamp.ts";
import { h, stop } from "../lib/dom.ts";
import { startDrag } from "../lib/drag.ts";
import { readMapPref, writeJsonPref } from "../lib/prefs.ts";
import { isPresent } from "../lib/records.ts";
import { MIN_COLUMN_WIDTH } from "./columns.ts";

export interface ColumnResize {
  /** Null where all columns were reset. */
  key: string | null;
  width: number | null;
  /** Absent after a drag. */
  reset?: boolean;
}

/** What the widths need to know of a column. */
interface Sized {
  key: string;
  width?: number | string;
  minWidth: number;
  maxWidth?: number;
}

export interface ColumnWidths {
  colgroup: HTMLElement;
  /** Draws the column group for the columns that are shown. */
  render(columns: Sized[]): void;
  get(): Record<string, number>;
  /** Without a width, the column goes back to its configured one. */
  set(column: Sized, px: number | null | undefined): void;
  reset(): void;
  /** The width from which the user's change of it starts. */
  current(column: Sized, cell: HTMLElement): number;
  /** The strip at the right edge of the column's header cell. */
  resizeHandle(column: Sized, cell: HTMLElement): HTMLElement;
  destroy(): void;
}

const MAX_COLUMN_WIDTH = 2000;

export function createColumnWidths(
  storageKey: string | null | undefined,
  onResize: (resize: ColumnResize) => void,
): ColumnWidths {
  const colgroup = h("colgroup", { class: "tv-colgroup" });
  const widths = loadWidths(storageKey);
  let shown: Sized[] = [];
  let breakOffDrag: (() => void) | undefined;

  function render(columns: Sized[]): void {
    shown = columns;
    colgroup.replaceChildren(...columns.map(({ key, width }) => col(widths.get(key) ?? width)));
    const given = columns.map(
      (column) => widths.get(column.key) ?? column.width ?? column.minWidth,
    );
    colgroup.parentElement?.style.setProperty("min-width", `${leastTableWidth(given)}px`);
  }

  function commit(resize: ColumnResize): void {
    render(shown);
    if (storageKey) writeJsonPref(storageKey, Object.fromEntries(widths));
    onResize(resize);
  }

  function resize({ key, minWidth, maxWidth }: Sized, px: number): void {
    widths.set(key, clampColumnWidth(px, minWidth, maxWidth));
  }

  function set(column: Sized, px: number | null | undefined): void {
    const { key } = column;
    if (isPresent(px)) resize(column, px);
    else widths.delete(key);
    commit({ key, width: widths.get(key) ?? null, reset: !isPresent(px) });
  }

  // Where all columns have a width the table stretches them, and from the drawn one it would jump.
  function current({ key, width }: Sized, cell: HTMLElement): number {
    return widths.get(key) ?? parseCssWidth(width) ?? cell.getBoundingClientRect().width;
  }

  function resizeHandle(column: Sized, cell: HTMLElement): HTMLElement {
    const handle = h("span", {
      class: "tv-col-resize",
      "aria-hidden": "true",
      onclick: stop,
      ondblclick(event) {
        stop(event);
        set(column, null);
      },
      onpointerdown(press) {
        stop(press);
        const width = current(column, cell);
        breakOffDrag?.();
        breakOffDrag = startDrag(press, handle, {
          bodyClasses: ["tv-col-resizing"],
          onMove({ clientX }) {
            resize(column, width + clientX - press.clientX);
            render(shown);
          },
          onEnd: () => commit({ key: column.key, width: widths.get(column.key) ?? null }),
        });
      },
    });
    return handle;
  }

  return {
    colgroup,
    render,
    get: () => Object.fromEntries(widths),
    set,
    reset() {
      widths.clear();
      commit({ key: null, width: null, reset: true });
    },
    current,
    resizeHandle,
    destroy: () => breakOffDrag?.(),
  };
}

export function clampColumnWidth(n: unknown, min?: number | null, max?: number | null): number {
  const least = typeof min === "number" ? min : MIN_COLUMN_WIDTH;
  return clamp(n, least, typeof max === "number" ? max : MAX_COLUMN_WIDTH);
}

/** A configured width in pixels; null for one that only the layout knows. */
export function parseCssWidth(
  width: number | string | null | undefined,
  container?: number,
): number | null {
  if (typeof width === "number") return width;
  const [, digits, unit] = /^(\d+(?:\.\d+)?)(px|%)?$/.exec(width?.trim() ?? "") ?? [];
  if (digits === undefined) return null;
  if (unit !== "%") return Number(digits);
  return isPresent(container) ? (Number(digits) / 100) * container : null;
}

/** Widths of columns that this table lacks are kept: another version may have them. */
function loadWidths(storageKey: string | null | undefined): Map<string, number> {
  const widths = new Map<string, number>();
  for (const [key, width] of readMapPref(storageKey)) {
    if (typeof width === "number" && width > 0) widths.set(key, width);
  }
  return widths;
}

/** In less, the columns without a width would be left no room at all. */
function leastTableWidth(widths: (number | string)[]): number {
  const totalAt = (table: number) =>
    widths.reduce<number>((sum, width) => sum + (parseCssWidth(width, table) ?? 0), 0);
  const share = totalAt(1) - totalAt(0);
  return share < 0.9 ? Math.ceil(totalAt(0) / (1 - share)) : 0;
}

function col(width: number | string | undefined): HTMLElement {
  const element = h("col");
  element.style.width = typeof width === "number" ? `${width}px` : (width ?? "");
  return element;
}

/** Lets the user resize a table's columns, and keeps the widths in local storage. */

import { clamp } from "../lib/clamp.ts";
import { h, stop } from "../lib/dom.ts";
import { startDrag } from "../lib/drag.ts";
import { readMapPref, writeJsonPref } from "../lib/prefs.ts";
import { isPresent } from "../lib/records.ts";
import { MIN_COLUMN_WIDTH } from "./columns.ts";

export interface ColumnResize {
  /** The key is null if all columns were reset. */
  key: string | null;
  width: number | null;
  /** This is true for a reset, and undefined after a drag. */
  reset?: boolean;
}

/** The fields of a column that sizing depends on. */
interface Sized {
  key: string;
  width?: number | string;
  minWidth: number;
  maxWidth?: number;
}

export interface ColumnWidths {
  colgroup: HTMLElement;
  /** Renders the `colgroup` for the visible columns. */
  render(columns: Sized[]): void;
  get(): Record<string, number>;
  /** Without a width, the column goes back to its configured one. */
  set(column: Sized, px: number | null | undefined): void;
  reset(): void;
  /** Returns the width that a drag or keyboard resize starts from. */
  current(column: Sized, cell: HTMLElement): number;
  /** Creates the drag handle for the right edge of the column's header cell. */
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
    const style = colgroup.parentElement?.style;
    style?.setProperty("min-width", `${leastTableWidth(given)}px`);
    // A view that lays its rows out as grids reads the columns' widths from these properties.
    for (const [index, width] of given.entries()) {
      style?.setProperty(`--tv-track-${index + 1}`, gridTrack(width));
    }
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

  // The measured width is the last resort. If all columns have a width, the table stretches them,
  // and a resize that started from the measured width would jump.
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

/** Converts a configured width to pixels. Returns null if it depends on the layout. */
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

/** Returns the table's minimum width, below which columns without a width would be squeezed out. */
function leastTableWidth(widths: (number | string)[]): number {
  const totalAt = (table: number) =>
    widths.reduce<number>((sum, width) => sum + (parseCssWidth(width, table) ?? 0), 0);
  const share = totalAt(1) - totalAt(0);
  return share < 0.9 ? Math.ceil(totalAt(0) / (1 - share)) : 0;
}

/** As in a fixed table, a percentage gives way first, and spare room is shared out by width. */
function gridTrack(width: number | string): string {
  const px = parseCssWidth(width);
  return px === null ? `minmax(0, ${width})` : `minmax(${px}px, ${px}fr)`;
}

function col(width: number | string | undefined): HTMLElement {
  const element = h("col");
  element.style.width = typeof width === "number" ? `${width}px` : (width ?? "");
  return element;
}

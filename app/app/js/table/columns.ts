/** A table's columns, and the order that they give its rows. */

import type { IconSource } from "../lib/icons.ts";
import { fieldOf, isPresent } from "../lib/records.ts";

export type Comparator<Row> = (a: Row, b: Row, key: string) => number;

export interface ColumnDefinition<Row> {
  /** The field of a row that the column shows, and its name everywhere else. */
  key: string;
  label?: string;
  /** Pixels, or a CSS length such as "40%". Columns without one share what is left. */
  width?: number | string;
  align?: "left" | "center" | "right";
  sortable?: boolean | Comparator<Row>;
  /** What the rows are sorted by, where that is not the field of the key. */
  sortValue?(row: Row): unknown;
  /** A node is shown as it is, anything else as plain text. */
  format?(value: unknown, row: Row, index: number): unknown;
  /** Of the body's cells. */
  className?: string | ((row: Row, index: number) => string | undefined);
  headerClassName?: string;
  hidden?: boolean;
  /** Whether the column picker offers it. */
  hideable?: boolean;
  resizable?: boolean;
  minWidth?: number;
  maxWidth?: number;
  /** For the column picker. */
  icon?: IconSource;
}

type Defaulted = "label" | "sortable" | "hidden" | "hideable" | "resizable" | "minWidth";

export type TableColumn<Row> = ColumnDefinition<Row> &
  Required<Pick<ColumnDefinition<Row>, Defaulted>>;

export interface TableSort {
  key: string;
  dir: "asc" | "desc";
}

export const MIN_COLUMN_WIDTH = 40;

const collator = new Intl.Collator();

export function normalizeColumn<Row>(definition: ColumnDefinition<Row>): TableColumn<Row> {
  const { key, sortable, minWidth } = definition;
  return {
    key,
    label: definition.label ?? key,
    width: definition.width,
    align: definition.align,
    sortable: sortable === false ? false : sortable || true,
    sortValue: definition.sortValue,
    format: definition.format,
    className: definition.className,
    headerClassName: definition.headerClassName,
    hidden: definition.hidden === true,
    hideable: definition.hideable !== false,
    resizable: definition.resizable !== false,
    minWidth: typeof minWidth === "number" ? minWidth : MIN_COLUMN_WIDTH,
    maxWidth: definition.maxWidth,
    icon: definition.icon,
  };
}

/**
 * A sorted copy, in which equal rows keep their order in both directions. Where the sort names no
 * column that sorts, the very list that was given.
 */
export function sortRows<Row>(
  rows: Row[],
  columns: readonly ColumnDefinition<Row>[],
  sort: TableSort | null | undefined,
): Row[] {
  const column = columns.find(({ key }) => key === sort?.key);
  if (!sort || !column || column.sortable === false) return rows;
  const { key, sortable, sortValue = (row) => fieldOf(row, key) } = column;
  const factor = sort.dir === "desc" ? -1 : 1;
  if (typeof sortable === "function") return rows.toSorted((a, b) => factor * sortable(a, b, key));
  return sortByValue(rows, sortValue, factor);
}

/** Rows without the field first; then numbers by size, and all else as text in the reader's order. */
export function defaultCmp(a: unknown, b: unknown, key: string): number {
  return compareValues(fieldOf(a, key), fieldOf(b, key));
}

/** Days, names and amounts come again and again, so only the different values are compared. */
function sortByValue<Row>(rows: Row[], read: (row: Row) => unknown, factor: number): Row[] {
  const values = rows.map((row) => read(row) ?? null);
  const different = [...new Set(values)].sort((a, b) => factor * compareValues(a, b));
  const equals = new Map<unknown, Row[]>();
  const groups: Row[][] = [];
  different.forEach((value, index) => {
    if (index === 0 || compareValues(different[index - 1], value) !== 0) groups.push([]);
    equals.set(value, groups.at(-1) ?? []);
  });
  rows.forEach((row, index) => void equals.get(values[index])?.push(row));
  return groups.flat();
}

function compareValues(a: unknown, b: unknown): number {
  if (!isPresent(a)) return isPresent(b) ? -1 : 0;
  if (!isPresent(b)) return 1;
  if (typeof a === "number" && typeof b === "number") return a - b;
  return collator.compare(String(a), String(b));
}

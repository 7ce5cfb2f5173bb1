/** Defines a table's columns and sorts its rows by them. */

import type { IconSource } from "../lib/icons.ts";
import { fieldOf, isPresent } from "../lib/records.ts";

export type Comparator<Row> = (a: Row, b: Row, key: string) => number;

export interface ColumnDefinition<Row> {
  /** The row field that the column shows. It also identifies the column. */
  key: string;
  label?: string;
  /** Pixels, or a CSS length such as "40%". Columns without one share what is left. */
  width?: number | string;
  align?: "left" | "center" | "right";
  sortable?: boolean | Comparator<Row>;
  /** Returns the value to sort by. Defaults to the field named by `key`. */
  sortValue?(row: Row): unknown;
  /** Returns the cell's content. A node is shown as it is, and anything else as plain text. */
  format?(value: unknown, row: Row, index: number): unknown;
  /** The class of the column's body cells. */
  className?: string | ((row: Row, index: number) => string | undefined);
  headerClassName?: string;
  hidden?: boolean;
  /** Whether the column picker offers it. */
  hideable?: boolean;
  resizable?: boolean;
  minWidth?: number;
  maxWidth?: number;
  /** The icon that the column picker shows. */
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
 * Returns a sorted copy; the sort is stable in both directions. If `sort` names no sortable column,
 * it returns `rows` itself.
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

/**
 * Sorts missing values first, numbers numerically, and anything else as text in the user's locale.
 */
export function defaultCmp(a: unknown, b: unknown, key: string): number {
  return compareValues(fieldOf(a, key), fieldOf(b, key));
}

/** Sorts only the distinct values, because days, names and amounts repeat often. */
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

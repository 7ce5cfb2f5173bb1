import { groupBy } from "./lib/lists.ts";
import { createDateReader } from "./row-fields.ts";

export interface RowsOfDate<Row> {
  date: Date;
  rows: Row[];
}

/**
 * Groups the rows that have a readable date, keeping their order. There are far fewer dates than
 * rows, so the groups are much quicker to sort and to search.
 */
export function rowsByDate<Row extends { date?: unknown }>(all: readonly Row[]): RowsOfDate<Row>[] {
  return [...groupBy(all, createDateReader())].flatMap(([date, rows]) =>
    date ? { date, rows } : [],
  );
}

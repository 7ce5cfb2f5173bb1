/**
 * An edited payment must still match its line in the next statement. The first edit of its date,
 * amount or bank text therefore keeps the imported values on the row, and the duplicate check
 * counts the row by those.
 *
 * The check reads the `dedup` index one day at a time, and an edit can move a row to another day or
 * out of the index. One record of `schema_meta` says where such rows are.
 */

import { isRecord } from "@quibra/common";
import { idbGet } from "./connection.ts";

export interface DuplicateKey {
  date?: string | null;
  amount?: number | null;
  raw?: string | null;
}

export interface KeyedRow extends DuplicateKey {
  id: number;
  imported?: DuplicateKey;
}

/** Entries remain after their rows move again or are deleted. That costs only an extra read. */
export interface MovedRows {
  /** The days that hold rows which were imported under another date. */
  days: string[];
  /** The edited rows that the index does not hold, because they lack a part of its key. */
  ids: number[];
}

const MOVED_ROWS = "moved_rows";

/** Returns the values that the row had in its statement. */
export function importedKey(row: KeyedRow): DuplicateKey {
  return isRecord(row.imported) ? row.imported : row;
}

/** Returns the edited row, with the imported values if this edit or an earlier one changed them. */
export function keepImportedKey<Row extends KeyedRow>(before: Row, after: Row): Row {
  const { date, amount, raw } = importedKey(before);
  const isUnchanged = date === after.date && amount === after.amount && raw === after.raw;
  return isUnchanged && !before.imported ? after : { ...after, imported: { date, amount, raw } };
}

export async function readMovedRows(meta: IDBObjectStore): Promise<MovedRows> {
  return (await idbGet<MovedRows>(meta, MOVED_ROWS)) ?? { days: [], ids: [] };
}

/** Call this in the transaction that stores the edited rows. */
export async function addMovedRows(meta: IDBObjectStore, rows: readonly KeyedRow[]): Promise<void> {
  const moved = rows.filter(hasMoved);
  if (moved.length > 0) putMovedRows(meta, moved, await readMovedRows(meta));
}

/** Rebuilds the record for a store that will hold only these rows. */
export function resetMovedRows(meta: IDBObjectStore, rows: readonly object[] = []): void {
  const moved = (rows as readonly KeyedRow[]).filter(hasMoved);
  if (moved.length > 0) putMovedRows(meta, moved, { days: [], ids: [] });
  else meta.delete(MOVED_ROWS);
}

function putMovedRows(meta: IDBObjectStore, rows: readonly KeyedRow[], known: MovedRows): void {
  const days = new Set(known.days);
  const ids = new Set(known.ids);
  for (const row of rows) {
    if (isIndexed(row)) days.add(row.date);
    // A hand-written backup may leave it to the store to assign ids.
    else if (typeof row.id === "number") ids.add(row.id);
  }
  meta.put({ key: MOVED_ROWS, days: [...days], ids: [...ids] });
}

function hasMoved(row: KeyedRow): boolean {
  return isRecord(row.imported) && (row.imported.date !== row.date || !isIndexed(row));
}

function isIndexed(row: KeyedRow): row is KeyedRow & { date: string } {
  return typeof row.date === "string" && Number.isFinite(row.amount) && typeof row.raw === "string";
}

/** What the lists of Documents and dovets do with their records, apart from any screen. */

import { textOf, textsOf } from "#js/lib/records.ts";
import { descending } from "#js/lib/text.ts";
import type { FilterDim } from "#js/table/predicates.ts";

/** The fields that both lists show. A row is for display only and is never stored. */
export interface WorkbenchRow {
  id: string;
  code: string;
  title: string;
  body: string;
  tags: string[];
  updatedAt: string;
}

type StoredRecord = { id: string } & { [Name in keyof WorkbenchRow]?: unknown };

/** Reads the common fields of a record, which may hold anything if it came from a backup. */
export function commonFieldsOf(record: StoredRecord): WorkbenchRow {
  return {
    id: record.id,
    code: textOf(record.code),
    title: textOf(record.title),
    body: textOf(record.body),
    tags: textsOf(record.tags),
    updatedAt: textOf(record.updatedAt),
  };
}

export function shownTitle({ title }: Pick<WorkbenchRow, "title">): string {
  return title || "(untitled)";
}

export function newestFirst<Row extends WorkbenchRow>(rows: readonly Row[]): Row[] {
  return rows.toSorted((a, b) => descending(a.updatedAt, b.updatedAt));
}

/** Turns "a, #b,, c" into `["a", "b", "c"]`. The order and any repeats are kept. */
export function parseCommaList(text: string): string[] {
  return text
    .split(",")
    .map((piece) => piece.trim().replace(/^#/, ""))
    .filter(Boolean);
}

export function formatCommaList(items: readonly string[]): string {
  return items.join(", ");
}

/** Defines a filter dimension whose values the user types. */
export function textDim<Row>(
  label: string,
  icon: string,
  accessor: (row: Row) => string,
): FilterDim<Row> {
  return { label, icon, accessor, type: "string", picker: "text" };
}

/** Rejects if the write found no record, as after a restore, so that it does not pass for saved. */
export async function stillStored<Stored>(write: Promise<Stored | null>): Promise<Stored> {
  const stored = await write;
  if (!stored) throw new Error("This record no longer exists.");
  return stored;
}

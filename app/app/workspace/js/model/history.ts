/** The entries of the undo and redo histories, and how stored ones are read. */

import { isRecord } from "@quibra/common";
import type { BatchChanges, BatchSnapshot } from "#js/batch-changes.ts";
import type { UndoEntry } from "#js/store.ts";
import { parseCondition, type TableFilterCondition } from "./conditions.ts";

/** What is needed to undo and redo each type of change. */
export interface Snapshots {
  IMPORT_CSV: { accountName: string; addedIds: readonly number[]; addedCount: number };
  BULK_TAG: TagSnapshot;
  REMOVE_TAG: TagSnapshot;
  BULK_CAT: {
    cat: string;
    sub: string;
    txIds: readonly number[];
    /** From `categoriesOf`, called before the edit. */
    oldValues: readonly CategoryEntry[];
  };
  BULK_EDIT: {
    txIds: readonly number[];
    oldValues: readonly BatchSnapshot[];
    changes: BatchChanges;
  };
  SEARCH_REPLACE: {
    txIds: readonly number[];
    oldValues: readonly BatchSnapshot[];
    /** From `valuesOf`, called after the tool's last change. */
    newValues: readonly BatchSnapshot[];
  };
  BULK_DELETE: { txIds: readonly number[]; removed: readonly object[] };
  TOGGLE_COLUMN: { key: string; wasHidden: boolean };
  RESIZE_COLUMN: WidthSnapshot;
  AUTOFIT_COLUMN: WidthSnapshot;
  FIT_COLUMNS: { before: readonly HeaderWidth[]; after: readonly HeaderWidth[] };
  ADD_FILTER: { condition: TableFilterCondition };
  REMOVE_FILTER: { condition: TableFilterCondition };
}

export type EntryType = keyof Snapshots;

export interface HistoryEntry<Type extends EntryType = EntryType> extends UndoEntry {
  type: Type;
  snapshot: Snapshots[Type];
}

export interface CategoryEntry {
  id: number;
  cat: string;
  sub: string;
  /** Without this field the row counts as reviewed, because the user has chosen its category. */
  needsReview?: boolean;
}

interface TagSnapshot {
  tag: string;
  txIds: readonly number[];
}

interface WidthSnapshot {
  key: string;
  /** A CSS width, such as "120px", or "" for none. */
  beforeWidth: string;
  afterWidth: string;
}

export interface HeaderWidth {
  /** The position of the header cell. */
  index: number;
  widthStyle: string;
  widthPct: string;
}

type Check = (value: unknown) => boolean;

const isText: Check = (value) => typeof value === "string";
const isFlag: Check = (value) => typeof value === "boolean";
const isNumber: Check = Number.isFinite;
const isCondition: Check = (value) => parseCondition(value) !== undefined;
const listOf = (check: Check): Check => {
  return (value) => Array.isArray(value) && value.every(check);
};
const fields = (checks: Record<string, Check>): Check => {
  return (value) =>
    isRecord(value) && Object.entries(checks).every(([name, check]) => check(value[name]));
};

const isIds = listOf(isNumber);
const isTagging = fields({ tag: isText, txIds: isIds });
const isResizing = fields({ key: isText, beforeWidth: isText, afterWidth: isText });
/** Their other fields are those of stored rows, which can hold anything. */
const isRows = listOf(fields({ id: isNumber }));
const isWidths = listOf(fields({ index: isNumber, widthStyle: isText }));

const CHECKS: Record<EntryType, Check> = {
  IMPORT_CSV: fields({ addedIds: isIds }),
  BULK_TAG: isTagging,
  REMOVE_TAG: isTagging,
  BULK_CAT: fields({ cat: isText, sub: isText, txIds: isIds, oldValues: isRows }),
  BULK_EDIT: fields({ txIds: isIds, oldValues: isRows, changes: isRecord }),
  SEARCH_REPLACE: fields({ oldValues: isRows, newValues: isRows }),
  BULK_DELETE: isRecord,
  TOGGLE_COLUMN: fields({ key: isText, wasHidden: isFlag }),
  RESIZE_COLUMN: isResizing,
  AUTOFIT_COLUMN: isResizing,
  FIT_COLUMNS: fields({ before: isWidths, after: isWidths }),
  ADD_FILTER: fields({ condition: isCondition }),
  REMOVE_FILTER: fields({ condition: isCondition }),
};

/** Tells whether an entry that was read from the store can be undone and redone. */
export function isHistoryEntry(entry: UndoEntry): entry is HistoryEntry {
  const { type, description, snapshot } = entry;
  return (
    isText(type) &&
    isText(description) &&
    Object.hasOwn(CHECKS, type) &&
    CHECKS[type as EntryType](snapshot)
  );
}

/** Returns the conditions that the entries bring back when they are undone or redone. */
export function conditionsOf(entries: readonly HistoryEntry[]): TableFilterCondition[] {
  return entries.flatMap(({ snapshot }) => ("condition" in snapshot ? [snapshot.condition] : []));
}

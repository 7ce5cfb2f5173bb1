/**
 * Undo and redo. An entry changes its stack and the screen at the press, so that presses in quick
 * succession each find their own entry. The writes follow in the order of the presses.
 */

import { closeAllDropdowns } from "../kit/dropdown.ts";
import type { EntryType, HistoryEntry, Snapshots } from "../model/history.ts";
import { addNotification } from "../state/notices.ts";
import { COLUMN_APPLIERS } from "./columns.ts";
import { addCondition, removeTblCondition } from "./conditions.ts";
import { deleteRows, editBatch, editCategory, editTags, restoreRows } from "./edits.ts";
import { _redoStack, _undoStack, historyChanged, removeEntry } from "./history.ts";
import { loadData } from "./load.ts";

/** Gives false, or a promise of it, if the change could not be stored. */
type Applier<Snapshot> = (snapshot: Snapshot) => unknown;

const APPLIERS: {
  [Type in EntryType]: { undo: Applier<Snapshots[Type]>; redo: Applier<Snapshots[Type]> };
} = {
  IMPORT_CSV: { undo: ({ addedIds }) => removeImport(addedIds), redo() {} },
  BULK_TAG: {
    undo: ({ txIds, tag }) => editTags(txIds, tag, "remove"),
    redo: ({ txIds, tag }) => editTags(txIds, tag, "add"),
  },
  REMOVE_TAG: {
    undo: ({ txIds, tag }) => editTags(txIds, tag, "add"),
    redo: ({ txIds, tag }) => editTags(txIds, tag, "remove"),
  },
  BULK_CAT: {
    undo: ({ oldValues }) => editCategory(oldValues),
    redo: ({ txIds, cat, sub }) => editCategory(txIds.map((id) => ({ id, cat, sub }))),
  },
  BULK_EDIT: {
    undo: ({ oldValues }) => restoreRows(oldValues),
    redo: async ({ txIds, changes }) => (await editBatch(txIds, changes)) !== undefined,
  },
  SEARCH_REPLACE: {
    undo: ({ oldValues }) => restoreRows(oldValues),
    redo: ({ newValues }) => restoreRows(newValues),
  },
  BULK_DELETE: {
    undo: () => void addNotification({ title: "Deleted transactions cannot be brought back." }),
    redo() {},
  },
  ...COLUMN_APPLIERS,
  ADD_FILTER: {
    undo: ({ condition }) => removeTblCondition(condition.id),
    redo: ({ condition }) => addCondition(condition),
  },
  REMOVE_FILTER: {
    undo: ({ condition }) => addCondition(condition),
    redo: ({ condition }) => removeTblCondition(condition.id),
  },
};

export async function undoAction(): Promise<void> {
  const entry = _undoStack.pop();
  if (!entry) return;
  // An undone import cannot be redone, because its rows are gone.
  if (entry.type !== "IMPORT_CSV") _redoStack.push(entry);
  historyChanged();
  if ((await applyUndo(entry)) === false) giveBack(entry, _undoStack, _redoStack);
}

export async function redoAction(): Promise<void> {
  const entry = _redoStack.pop();
  if (!entry) return;
  _undoStack.push(entry);
  historyChanged();
  if ((await applyRedo(entry)) === false) giveBack(entry, _redoStack, _undoStack);
}

/** Undoes the entry at this position, counted from the oldest, and all newer ones. */
export async function undoToIndex(index: number): Promise<void> {
  closeAllDropdowns();
  await Promise.all(_undoStack.slice(index).map(undoAction));
}

export async function redoToIndex(index: number): Promise<void> {
  closeAllDropdowns();
  await Promise.all(_redoStack.slice(index).map(redoAction));
}

export function applyUndo(entry: HistoryEntry): unknown {
  const undo = APPLIERS[entry.type].undo as Applier<unknown>;
  return undo(entry.snapshot);
}

export function applyRedo(entry: HistoryEntry): unknown {
  const redo = APPLIERS[entry.type].redo as Applier<unknown>;
  return redo(entry.snapshot);
}

async function removeImport(addedIds: readonly number[]): Promise<boolean> {
  const isDeleted = await deleteRows(addedIds);
  if (isDeleted) await loadData();
  return isDeleted;
}

/** Returns an entry whose change was not stored to its place. Both stacks are in order of time. */
function giveBack(entry: HistoryEntry, from: HistoryEntry[], to: HistoryEntry[]): void {
  removeEntry(to, entry);
  const isAbove =
    from === _undoStack
      ? (other: HistoryEntry) => other.timestamp > entry.timestamp
      : (other: HistoryEntry) => other.timestamp < entry.timestamp;
  const place = from.findIndex(isAbove);
  from.splice(place < 0 ? from.length : place, 0, entry);
  historyChanged();
}

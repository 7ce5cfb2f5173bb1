/**
 * The histories of the user's changes. They are kept in memory and mirrored in the store, so that a
 * change can still be undone after a restart. What undoing does is in `undo.ts`.
 */

import { createQueue } from "@quibra/common";
import { changeStacks, type StackChange } from "#js/store/undo-stacks.ts";
import { getStack, type StackName, type UndoEntry } from "#js/store.ts";
import {
  conditionsOf,
  type EntryType,
  type HistoryEntry,
  isHistoryEntry,
  type Snapshots,
} from "../model/history.ts";
import { events } from "../state/events.ts";
import { goOnAbove } from "./conditions.ts";

export type { HeaderWidth, Snapshots } from "../model/history.ts";

/** Newest last. The newest of the redo stack is the one that was undone last. */
export const _undoStack: HistoryEntry[] = [];
export const _redoStack: HistoryEntry[] = [];

/** What the store holds, as far as this page has read and written it. */
const stored: Record<StackName, UndoEntry[]> = { undo_stack: [], redo_stack: [] };
const inTurn = createQueue();

/**
 * Records a change that can be taken back. For a change of rows, pass the promise of the edit too:
 * the entry is withdrawn if the edit could not be stored.
 *
 *     const oldValues = categoriesOf(txIds);
 *     const stored = editCategory(txIds.map((id) => ({ id, cat, sub })));
 *     recordAction("BULK_CAT", description, { cat, sub, txIds, oldValues }, stored);
 */
export function recordAction<Type extends EntryType>(
  type: Type,
  description: string,
  snapshot: Snapshots[Type],
  isStored?: Promise<unknown>,
): void {
  const timestamp = new Date().toISOString();
  const entry = { type, description, timestamp, snapshot } as HistoryEntry;
  _undoStack.push(entry);
  _redoStack.length = 0;
  historyChanged();
  void isStored?.then((isDone) => {
    if (isDone) return;
    for (const stack of [_undoStack, _redoStack]) removeEntry(stack, entry);
    historyChanged();
  });
}

export function removeEntry(stack: HistoryEntry[], entry: HistoryEntry): void {
  const index = stack.indexOf(entry);
  if (index >= 0) stack.splice(index, 1);
}

/** Reads both stored histories. Entries that cannot be undone, because they are damaged, are dropped. */
export function loadHistoryStacks(): Promise<void> {
  return inTurn(async () => {
    const undo: UndoEntry[] = await getStack("undo_stack");
    const redo: UndoEntry[] = await getStack("redo_stack");
    const recordedMeanwhile = _undoStack.filter((entry) => !stored.undo_stack.includes(entry));
    _undoStack.splice(0, Infinity, ...undo.filter(isHistoryEntry), ...recordedMeanwhile);
    const isOutdated = recordedMeanwhile.length > 0;
    _redoStack.splice(0, Infinity, ...(isOutdated ? [] : redo.filter(isHistoryEntry)));
    stored.undo_stack = undo;
    stored.redo_stack = redo;
    goOnAbove(conditionsOf([..._undoStack, ..._redoStack]));
    events.emit("history");
  });
}

/** Call this after every change of the stacks. */
export function historyChanged(): void {
  events.emit("history");
  void inTurn(mirror).catch((error) => console.warn("[History] Not stored:", error));
}

/** Makes the stored stacks equal to those in memory. */
async function mirror(): Promise<void> {
  const next = { undo_stack: [..._undoStack], redo_stack: [..._redoStack] };
  const undo = difference(stored.undo_stack, next.undo_stack);
  const redo = difference(stored.redo_stack, next.redo_stack);
  if ([undo, redo].every(({ drop, push }) => drop === 0 && push.length === 0)) return;
  await changeStacks({ undo_stack: undo, redo_stack: redo });
  Object.assign(stored, next);
}

function difference(from: readonly UndoEntry[], to: readonly UndoEntry[]): StackChange {
  const firstChange = from.findIndex((entry, index) => entry !== to[index]);
  const kept = firstChange < 0 ? from.length : firstChange;
  return { drop: from.length - kept, push: to.slice(kept) };
}

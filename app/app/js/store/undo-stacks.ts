/** Stores the undo and redo stacks, so that they survive a restart. */

import { requestResult } from "../lib/idb.ts";
import { idbAdd, idbGetAll, read, write } from "./connection.ts";

export type StackName = "undo_stack" | "redo_stack";

export interface UndoEntry {
  /** The kind of action, such as "BULK_EDIT". */
  type: string;
  description: string;
  timestamp: string;
  /** The data needed to undo the action. Its shape depends on `type`. */
  snapshot: unknown;
}

export interface StoredUndoEntry extends UndoEntry {
  /** Every push assigns a new id, so the latest entry has the highest. */
  id: number;
}

/** Returns the entries, oldest first. */
export function getStack(name: StackName): Promise<StoredUndoEntry[]> {
  return read([name], idbGetAll<StoredUndoEntry>);
}

/** Returns the entry's new id. */
export function pushStack(name: StackName, entry: UndoEntry & { id?: number }): Promise<number> {
  const { id, ...record } = entry;
  return write([name], (stack) => idbAdd<number>(stack, record));
}

/** Removes the latest entry and returns it. */
export function popStack(name: StackName): Promise<StoredUndoEntry | undefined> {
  return write([name], async (stack) => {
    const latest = await requestResult(stack.openCursor(null, "prev"));
    latest?.delete();
    return latest?.value;
  });
}

export async function clearStack(name: StackName): Promise<void> {
  await write([name], (stack) => stack.clear());
}

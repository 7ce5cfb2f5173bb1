/** The actions that can be undone, and those that can be done again. They outlast a restart. */

import { requestResult } from "../lib/idb.ts";
import { idbAdd, idbGetAll, read, write } from "./connection.ts";

export type StackName = "undo_stack" | "redo_stack";

export interface UndoEntry {
  /** The kind of action, such as "BULK_EDIT". */
  type: string;
  description: string;
  timestamp: string;
  /** What undoing it needs; its shape depends on `type`. */
  snapshot: unknown;
}

export interface StoredUndoEntry extends UndoEntry {
  /** New at every push; the highest is the latest. */
  id: number;
}

/** Oldest first. */
export function getStack(name: StackName): Promise<StoredUndoEntry[]> {
  return read([name], idbGetAll<StoredUndoEntry>);
}

/** Gives the entry's new id. */
export function pushStack(name: StackName, entry: UndoEntry & { id?: number }): Promise<number> {
  const { id, ...record } = entry;
  return write([name], (stack) => idbAdd<number>(stack, record));
}

/** Takes the latest entry off. */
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

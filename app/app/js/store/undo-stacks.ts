/** Stores the undo and redo stacks, so that they survive a restart. */

import { requestResult } from "../lib/idb.ts";
import { idbAdd, idbGetAll, read, write } from "./connection.ts";
import { withLedgerLock } from "./ledger.ts";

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

export interface StackChange {
  /** How many of the latest entries to remove. */
  drop: number;
  /** The entries to add after that, oldest first. */
  push: readonly UndoEntry[];
}

/** Returns the entries, oldest first. */
export function getStack(name: StackName): Promise<StoredUndoEntry[]> {
  return read([name], idbGetAll<StoredUndoEntry>);
}

/** Returns the entry's new id. */
export function pushStack(name: StackName, entry: UndoEntry & { id?: number }): Promise<number> {
  return write([name], (stack) => idbAdd<number>(stack, withoutId(entry)));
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

/**
 * Changes both stacks in one transaction, so that an entry on its way from one to the other cannot
 * get lost. An entry also leaves the undo stack only after all edits that have been requested. The
 * edit that it describes could otherwise not be undone any more if the application ended before the
 * undoing was stored.
 */
export function changeStacks(changes: Record<StackName, StackChange>): Promise<void> {
  const names = ["undo_stack", "redo_stack"] as const;
  const change = () =>
    write(names, async (...stacks) => {
      for (const [index, stack] of stacks.entries()) {
        const { drop, push } = changes[names[index] ?? "undo_stack"];
        const keys = drop > 0 ? await requestResult(stack.getAllKeys()) : [];
        for (const key of keys.slice(-drop)) stack.delete(key);
        for (const entry of push) stack.add(withoutId(entry));
      }
    });
  return changes.undo_stack.drop > 0 ? withLedgerLock(change) : change();
}

function withoutId({ id, ...record }: UndoEntry & { id?: number }): UndoEntry {
  return record;
}

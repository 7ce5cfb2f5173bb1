/**
 * Edits of many transactions, each stored whole or not at all. Ids that are not stored are passed
 * over. Unlike a single edit, these leave the sync stamps and the change log alone.
 */

import { isRecord } from "@quibra/common";
import {
  applyBatchChanges,
  applySnapshot,
  type BatchChanges,
  type BatchOptions,
  type BatchSnapshot,
  snapshotOf,
  withoutTag,
  withTag,
} from "../batch-changes.ts";
import { listOf } from "../lib/lists.ts";
import { editTransactions } from "./transactions.ts";

export interface BatchResult {
  /** The rows that the changes made a difference to, in the order they were named. */
  changed: number[];
  /** The same rows as they were, for `batchRestore`. */
  oldValues: BatchSnapshot[];
}

export async function batchUpdateTag(
  txIds: readonly number[] | undefined,
  tag: string,
  op: "add" | "remove",
): Promise<void> {
  await editTransactions(named(txIds), (row) => {
    const tags = (op === "add" ? withTag : withoutTag)(listOf(row.tags), tag);
    return { row: { ...row, tags }, applied: { tags } };
  });
}

/** The user has decided, so the rows need no review any more. */
export async function batchUpdateCategory(
  txIds: readonly number[] | undefined,
  cat: string,
  sub: string,
): Promise<void> {
  await editTransactions(named(txIds), (row) => ({
    row: { ...row, cat, sub, needsReview: false },
    applied: { cat, sub },
  }));
}

export async function batchUpdate(
  txIds: readonly number[] | undefined,
  changes: BatchChanges,
  options?: BatchOptions,
): Promise<BatchResult> {
  const before = await editTransactions(isRecord(changes) ? named(txIds) : [], (row) =>
    applyBatchChanges(row, changes, options),
  );
  return {
    changed: before.map(({ id }) => id),
    oldValues: before.map((row) => snapshotOf(row, options)),
  };
}

export async function batchRestore(oldValues: readonly BatchSnapshot[] | undefined): Promise<void> {
  await editTransactions(listOf(oldValues), applySnapshot);
}

function named(txIds: readonly number[] | undefined): { id: number }[] {
  return listOf(txIds).map((id) => ({ id }));
}

/**
 * Edits many transactions at once. Each batch is stored completely or not at all, and unknown ids
 * are skipped. Unlike a single edit, a batch does not update the sync stamps or the change log.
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
  /** The ids of the rows that actually changed, in the order they were given. */
  changed: number[];
  /** The previous values of those rows, for `batchRestore`. */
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

/** Also clears `needsReview`, because the user has chosen the category. */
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

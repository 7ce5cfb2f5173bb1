/**
 * The one way to change stored rows. Most edits show at once and are written in the background. If the
 * write fails, the user is told why and the rows are read again, so that the screen shows what is
 * stored. An id whose row is gone is passed over.
 *
 * The tools, which keep what was typed until it is stored, write first and show the result afterwards:
 * see `storeBatch` and `storeFields`.
 *
 * Nothing is recorded for undo here: see `recordAction`, which takes the promise of an edit.
 */

import { createQueue } from "@quibra/common";
import {
  applyBatchChanges,
  applySnapshot,
  type BatchChanges,
  type BatchOptions,
  type BatchSnapshot,
  snapshotOf,
  withoutTag,
  withTag,
} from "#js/batch-changes.ts";
import { failureText } from "#js/import/failure-text.ts";
import { listOf } from "#js/lib/lists.ts";
import {
  type BatchResult,
  batchRestore,
  batchUpdate,
  batchUpdateTag,
  deleteTransactionsByIds,
  type Transaction,
  updateTransaction,
} from "#js/store.ts";
import type { CategoryEntry } from "../model/history.ts";
import { type WorkspaceRow, withIncome } from "../model/rows.ts";
import { addNotification } from "../state/notices.ts";
import { setRows, state } from "../state/state.ts";
import { keepAccountsInStep } from "./accounts.ts";
import { applyFilters } from "./filters.ts";
import { findRecurring, loadData, updateUI } from "./load.ts";

/** Resolves to whether the edit was stored. It never rejects. */
export type Stored = Promise<boolean>;

/** Adds the tag to the rows that lack it, or removes its first occurrence. */
export function editTags(ids: readonly number[], tag: string, op: "add" | "remove"): Stored {
  const wanted = new Set(ids);
  const change = op === "add" ? withTag : withoutTag;
  return editRows(
    (row) => (wanted.has(row.id) ? { ...row, tags: change(listOf(row.tags), tag) } : row),
    () => batchUpdateTag(ids, tag, op),
  );
}

export function editCategory(entries: readonly CategoryEntry[]): Stored {
  return restoreRows(entries.map((entry) => ({ needsReview: false, ...entry })));
}

/**
 * Gives the rows the fields that the snapshots hold. Of several snapshots of one row, the first
 * counts: it is the oldest.
 */
export function restoreRows(snapshots: readonly BatchSnapshot[]): Stored {
  const first = new Map(snapshots.toReversed().map((snapshot) => [snapshot.id, snapshot]));
  return editRows(
    (row) => {
      const snapshot = first.get(row.id);
      return snapshot ? applySnapshot(row, snapshot).row : row;
    },
    () => batchRestore([...first.values()]),
  );
}

/**
 * Resolves to the ids of the rows that changed and to their earlier values, or to undefined if the
 * changes could not be stored.
 */
export async function editBatch(
  ids: readonly number[],
  changes: BatchChanges,
  options?: BatchOptions,
): Promise<BatchResult | undefined> {
  const wanted = new Set(ids);
  let result: BatchResult | undefined;
  await editRows(
    (row) => (wanted.has(row.id) && applyBatchChanges(row, changes, options)?.row) || row,
    async () => {
      result = await batchUpdate(ids, changes, options);
    },
  );
  return result;
}

/** The edits that are written first run one after another, so that each begins with current rows. */
const inTurn = createQueue();

/**
 * Like `editBatch`, but the loaded rows change only once the changes are stored, and the caller runs
 * the filter pass. Rejects if they could not be stored.
 */
export function storeBatch(
  ids: readonly number[],
  changes: BatchChanges,
  options?: BatchOptions,
): Promise<BatchResult> {
  return inTurn(async () => {
    const before = state.ALL_DATA;
    const result = await batchUpdate(ids, changes, options);
    const changed = new Set(result.changed);
    await followStore(
      before,
      (row) => (changed.has(row.id) && applyBatchChanges(row, changes, options)?.row) || row,
    );
    return result;
  });
}

/**
 * Changes fields of one row. `changesOf` gets the row as all earlier edits have left it, and returns
 * undefined if there is nothing to change. Resolves to whether the row changed, and rejects if it could
 * not be stored. There is no filter pass, which would close the row's details and might hide it.
 */
export function storeFields(
  id: number,
  changesOf: (row: WorkspaceRow) => Partial<Transaction> | undefined,
): Promise<boolean> {
  return inTurn(async () => {
    const before = state.ALL_DATA;
    const row = before.find((each) => each.id === id);
    const changes = row && changesOf(row);
    if (!changes) return false;
    await updateTransaction(id, changes);
    await followStore(before, (each) => (each === row ? { ...row, ...changes } : each));
    replaceShown(id);
    return true;
  });
}

export function deleteRows(ids: readonly number[]): Stored {
  const gone = new Set(ids);
  const rest = state.ALL_DATA.filter(({ id }) => !gone.has(id));
  return showAndStore(rest, () => deleteTransactionsByIds(ids), true);
}

/** Returns the loaded rows with these ids, as they are now. */
export function rowsOf(ids: Iterable<number>): WorkspaceRow[] {
  const wanted = new Set(ids);
  return state.ALL_DATA.filter(({ id }) => wanted.has(id));
}

/** Returns the rows' categories as they are now: the `oldValues` of a "BULK_CAT" entry. */
export function categoriesOf(ids: Iterable<number>): CategoryEntry[] {
  return rowsOf(ids).map(({ id, cat, sub, needsReview }) => ({ id, cat, sub, needsReview }));
}

/** Returns all fields that an edit can change: the `newValues` of a "SEARCH_REPLACE" entry. */
export function valuesOf(ids: Iterable<number>): BatchSnapshot[] {
  return rowsOf(ids).map((row) => snapshotOf(row, { fields: "all" }));
}

/** Returns the same row if it does not change it. */
type Edit = (row: WorkspaceRow) => Transaction;

function editRows(edit: Edit, write: () => Promise<unknown>): Stored {
  const { rows, isDescribed } = edited(edit);
  return showAndStore(rows, write, isDescribed);
}

/** Shows what has just been stored. `before` are the rows that were loaded when the write began. */
async function followStore(before: readonly WorkspaceRow[], edit: Edit): Promise<void> {
  const loaded = state.ALL_DATA === before ? undefined : new Set(state.ALL_DATA);
  if (loaded && before.some((row) => !loaded.has(row) && edit(row) !== row)) {
    // Rows that were read or edited meanwhile may have the change already, or a later one.
    await reload();
    return;
  }
  const { rows, isDescribed } = edited(edit);
  setRows(rows);
  keepAccountsInStep();
  if (isDescribed) void findRecurring();
}

/** Puts the row as it is now in its place among the shown ones. */
function replaceShown(id: number): void {
  const [row] = rowsOf([id]);
  const { filtered, filteredBase } = state;
  const swap = (each: WorkspaceRow) => (each.id === id && row ? row : each);
  state.filtered = filtered.map(swap);
  state.filteredBase = filteredBase === filtered ? state.filtered : filteredBase.map(swap);
}

function edited(edit: Edit): { rows: WorkspaceRow[]; isDescribed: boolean } {
  let isDescribed = false;
  const rows = state.ALL_DATA.map((row) => {
    const after = edit(row);
    if (after === row) return row;
    isDescribed ||= after.desc !== row.desc;
    return withIncome(after);
  });
  return { rows, isDescribed };
}

async function showAndStore(
  rows: readonly WorkspaceRow[],
  write: () => Promise<unknown>,
  affectsRecurring: boolean,
): Stored {
  const isEmptied = rows.length === 0 && state.ALL_DATA.length > 0;
  setRows(rows);
  const writing = write();
  keepAccountsInStep();
  if (isEmptied) updateUI();
  else applyFilters();
  if (affectsRecurring) void findRecurring();
  try {
    await writing;
    return true;
  } catch (error) {
    addNotification({ severity: "error", title: "Change not saved", body: failureText(error) });
    await reload();
    return false;
  }
}

/** The screen keeps what it shows if this fails, and the selected accounts in any case. */
function reload(): Promise<void> {
  return loadData(keepAccountsInStep).catch((reason) =>
    console.error("[Edits] Reload failed:", reason),
  );
}

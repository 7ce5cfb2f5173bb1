/**
 * The ledger is the three stores that a backup holds: transactions, accounts and overrides.
 *
 * Some operations on it span several database transactions: an import checks and then writes, and a
 * restore clears and then fills. Every operation therefore takes the ledger lock, so that no other
 * can interleave with it or see it half done. The lock is granted in the order of the requests.
 */

import type { Backup } from "./backup-format.ts";
import { idbCount, idbGet, read, type Work, write } from "./connection.ts";
import { createCrossTabLock } from "./cross-tab-lock.ts";

export const LEDGER = ["transactions", "accounts", "overrides"] as const;

/**
 * This row of `schema_meta` marks a restore as unfinished. It exists from the moment a restore
 * clears the ledger until the ledger is complete again.
 */
export interface RestoreMark {
  key: typeof RESTORE_MARK;
  /** Whether the ledger held transactions before the restore. */
  hadRows: boolean;
  /** The ledger's previous contents, if the host did not save a safety copy of them. */
  copy?: Backup;
}

export const RESTORE_MARK = "unfinished_restore";

/**
 * Runs a job while holding the ledger lock. The lock is not reentrant: a job that waits for it
 * again, for example through `readLedger` or `changeLedger`, deadlocks.
 */
export const withLedgerLock = createCrossTabLock("quib-ledger");

export function readLedger<const Names extends readonly string[], T>(
  names: Names,
  work: Work<Names, T>,
): Promise<T> {
  return withLedgerLock(() => read(names, work));
}

export function changeLedger<const Names extends readonly string[], T>(
  names: Names,
  work: Work<Names, T>,
): Promise<T> {
  return withIntactLedger(() => write(names, work));
}

/**
 * Runs a job while holding the ledger lock. Throws while a restore is unfinished, because the
 * ledger is incomplete and recovery would overwrite any change.
 */
export function withIntactLedger<T>(job: () => Promise<T>): Promise<T> {
  return withLedgerLock(async () => {
    if (!(await readRestoreMark())) return job();
    throw new Error(
      "A restore did not complete. Restart Quibra to get your data back, or restore a backup.",
    );
  });
}

/** Counts the stored transactions. The caller must hold the ledger lock. */
export function countRows(): Promise<number> {
  return read(["transactions"], idbCount);
}

export function readRestoreMark(): Promise<RestoreMark | undefined> {
  return read(["schema_meta"], (meta) => idbGet<RestoreMark>(meta, RESTORE_MARK));
}

export async function removeRestoreMark(): Promise<void> {
  await write(["schema_meta"], (meta) => meta.delete(RESTORE_MARK), { label: "done" });
}

/** Ignores a failure, because the next start deletes a leftover copy. */
export async function deleteSafetyCopy(): Promise<void> {
  await globalThis.quib?.backupDelete?.().catch(() => {});
}

/**
 * The ledger is the three stores that a backup holds: transactions, accounts and overrides.
 *
 * Some work on it takes several database transactions: an import checks and then writes, a restore
 * clears and then fills. So that nobody gets in between, or sees it half done, everything that
 * touches the ledger takes its turn here, in the order in which it was asked for.
 */

import type { Backup } from "./backup-format.ts";
import { idbCount, idbGet, read, type Work, write } from "./connection.ts";
import { createSiteQueue } from "./cross-tab-lock.ts";

export const LEDGER = ["transactions", "accounts", "overrides"] as const;

/** A row of `schema_meta`, there from the moment a restore clears the ledger until it is whole again. */
export interface RestoreMark {
  key: typeof RESTORE_MARK;
  /** Whether the ledger held transactions before. */
  hadRows: boolean;
  /** What it held, where the host has not taken a safety copy. */
  copy?: Backup;
}

export const RESTORE_MARK = "unfinished_restore";

/** What runs in a turn must not ask for another: it would wait for itself. */
export const inTurn = createSiteQueue("quib-ledger");

export function readLedger<const Names extends readonly string[], T>(
  names: Names,
  work: Work<Names, T>,
): Promise<T> {
  return inTurn(() => read(names, work));
}

export function changeLedger<const Names extends readonly string[], T>(
  names: Names,
  work: Work<Names, T>,
): Promise<T> {
  return inTurnIfWhole(() => write(names, work));
}

/** Refuses under a mark: that ledger is going to be replaced, with whatever is written to it. */
export function inTurnIfWhole<T>(job: () => Promise<T>): Promise<T> {
  return inTurn(async () => {
    if (!(await readRestoreMark())) return job();
    throw new Error(
      "A restore did not complete. Restart Quibra to get your data back, or restore a backup.",
    );
  });
}

/** For whoever has the turn. */
export function countRows(): Promise<number> {
  return read(["transactions"], idbCount);
}

export function readRestoreMark(): Promise<RestoreMark | undefined> {
  return read(["schema_meta"], (meta) => idbGet<RestoreMark>(meta, RESTORE_MARK));
}

export async function removeRestoreMark(): Promise<void> {
  await write(["schema_meta"], (meta) => meta.delete(RESTORE_MARK), { label: "done" });
}

/** A copy that stays is deleted at the next start. */
export async function deleteSafetyCopy(): Promise<void> {
  await globalThis.quib?.backupDelete?.().catch(() => {});
}

/**
 * Exports the ledger as a backup, and replaces it with one.
 *
 * A restore spans many transactions, so it can stop halfway. Two copies of the ledger are therefore
 * made before it is cleared. One stays in memory and is put back if a step fails. The other is the
 * safety copy, which `recovery.ts` puts back at the next start if the restore mark is still there.
 */

import { messageOf } from "@quibra/common";
import { idbEach } from "../lib/idb.ts";
import { slices } from "../lib/lists.ts";
import type { Account } from "./accounts.ts";
import { type Backup, type BackupContent, readBackup } from "./backup-format.ts";
import { DB_VERSION, idbGetAll, log, read, write } from "./connection.ts";
import { resetMovedRows } from "./imported-key.ts";
import {
  countRows,
  deleteSafetyCopy,
  LEDGER,
  RESTORE_MARK,
  type RestoreMark,
  readRestoreMark,
  removeRestoreMark,
  withIntactLedger,
  withLedgerLock,
} from "./ledger.ts";
import type { Override, Transaction } from "./transactions.ts";

/** The number of rows that a restore adds in each database transaction. */
export const BATCH_SIZE = 50;

/** Throws while a restore is unfinished, so that a partial ledger is never saved as a backup. */
export function exportJSON(): Promise<Backup> {
  return withIntactLedger(exportLedger);
}

/** Replaces the ledger with the backup's contents. If that fails, it rolls back and throws. */
export async function importJSON(data: unknown): Promise<void> {
  const backup = readBackup(data);
  await withLedgerLock(async () => {
    // An earlier restore left the ledger incomplete, so keep that restore's safety copy.
    if (await readRestoreMark()) return _importJSONRaw(backup);

    const before = await exportLedger();
    try {
      await _importJSONRaw(backup, await keepSafe(before));
    } catch (error) {
      await putBack(before);
      throw error;
    }
  });
}

/**
 * Clears the ledger and fills it from the backup. The caller must hold the ledger lock. `mark` is
 * written in the transaction that clears the ledger; omit it only if a mark is already stored. The
 * mark is removed once the ledger is complete.
 */
export async function _importJSONRaw(backup: BackupContent, mark?: RestoreMark): Promise<void> {
  const { schemaVersion, transactions, accounts, overrides } = backup;
  const batches = slices(transactions, BATCH_SIZE);
  log.info("db.importJSON.start", {
    schemaVersion,
    txCount: transactions.length,
    accounts: accounts.length,
    overrides: overrides.length,
    batches: batches.length,
  });
  console.log(
    `[importJSON] restoring ${transactions.length} tx, ${accounts.length} accounts and ${overrides.length} overrides in ${batches.length} batches of ${BATCH_SIZE}`,
  );

  await clearLedger(backup, mark);
  await putAccountsAndOverrides(backup);
  await addBatches(batches);
  await checkCount(transactions.length);

  // This durable write also flushes the earlier batches, so it must precede deleting the copy.
  await removeRestoreMark();
  await deleteSafetyCopy();
}

function exportLedger(): Promise<Backup> {
  return read(LEDGER, async (...stores) => {
    const [transactions, accounts, overrides] = await Promise.all([
      idbGetAll<Transaction>(stores[0]),
      idbGetAll<Account>(stores[1]),
      idbGetAll<Override>(stores[2]),
    ]);
    const exportedAt = new Date().toISOString();
    return { schemaVersion: DB_VERSION, exportedAt, transactions, accounts, overrides };
  });
}

/**
 * Asks the host to save the safety copy, and returns the restore mark to store. If there is no host
 * or its write fails, the copy goes into the mark. The ledger is then cleared only if the database
 * has room for that copy.
 */
async function keepSafe(before: Backup): Promise<RestoreMark> {
  const txCount = before.transactions.length;
  const mark: RestoreMark = { key: RESTORE_MARK, hadRows: txCount > 0 };
  if (mark.hadRows && globalThis.quib?.backupWrite) {
    try {
      await globalThis.quib.backupWrite(before);
      log.info("db.importJSON.backupSaved", { txCount });
      console.log(`[importJSON] safety copy saved (${txCount} tx)`);
      return mark;
    } catch (error) {
      log.warn("db.importJSON.backupFailed", { error: messageOf(error) });
      console.warn("[importJSON] safety copy failed (non-fatal):", error);
    }
  }
  const isEmpty = LEDGER.every((store) => before[store].length === 0);
  return isEmpty ? mark : { ...mark, copy: before };
}

/** Rolls back a failed restore. If this fails too, the next start recovers from the safety copy. */
async function putBack(before: Backup): Promise<void> {
  try {
    // Without a mark the ledger was never cleared.
    if (await readRestoreMark()) await _importJSONRaw(before);
  } catch (error) {
    log.error("db.importJSON.putBackFailed", { error: messageOf(error) });
  }
}

async function clearLedger(backup: BackupContent, mark: RestoreMark | undefined): Promise<void> {
  await write(
    ["schema_meta", ...LEDGER],
    (meta, ...stores) => {
      if (mark) meta.put(mark);
      for (const store of stores) store.clear();
      resetMovedRows(meta, backup.transactions);
    },
    { label: "clear" },
  );
  const afterClearCount = await countRows();
  log.info("db.importJSON.cleared", { afterClearCount });
  console.log(`[importJSON] ${afterClearCount} tx after clearing (expected 0)`);
}

async function putAccountsAndOverrides(backup: BackupContent): Promise<void> {
  if (backup.accounts.length + backup.overrides.length === 0) return;
  await write(
    ["accounts", "overrides"],
    async (accounts, overrides) => {
      await idbEach(backup.accounts, (account) => accounts.put(account));
      await idbEach(backup.overrides, (override) => overrides.put(override));
    },
    { label: "meta", durability: "relaxed" },
  );
  console.log("[importJSON] accounts and overrides written");
}

async function addBatches(batches: readonly object[][]): Promise<void> {
  let total = 0;
  for (const [index, batch] of batches.entries()) {
    const label = `batch ${index + 1}/${batches.length}`;
    await write(["transactions"], (store) => batch.map((row) => store.add(row)), {
      label,
      durability: "relaxed",
    });
    total += batch.length;
    console.log(`[importJSON] ${label}: ${batch.length} tx, ${total} so far`);
  }
}

async function checkCount(expected: number): Promise<void> {
  const stored = await countRows();
  const match = stored === expected;
  log.info("db.importJSON.done", { expected, stored, match });
  console.log(`[importJSON] done: expected ${expected}, stored ${stored}, match ${match}`);
  if (match) return;
  log.error("db.importJSON.countMismatch", { expected, stored });
  console.error("[importJSON] COUNT MISMATCH — backup preserved for recovery on next launch");
  throw new Error(`The backup holds ${expected} transactions, but ${stored} were stored.`);
}

/**
 * Backups of the ledger, and restoring one in its place.
 *
 * A restore takes many transactions, so it can end half-way. What the ledger held is therefore kept
 * twice before it is cleared: in memory, to put back when a step fails, and as a safety copy, which
 * `recovery.ts` puts back at the next start when it finds the restore's mark still there.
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
  inTurn,
  inTurnIfWhole,
  LEDGER,
  RESTORE_MARK,
  type RestoreMark,
  readRestoreMark,
  removeRestoreMark,
} from "./ledger.ts";
import type { Override, Transaction } from "./transactions.ts";

/** Transactions added in one database transaction. */
export const BATCH_SIZE = 50;

/** Fails after a restore that did not complete: a part of the rows must not pass for a backup. */
export function exportJSON(): Promise<Backup> {
  return inTurnIfWhole(exportLedger);
}

/** Replaces the ledger with the backup's. When it fails, the ledger is as it was. */
export async function importJSON(data: unknown): Promise<void> {
  const backup = readBackup(data);
  await inTurn(async () => {
    // The ledger is the ruin of an earlier restore then, and must not take the safety copy's place.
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
 * Clears the ledger and fills it from the backup, for whoever has the turn. The mark is written with
 * the clearing; without one, a mark must stand already. It goes when the ledger is whole.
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

  // Once this has reached the disk, so have the batches before it; only then may the copy go.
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
 * Hands the safety copy to the host. Where there is none, or it cannot write, the mark carries the
 * copy itself: then the ledger is cleared only if that can be stored.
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

/** Where this fails too, mark and safety copy stay for the next start. */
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

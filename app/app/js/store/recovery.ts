/** Recovers at startup what the ledger held before an interrupted restore. */

import { isRecord, messageOf } from "@quibra/common";
import { createLogger } from "@quibra/logger";
import { _importJSONRaw } from "./backup.ts";
import { readBackup } from "./backup-format.ts";
import { idbGet, read, write } from "./connection.ts";
import {
  countRows,
  deleteSafetyCopy,
  RESTORE_MARK,
  type RestoreMark,
  readRestoreMark,
  removeRestoreMark,
  withLedgerLock,
} from "./ledger.ts";

/** A message for the user. One is sent when recovery begins and another when it ends. */
export interface RecoveryNotice {
  state: "restoring" | "restored" | "failed";
  message: string;
}

const CUT_OFF = "A previous import didn't complete.";

const log = createLogger("data-ops");

/**
 * Every front end calls this before it first uses the store. The caller need not await it, because
 * later ledger operations wait for the lock that it takes. `tell` is called only if there is
 * something to recover. Never rejects.
 */
export async function checkAndRecoverBackup(tell: (notice: RecoveryNotice) => void): Promise<void> {
  try {
    await withLedgerLock(async () => {
      const mark = await readRestoreMark();
      if (mark) return recover(mark, tell);
      if (!(await globalThis.quib?.backupExists?.())) return;
      if (await isAllThatIsLeft()) return recover(undefined, tell);
      // The copy is left over from a restore that either finished or never cleared the ledger.
      await deleteSafetyCopy();
      log.info("db.backup.staleDeleted", { txCount: await countRows() });
    });
  } catch (error) {
    log.error("db.backup.recoveryFailed", { error: messageOf(error) });
    console.error("[DataOps] Backup recovery failed:", error);
  }
}

/** `found` is undefined if the restore mark was lost together with the database. */
async function recover(
  found: RestoreMark | undefined,
  tell: (notice: RecoveryNotice) => void,
): Promise<void> {
  const txCount = await countRows();
  log.warn("db.backup.orphan", { txCount });
  console.warn(`[DataOps] Orphaned backup found. Store has ${txCount} tx.`);
  log.warn("db.backup.autoRestore");
  console.warn("[DataOps] Auto-restoring from pre-import backup...");
  tell({ state: "restoring", message: `${CUT_OFF} Restoring your data…` });
  try {
    const mark: RestoreMark = found ?? { key: RESTORE_MARK, hadRows: true };
    if (!found) await write(["schema_meta"], (meta) => meta.put(mark));
    const before = readBackup(await safetyCopy(mark));
    await _importJSONRaw(before);
    const restored = before.transactions.length;
    log.info("db.backup.restored", { txCount: restored });
    tell({
      state: "restored",
      message: `${CUT_OFF} Your data has been automatically restored (${restored} transactions).`,
    });
  } catch (error) {
    const message = `${CUT_OFF} Your data could not be restored: ${messageOf(error)}`;
    tell({ state: "failed", message });
    throw error;
  }
}

async function safetyCopy({ copy, hadRows }: RestoreMark): Promise<unknown> {
  if (copy || !hadRows) return copy ?? { transactions: [] };
  const kept = await globalThis.quib?.backupRead?.();
  if (kept) return kept;
  if ((await globalThis.quib?.backupExists?.()) !== false) {
    throw new Error("its safety copy cannot be read. Restart Quibra, or restore a backup.");
  }
  // A restart would not bring the copy back, so let the user continue with the rows that remain.
  await removeRestoreMark();
  throw new Error("its safety copy is gone. Restore a backup to get all of it back.");
}

/**
 * Returns whether the safety copy may be all that is left of the user's data. The browser deletes a
 * damaged database, and the restore mark with it. So when the store is empty, a copy counts as
 * stale only if it was made after this database was created.
 */
async function isAllThatIsLeft(): Promise<boolean> {
  if ((await countRows()) > 0) return false;
  const copy = await globalThis.quib?.backupRead?.();
  const creation = await read(["schema_meta"], (meta) =>
    idbGet<{ migratedAt: string }>(meta, "step_0_to_1"),
  );
  return !isRecord(copy) || String(copy.exportedAt) < (creation?.migratedAt ?? "");
}

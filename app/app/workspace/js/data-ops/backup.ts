/** Downloads, restores and removes the records as a whole. */

import { messageOf } from "@quibra/common";
import { downloadBackup, readBackupFile, WHERE_DOWNLOADS_GO } from "#js/import/backup-files.ts";
import { failureText } from "#js/import/failure-text.ts";
import { DEMO_QUESTION, fetchDemoDataset, restoreBackup } from "#js/import/restore.ts";
import { h } from "#js/lib/dom.ts";
import { fieldOf } from "#js/lib/records.ts";
import { plural } from "#js/lib/text.ts";
import { checkAndRecoverBackup as recover } from "#js/store/recovery.ts";
import { clearAllData, getTransactionCount } from "#js/store.ts";
import { showLoading, whileBusy } from "../kit/busy.ts";
import { showToast, TOAST_DURATION } from "../kit/toasts.ts";
import { clearAllNotifications, dismissNotification } from "../state/notices.ts";
import { ctx, log } from "./context.ts";

const REMOVE_QUESTION = [
  "Remove ALL data?",
  "This will delete every transaction, account, tag, and undo history. Export a JSON backup first if you want to keep your data.",
  "This cannot be undone.",
].join("\n\n");

const SEVERITIES = { restoring: "info", restored: "warn", failed: "error" };

export const jsonFileInput = h("input", {
  id: "jsonFileInput",
  type: "file",
  accept: ".json,application/json",
  hidden: true,
});

export async function exportData(): Promise<void> {
  try {
    await downloadBackup();
    showToast({ severity: "info", title: WHERE_DOWNLOADS_GO, duration: TOAST_DURATION });
  } catch (error) {
    console.error("[DataOps] Export failed:", error);
    alert(`Export failed: ${failureText(error)}`);
  }
}

export function importJSONFile(): void {
  jsonFileInput.click();
}

export function bindJsonInput(): void {
  jsonFileInput.addEventListener("change", () => {
    const [file] = jsonFileInput.files ?? [];
    // Otherwise choosing the same file again would not count as a change.
    jsonFileInput.value = "";
    if (file) void restoreFrom(file);
  });
}

async function restoreFrom(file: File): Promise<void> {
  try {
    const backup = await readBackupFile(file);
    const question = `Replace all data?\n\nThis replaces all current transactions with the contents of ${file.name}.\n\nThis cannot be undone.`;
    if (await mayReplace(question)) await replaceRecords(backup);
  } catch (error) {
    log.error("restore.failed", { error: messageOf(error) });
    console.error("JSON restore failed:", error);
    alert(`Failed to restore: ${failureText(error)}`);
  }
}

/** `button` is the control that was pressed. It shows that the data is being loaded. */
export async function loadDemoData(button?: HTMLButtonElement): Promise<void> {
  const done = button && showLoading(button);
  try {
    if (!(await mayReplace(DEMO_QUESTION))) return;
    const sample = await fetchDemoDataset();
    const [transactions, accounts] = [countOf(sample, "transactions"), countOf(sample, "accounts")];
    console.log(`[Import] Loading demo data: ${transactions} tx, ${accounts} accounts`);
    await replaceRecords(sample);
    console.log(`[Import] Demo data loaded: store has ${await getTransactionCount()} tx`);
  } catch (error) {
    log.error("demo.load.failed", { error: messageOf(error) });
    console.error("Demo data load failed:", error);
    alert(`Failed to load demo data: ${failureText(error)}`);
  } finally {
    done?.();
  }
}

export async function confirmClearAllData(): Promise<void> {
  if (await removeAllData()) await ctx.loadData?.();
}

/** Asks the host to offer every file of the import folders again. */
export async function rescanSyncedFiles(): Promise<void> {
  const files = await requestRescan();
  if (files === undefined) return;
  ctx.addNotification?.({
    severity: "info",
    title: "Rescan started",
    body: `Queued ${plural(files, "CSV file")} for re-import.`,
  });
}

/** For developers: removes everything and imports it anew from the folders. */
export async function devResetAndReimport(): Promise<void> {
  if (!(await removeAllData())) return;
  const files = await requestRescan();
  await ctx.loadData?.();
  if (files === undefined) return;
  ctx.addNotification?.({
    severity: "info",
    title: "Dev reset complete",
    body: "Data cleared and folder re-import triggered.",
  });
}

/** Brings back what an interrupted restore has left in the safety copy. Never rejects. */
export async function checkAndRecoverBackup(): Promise<void> {
  let shown: number | undefined;
  await recover(({ state, message }) => {
    if (shown !== undefined) dismissNotification(shown);
    shown = ctx.addNotification?.({ severity: SEVERITIES[state], title: message });
  });
}

/** Asks before records are lost, and so not while there are none. */
async function mayReplace(question: string): Promise<boolean> {
  return (await getTransactionCount()) === 0 || confirm(question);
}

async function replaceRecords(backup: unknown): Promise<void> {
  await whileBusy("Restoring… A large backup can take a few minutes.", async () => {
    // Before the restore, because the window's menu can ask for an undo at any time. It would change
    // new records that have the ids of old ones.
    emptyHistories();
    ctx.restores += 1;
    await restoreBackup(backup);
    // An import that was running may have recorded rows that are gone now.
    emptyHistories();
    await ctx.loadData?.();
  });
}

/** Returns false if the user has declined, or if it failed. */
async function removeAllData(): Promise<boolean> {
  ctx.closeAllDropdowns?.();
  if (!confirm(REMOVE_QUESTION)) return false;
  try {
    await clearAllData();
  } catch (error) {
    console.error("[DataOps] Could not remove data:", error);
    alert(`Could not remove data: ${failureText(error)}`);
    return false;
  }
  _resetTransientState();
  return true;
}

function _resetTransientState(): void {
  emptyHistories();
  clearAllNotifications();
}

function emptyHistories(): void {
  for (const stack of Object.values(ctx.getUndoStacks?.() ?? {})) stack.length = 0;
  ctx.updateUndoRedoMenu?.();
}

/** Returns how many files will come, or undefined if the host did not answer. */
async function requestRescan(): Promise<number | undefined> {
  try {
    return (await globalThis.quib?.rescan?.())?.files;
  } catch (error) {
    ctx.addNotification?.({ severity: "warn", title: "Rescan failed", body: messageOf(error) });
    return undefined;
  }
}

function countOf(backup: unknown, list: string): number {
  const records = fieldOf(backup, list);
  return Array.isArray(records) ? records.length : 0;
}

/** Imports statements that come from a watched folder. */

import { type AutoImportMessage, createQueue } from "@quibra/common";
import { failureText } from "#js/import/failure-text.ts";
import type { StatementResult } from "#js/import/import-text.ts";
import { importWatchedStatement } from "#js/import/watched-statement.ts";
import { createHeldRefresh } from "#js/lib/held-refresh.ts";
import { topOverlay } from "#js/lib/overlays.ts";
import { plural } from "#js/lib/text.ts";
import { addNotification } from "../state/notices.ts";
import { state } from "../state/state.ts";
import { recordAction } from "./history.ts";
import { loadData } from "./load.ts";

/** Watched files are sorted by the built-in profile alone. */
const OPTIONS = { builtInOnly: true };

const inTurn = createQueue();

let release: () => void;
const ready = new Promise<void>((resolve) => {
  release = resolve;
});

/** Shows what was imported in the background, once that does not interrupt the user. */
export const heldReload = createHeldRefresh(
  () => void loadData().catch((error) => console.error("[AutoImport] Reload failed:", error)),
  isBusy,
);

/** Files that arrived while the page was starting are imported from now on. */
export function releaseImports(): void {
  release();
}

/** Tells the host whether it worked. The host offers a file that failed again at its next start. */
export function _handleAutoImport(message: AutoImportMessage): Promise<void> {
  if (!state._appReady) console.log("[AutoImport] Waiting for app init...");
  return inTurn(async () => {
    await ready;
    const { accountName, csvText, fileName, relativePath } = message;
    try {
      const result = await importWatchedStatement(message, OPTIONS);
      showImported(result, relativePath, accountName || result.format);
    } catch (error) {
      console.error("[AutoImport] Failed:", fileName, error);
      // A browser leaves an empty file in the folder while it downloads the real one.
      if (csvText) tellFailure(`Auto-import failed: ${fileName}`, error);
    }
  });
}

export function tellFailure(title: string, error: unknown): void {
  // The list of all supported banks is for the import dialog.
  const body = failureText(error).replace(/ Supported:.*/s, "");
  addNotification({ severity: "error", title, body });
}

/** Warns of lines that may have been payments. Nothing else tells the user that they are missing. */
export function tellUnreadable(source: string, lines: number): void {
  if (lines === 0) return;
  const body = `${plural(lines, "line")} could not be read.`;
  addNotification({ severity: "warn", title: `Not all of ${source} was imported`, body });
}

function showImported(
  { added, addedIds, duplicates, unreadable }: StatementResult,
  path: string,
  accountName: string,
): void {
  tellUnreadable(path, unreadable);
  if (added === 0) return;
  addNotification({
    severity: "info",
    title: `Auto-imported ${added} transactions`,
    body: `From ${path}. ${duplicates} duplicates skipped.`,
  });
  const snapshot = { accountName, addedIds, addedCount: added };
  recordAction("IMPORT_CSV", `Auto-import ${accountName} (${added} rows)`, snapshot);
  heldReload.request();
}

/** A reload closes what is open, and selects all accounts, which may be under a bulk action. */
function isBusy(): boolean {
  return (
    document.activeElement?.matches(":read-write") ||
    state.selectedIds.size > 0 ||
    state.expandedRow !== undefined ||
    topOverlay() !== undefined ||
    document.querySelector(".bulk-popup.open, #srPanel:not([hidden])") !== null
  );
}

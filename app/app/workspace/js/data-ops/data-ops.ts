/**
 * Brings records in and out, and keeps them safe. The workspace, its palette and the console reach
 * all of it through the one object `DataOps`.
 */

import type { ActionType, actionLog } from "@quibra/actions";
import { button } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { textButton } from "#js/ui/controls.ts";
import { _applyPendingRules } from "../actions/rules.ts";
import { press } from "../kit/press.ts";
import type { CommandAction } from "../model/commands.ts";
import {
  bindJsonInput,
  checkAndRecoverBackup,
  confirmClearAllData,
  devResetAndReimport,
  exportData,
  importJSONFile,
  jsonFileInput,
  loadDemoData,
  rescanSyncedFiles,
} from "./backup.ts";
import { ctx, type WorkspaceCallbacks } from "./context.ts";
import {
  closeBtn,
  closeImportModal,
  historyBtn,
  importAllBtn,
  importLinks,
  importOverlay,
  openImportModal,
} from "./dialog.ts";
import {
  bindDropZone,
  bindFileInput,
  handleCSVFile,
  handleCSVFiles,
  startMultiImport,
} from "./flows.ts";
import { showImportHistory, toggleImportHistory } from "./import-history.ts";

export { checkImportWarnings as _checkImportWarnings } from "./import-notices.ts";

export const DataOps = {
  mode: "full",
  isDemo: false,
  canImport: true,
  canExport: true,
  canClear: true,
  canRestore: true,
  init,
  bindDOM,
  openImportModal,
  closeImportModal,
  toggleImportHistory,
  handleCSVFile,
  handleCSVFiles,
  startMultiImport,
  exportData,
  importJSONFile,
  loadDemoData,
  confirmClearAllData,
  rescanSyncedFiles,
  devResetAndReimport,
  checkAndRecoverBackup,
  /** Only the demo loads anything by itself. */
  async autoLoadIfEmpty(): Promise<void> {},
  getCommandActions,
  getEmptyStateHTML,
  showImportHistory,
};

/** Until this is called, no import is recorded in the action log. */
export function initImportActionLog(
  log: Pick<typeof actionLog, "record">,
  types: typeof ActionType,
): void {
  Object.assign(ctx, { actionLog: log, ActionType: types });
}

/** Must be called before any of the other operations. */
function init(callbacks: WorkspaceCallbacks): void {
  Object.assign(ctx, callbacks);
}

/** Adds the import dialog to the page and wires its controls. */
function bindDOM(): void {
  document.body.append(importOverlay, jsonFileInput);
  if (globalThis.quib?.folders?.list) {
    importLinks.append(textButton("Import folders", "ghost", press("openFolderManager")));
  }
  closeBtn.addEventListener("click", closeImportModal);
  historyBtn.addEventListener("click", () => void toggleImportHistory());
  importAllBtn.addEventListener("click", () => void startMultiImport());
  bindDropZone();
  bindFileInput();
  bindJsonInput();
}

/** Lists the data commands of the palette. Some of them need the desktop host. */
function getCommandActions(): CommandAction[] {
  const command = (id: string, label: string, icon: string, action: () => unknown) => {
    return { id, label, icon, group: "Data", action };
  };
  const canRescan = globalThis.quib?.rescan !== undefined;
  return [
    command("import", "Import CSV", "upload", openImportModal),
    command("export", "Export Backup File", "download", exportData),
    command("restore", "Import Backup File", "archive-restore", importJSONFile),
    command("demo", "Load Demo Data", "database", () => loadDemoData()),
    command("import-history", "Import History", "history", showImportHistory),
    ...(canRescan
      ? [command("rescan", "Re-import all synced files", "refresh-cw", rescanSyncedFiles)]
      : []),
    {
      ...command("clear-all", "Remove All Data", "trash-2", confirmClearAllData),
      danger: true,
    },
    {
      ...command("apply-rules", "Apply pending rules", "check-check", _applyPendingRules),
      group: "Rules",
    },
    ...(canRescan
      ? [
          {
            ...command("dev-reset", "Dev: Clear & re-import", "rotate-ccw", devResetAndReimport),
            group: "Dev",
            danger: true,
          },
        ]
      : []),
  ];
}

/** Returns what the workspace offers while it has no transactions. */
function getEmptyStateHTML(): HTMLElement[] {
  const demoBtn = button(
    { class: "quib-btn btn-secondary", onclick: () => void loadDemoData(demoBtn) },
    icon("users"),
    " Load Demo Data",
  );
  return [
    button(
      {
        class: "quib-btn quib-btn--primary btn-primary",
        "data-testid": "empty-import-btn",
        onclick: openImportModal,
      },
      icon("upload"),
      " Import CSV",
    ),
    button({ class: "quib-btn btn-secondary", onclick: importJSONFile }, "Import Backup File"),
    demoBtn,
  ];
}

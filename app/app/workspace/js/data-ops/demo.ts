/**
 * Takes the place of `data-ops.ts` in the demo build, which shows the sample household to visitors.
 * Nothing can be imported there, exported or removed for good.
 */

import { DOWNLOAD_PAGE } from "@quibra/common/build-settings";
import { failureText } from "#js/import/failure-text.ts";
import { fetchDemoDataset, restoreBackup } from "#js/import/restore.ts";
import { button, h, type Props } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { saveDemoPrivacy } from "#js/shared-prefs.ts";
import { readBackup } from "#js/store/backup-format.ts";
import { checkAndRecoverBackup } from "#js/store/recovery.ts";
import { clearAllData, getTransactionCount } from "#js/store.ts";
import { _applyPendingRules } from "../actions/rules.ts";
import { showLoading, whileBusy } from "../kit/busy.ts";
import type { CommandAction } from "../model/commands.ts";
import type { WorkspaceCallbacks } from "./context.ts";
import type { DataOps as FullDataOps } from "./data-ops.ts";
import style from "./demo.css?inline";

type Callbacks = Pick<WorkspaceCallbacks, "loadData" | "updateUndoRedoMenu" | "getUndoStacks">;

const RESET_QUESTION =
  "Reset demo data?\n\nThis reloads the original Varnel family sample dataset and discards any changes you made.";
const LOADING = "Loading the sample data…";

let workspace: Callbacks | undefined;

export const DataOps = {
  mode: "demo",
  isDemo: true,
  canImport: false,
  canExport: false,
  canClear: false,
  canRestore: false,
  init,
  /** The demo has no import dialog. */
  bindDOM(): void {},
  openImportModal(): void {},
  closeImportModal(): void {},
  loadDemoData,
  autoLoadIfEmpty,
  resetDemoData,
  getCommandActions,
  getEmptyStateHTML,
} satisfies Partial<typeof FullDataOps> & Record<string, unknown>;

/** Nothing is imported here, so there is nothing to record. */
export function initImportActionLog(): void {}

function init({ loadData, updateUndoRedoMenu, getUndoStacks }: Callbacks): void {
  workspace = { loadData, updateUndoRedoMenu, getUndoStacks };
  saveDemoPrivacy();
  addStyleOnce("quib-demo-styles-v1", style);
  const feedback = document.querySelector(".sidebar-feedback");
  if (!feedback || !DOWNLOAD_PAGE) return;
  const title = "Download the Mac App — import your own bank data";
  const label = h("span", { class: "rail-label" }, " Get Mac App");
  feedback.prepend(downloadLink({ class: "rail-btn", title }, label));
  drawIcons(feedback);
}

/** `button` is the control that was pressed. It shows that the data is being loaded. */
async function loadDemoData(button?: HTMLButtonElement): Promise<void> {
  const done = button && showLoading(button);
  try {
    await whileBusy(LOADING, () => loadSample("loadDemoData"));
  } catch (error) {
    console.error("Demo data load failed:", error);
    alert(`Failed to load demo data: ${failureText(error)}`);
  } finally {
    done?.();
  }
}

/** Fills the store at the first visit. Never rejects. */
async function autoLoadIfEmpty(): Promise<void> {
  try {
    // A visitor who left while the sample was being stored finds the store as it was before.
    await checkAndRecoverBackup(() => {});
    if ((await getTransactionCount()) > 0) return;
    console.log("[Demo.autoLoadIfEmpty] First visit — loading sample data...");
    await loadSample("autoLoadIfEmpty");
  } catch (error) {
    console.error("[Demo] Failed to load sample data:", error);
  }
}

async function resetDemoData(): Promise<void> {
  if (!confirm(RESET_QUESTION)) return;
  try {
    await whileBusy(LOADING, async () => {
      emptyHistories();
      await clearAllData();
      await loadSample("resetDemoData");
    });
  } catch (error) {
    console.error("[Demo] Reset failed:", error);
    alert(`Failed to reset demo data: ${failureText(error)}`);
    // The workspace is empty now, and offers to load the sample again.
    await workspace?.loadData();
  }
}

/** Replaces all records. The log names the operation that asked for it. */
async function loadSample(operation: keyof typeof DataOps): Promise<void> {
  const sample = await fetchDemoDataset();
  const { transactions, accounts } = readBackup(sample);
  console.log(`[Demo.${operation}] source: ${transactions.length} tx, ${accounts.length} accounts`);
  emptyHistories();
  await restoreBackup(sample);
  console.log(`[Demo.${operation}] post-import store count: ${await getTransactionCount()}`);
  await workspace?.loadData();
}

/** Their entries name rows that are about to be replaced. */
function emptyHistories(): void {
  for (const stack of Object.values(workspace?.getUndoStacks() ?? {})) stack.length = 0;
  workspace?.updateUndoRedoMenu();
}

function getCommandActions(): CommandAction[] {
  const download: CommandAction = {
    id: "download_app",
    label: "Download the Mac App — import your own data",
    icon: "download",
    group: "Demo",
    action: () => window.open(DOWNLOAD_PAGE, "_blank", "noopener"),
  };
  return [
    {
      id: "reset_demo",
      label: "Reset Demo Data",
      icon: "refresh-cw",
      group: "Data",
      action: resetDemoData,
    },
    ...(DOWNLOAD_PAGE ? [download] : []),
    {
      id: "apply-rules",
      label: "Apply pending rules",
      icon: "check-check",
      group: "Rules",
      action: _applyPendingRules,
    },
  ];
}

/** Returns what the workspace offers while it has no transactions. */
function getEmptyStateHTML(): HTMLElement[] {
  const loadBtn = button(
    {
      class: "quib-btn quib-btn--primary btn-primary",
      onclick: () => void loadDemoData(loadBtn),
    },
    icon("users"),
    " Load Demo Data",
  );
  if (!DOWNLOAD_PAGE) return [loadBtn];
  const link = downloadLink({ class: "quib-btn btn-secondary" }, " Get the Mac App");
  const hint = h("small", {}, "Import your own bank data with the full app");
  return [h("div", { class: "demo-steps" }, loadBtn, h("div", {}, link, hint))];
}

function downloadLink(props: Props, label: string | HTMLElement): HTMLElement {
  const target = { href: DOWNLOAD_PAGE, target: "_blank", rel: "noopener" };
  return h("a", { ...target, ...props }, icon("download"), label);
}

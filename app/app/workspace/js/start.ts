/** The start-up step, which runs once, on the next frame after the page's modules have loaded. */

import { ActionType, actionLog } from "@quibra/actions";
import { messageOf } from "@quibra/common";
import { drawIcons } from "#js/lib/icons.ts";
import { validateRegistry } from "#js/registry.ts";
import { registerConsoleAPI } from "#js/store/user-aliases.ts";
import { releaseImports } from "./actions/auto-import.ts";
import { loadHistoryStacks } from "./actions/history.ts";
import { loadData } from "./actions/load.ts";
import { _loadRules } from "./actions/rules.ts";
import { BankConnect } from "./data-ops/bank-connect.ts";
import { initBankConnectActionLog } from "./data-ops/bank-link.ts";
import { DataOps, initImportActionLog } from "./data-ops/data-ops.ts";
import { _merchantIconSlug } from "./model/row-icons.ts";
import { showLoadFailure } from "./screen/empty-state.ts";
import { drawSections } from "./screen/sections.ts";
import { followSections } from "./screen/toolbar/top-bar.ts";
import { setMerchantIconLookup } from "./sections/home/home.ts";
import { maybeShowOnboarding } from "./settings/welcome.ts";
import { initSections } from "./state/sections.ts";
import { state } from "./state/state.ts";
import { subscribeToActionLog, trackAppOpened } from "./telemetry/analytics.ts";
import { _reportMigrationFailureIfQueued } from "./telemetry/migration-report.ts";
import { initPrivacyGate } from "./telemetry/privacy-gate.ts";
import { recordAppOpen } from "./telemetry/recording.ts";
import { initSessionActionLog } from "./tools/sessions/action-log.ts";

/**
 * The steps after the catch run even if the start-up failed, so imports are released in either
 * case and the failure stays on the screen.
 */
export async function startUp(): Promise<void> {
  try {
    await bringUp();
  } catch (error) {
    console.error("[Init] Failed:", messageOf(error));
    showLoadFailure(error);
  }
  state._appReady = true;
  releaseImports();
  void _reportMigrationFailureIfQueued();
}

async function bringUp(): Promise<void> {
  performance.mark("quib-init-start");
  // The demo recovers on its own.
  if (!DataOps.isDemo) await DataOps.checkAndRecoverBackup();
  // Recovery and this step are awaited one after the other, because both have to be finished
  // before the stored data is read.
  await DataOps.autoLoadIfEmpty();
  // The three reads do not wait for each other. If one rejects, nothing below runs and startUp
  // shows the failure.
  await Promise.all([loadData(), loadHistoryStacks(), _loadRules()]);
  performance.mark("quib-init-end");
  const { duration } = performance.measure("quib-init", "quib-init-start", "quib-init-end");
  console.log(`[Init] App ready (${Math.round(duration)}ms)`);
  drawIcons(document.body);
  initSections();
  // Set before the first drawing, so that the lookup is there when the sections are drawn.
  setMerchantIconLookup(_merchantIconSlug);
  drawSections();
  followSections();
  validateRegistry();
  registerConsoleAPI(globalThis.Quib);
  // The log's followers are attached before the opening of the app is recorded.
  subscribeToActionLog(actionLog);
  initSessionActionLog(actionLog, ActionType);
  initBankConnectActionLog(actionLog, ActionType);
  initPrivacyGate(actionLog, ActionType);
  initImportActionLog(actionLog, ActionType);
  // The counts are taken from the state only now, after the data has loaded.
  trackAppOpened(state.ALL_DATA.length, state.ACCOUNTS.length);
  recordAppOpen();
  // Neither this nor the welcome is awaited, so they do not hold up the start, and a failure in
  // them does not count as a failed load.
  void BankConnect.autoRefreshOnLaunch();
  void maybeShowOnboarding();
}

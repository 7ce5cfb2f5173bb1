/** The About tab: the version, updates, and what to put into a report of a problem. */

import { aboutProduct } from "#js/about.ts";
import { h, setChildren } from "#js/lib/dom.ts";
import { readAutoUpdate, saveAutoUpdate } from "#js/shared-prefs.ts";
import { card, row, rowToggle, section } from "#js/ui/settings-rows.ts";
import { copyDiagnosticsBtn, serviceErrorsList, serviceErrorsSummary } from "./diagnostics.ts";
import { settingsUpdateStatus, updateButtons } from "./updates.ts";

const settingsAppVersion = h("p", { id: "settingsAppVersion", class: "about__version" });
/**
 * Stays empty until renderAbout fills it, so the toggle shows the preference as stored at that
 * moment.
 */
const autoUpdate = h("div");

const versions = h(
  "div",
  { class: "about__block" },
  settingsAppVersion,
  settingsUpdateStatus,
  updateButtons,
);
const errors = { id: "settingsErrors", label: "Application errors", desc: serviceErrorsSummary };

export const settingsAbout = h(
  "div",
  { id: "settingsAbout" },
  section({ title: "Quibra" }, card(versions, autoUpdate, aboutProduct())),
  section({ title: "Diagnostics" }, card(row(errors, copyDiagnosticsBtn), serviceErrorsList)),
);

/**
 * Can run again whenever the tab is shown: the toggle is replaced rather than added, and the
 * version is asked for anew.
 */
export function renderAbout(): void {
  const autoUpdateRow = rowToggle({
    id: "settingsAutoUpdate",
    label: "Automatic updates",
    desc: "Download and install updates in the background.",
    checked: readAutoUpdate(),
    onChange: saveAutoUpdate,
  });
  setChildren(autoUpdate, autoUpdateRow);
  // Not awaited, so the tab appears at once and the version text follows when the host has
  // answered.
  void showVersion();
}

async function showVersion(): Promise<void> {
  const { quib } = globalThis;
  if (!quib) {
    settingsAppVersion.textContent = "Version 1.0 (web)";
    return;
  }
  // Whatever goes wrong, there is only a version missing.
  const answer = await quib.getAppVersion?.().catch(() => undefined);
  // A host without getAppVersion and a call that rejects both leave the answer undefined, which
  // ends as "Version unknown".
  settingsAppVersion.textContent = `Version ${answer?.full ?? "unknown"}`;
}

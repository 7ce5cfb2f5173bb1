/** What the user is told of updates, and the check for a newer version. */

import { WEBSITE } from "@quibra/common/build-settings";
import { h } from "#js/lib/dom.ts";
import { textButton } from "#js/ui/controls.ts";
import { press } from "../kit/press.ts";

const CHECKING = "Checking…";
const CHECK_LIMIT_MS = 15_000;

const COLORS = {
  muted: "var(--text-muted)",
  accent: "var(--accent)",
  green: "var(--money-in)",
  orange: "var(--attention)",
};

const updateStatusIcon = h("span", { id: "updateStatusIcon", "aria-hidden": "true" }, "●");
const updateStatusText = h("span", { id: "updateStatusText" }, "Not checked yet");
export const settingsUpdateStatus = h(
  "p",
  { id: "settingsUpdateStatus", class: "about__status", role: "status" },
  updateStatusIcon,
  updateStatusText,
);

const installUpdateBtn = textButton("Restart to Update", "primary", {
  id: "installUpdateBtn",
  hidden: true,
  onclick: () => globalThis.quib?.installUpdate?.(),
});
const manualDownloadBtn = textButton("Open Website", undefined, {
  id: "manualDownloadBtn",
  hidden: true,
  onclick: () => void open(WEBSITE, "_blank", "noopener"),
});
export const updateButtons = h(
  "div",
  { class: "about__actions" },
  textButton("Check for Updates", undefined, press("checkForUpdates")),
  installUpdateBtn,
  manualDownloadBtn,
);

/** The version that is downloaded. It is installed when the application starts again. */
let pendingVersion: string | undefined;
let checkLimit: ReturnType<typeof setTimeout> | undefined;

export function checkForUpdates(): void {
  const { quib } = globalThis;
  if (pendingVersion !== undefined) {
    showUpdateReady(pendingVersion);
    return;
  }
  _setUpdateStatus("…", "muted", CHECKING);
  if (quib?.checkForUpdates) {
    quib.checkForUpdates();
    checkLimit = setTimeout(() => {
      _setUpdateStatus("⚠", "orange", "Update check timed out — try again");
    }, CHECK_LIMIT_MS);
    return;
  }
  const remedy = WEBSITE && ` — download manually from ${new URL(WEBSITE).host}`;
  _setUpdateStatus("⚠", "orange", `Auto-update unavailable${remedy}`);
  manualDownloadBtn.hidden = WEBSITE === "";
}

/** From now on, every check says so too and asks nobody. */
export function showUpdateReady(version: string): void {
  pendingVersion = version;
  _setUpdateStatus("🟢", "green", `v${version} ready to install`);
  installUpdateBtn.hidden = false;
}

/** Whatever is told ends the wait for the answer to a check. */
export function _setUpdateStatus(glyph: string, color: keyof typeof COLORS, text: string): void {
  clearTimeout(checkLimit);
  updateStatusIcon.textContent = glyph;
  updateStatusIcon.style.color = COLORS[color];
  updateStatusText.textContent = text;
}

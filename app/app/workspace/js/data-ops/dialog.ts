/** The import dialog. `bindDOM` of `DataOps` wires its controls. */

import { button, h } from "#js/lib/dom.ts";
import { hasFocusWithin } from "#js/lib/focus.ts";
import { icon } from "#js/lib/icons.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { named } from "#js/ui/icon-btn.ts";
import { createOverlay } from "../kit/overlay.ts";
import { showToast, TOAST_DURATION } from "../kit/toasts.ts";
import { ctx } from "./context.ts";
import { wirePreviewToggles } from "./preview.ts";

export const dropZone = button(
  { id: "dropZone", class: "quib-drop-zone import-drop" },
  icon("file-up"),
  h("b", {}, "Drop statements or folders here, or click to choose"),
  h("span", {}, "CSV, OFX and QFX files, and ZIP exports of Mint"),
);
export const fileInput = h("input", {
  id: "fileInput",
  type: "file",
  accept: ".csv,.ofx,.qfx,.zip",
  multiple: true,
  hidden: true,
});
export const accountNameInput = h("input", {
  id: "accountNameInput",
  class: "quib-field",
  type: "text",
  autocomplete: "off",
  placeholder: "Taken from the file",
});
const accountNameWrap = h("div", { id: "accountNameWrap" }, labelled("Account", accountNameInput));
const importFileList = h("div", { id: "importFileList", hidden: true });
const importProgressBar = h("div", { id: "importProgressBar" });
const importProgress = h(
  "div",
  { id: "importProgress", role: "progressbar", "aria-label": "Import", hidden: true },
  importProgressBar,
);
export const importStatus = h("div", {
  id: "importStatus",
  class: "import-status",
  role: "status",
});
export const importHistory = h("div", { id: "importHistory", hidden: true });
export const importAllBtn = textButton("Import All", "primary", {
  id: "importAllBtn",
  hidden: true,
});
export const closeBtn = button({ class: "quib-icon-btn", ...named("Close") }, "×");
export const historyBtn = textButton("Import history", "ghost", { "aria-expanded": "false" });
/** Holds the buttons that open something else. */
export const importLinks = h("div", { class: "import-links" }, historyBtn);

const panel = h(
  "div",
  { class: "import-dialog", "aria-labelledby": "importTitle" },
  h("header", {}, h("h2", { id: "importTitle" }, "Import transactions"), closeBtn),
  h(
    "div",
    { class: "import-body" },
    dropZone,
    fileInput,
    accountNameWrap,
    importFileList,
    importHistory,
  ),
  h("div", { class: "import-report" }, importProgress, importStatus),
  h("footer", {}, importLinks, importAllBtn),
);
export const importOverlay = h("div", { id: "importOverlay" }, panel);

const overlay = createOverlay(importOverlay, panel, forget);

/** Opens the dialog in its initial state. */
export function openImportModal(): void {
  forget();
  showStatus("");
  importFileList.replaceChildren();
  importHistory.replaceChildren();
  for (const part of [importFileList, importHistory, importProgress]) part.hidden = true;
  offerImportAll(false);
  historyBtn.ariaExpanded = "false";
  accountNameWrap.hidden = false;
  overlay.open();
  dropZone.focus();
}

export const closeImportModal = overlay.close;

/** Shows the table of files, whose accounts it names, and hides the field for the account. */
export function showPreview(table: HTMLElement): void {
  importFileList.replaceChildren(table);
  wirePreviewToggles(importFileList);
  importFileList.hidden = false;
  accountNameWrap.hidden = true;
  // A hidden name must not go to a single file that is chosen later.
  accountNameInput.value = "";
  importProgress.hidden = true;
  offerImportAll(true);
}

/** Shows or hides the button that imports the files of the preview. */
export function offerImportAll(isOffered: boolean): void {
  const hadFocus = hasFocusWithin(importAllBtn);
  importAllBtn.hidden = !isOffered;
  if (hadFocus && !isOffered) panel.focus();
}

export function showProgress(percent: number): void {
  importProgress.hidden = false;
  importProgress.ariaValueNow = String(percent);
  importProgressBar.style.setProperty("--progress", `${percent}%`);
}

export function showStatus(text: string): void {
  importStatus.className = "import-status";
  importStatus.textContent = text;
}

/** Shows how an import has ended, and also in a toast if the dialog is closed. */
export function showOutcome(text: string, outcome: "success" | "error", subject?: string): void {
  showStatus(text);
  importStatus.classList.add(outcome);
  if (overlay.isOpen()) return;
  const severity = outcome === "error" ? "error" : "info";
  showToast({ severity, title: text, body: subject, duration: TOAST_DURATION });
}

/** Clears what the user has entered, so that it does not affect the next import. */
function forget(): void {
  accountNameInput.value = "";
  ctx.pendingFiles = [];
}

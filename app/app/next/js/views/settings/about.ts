/** The About tab: the version, the state of updates, and the failures of the host's tasks. */

import { isRecord } from "@quibra/common";
import { WEBSITE } from "@quibra/common/build-settings";
import { aboutProduct, websiteLink } from "#js/about.ts";
import { h, setChildren } from "#js/lib/dom.ts";
import { plural } from "#js/lib/text.ts";
import { textButton } from "#js/ui/controls.ts";
import { card, row, section } from "#js/ui/settings-rows.ts";
import {
  checkForUpdates,
  getUpdateStatus,
  installUpdate,
  onUpdateStatus,
  type UpdatePhase,
} from "../../update-status.ts";
import { after } from "./tab.ts";

/**
 * Keyed by phase, plus "web" for a host that cannot check for updates, where the phase has no
 * meaning.
 */
const STATUS_LINES: Record<UpdatePhase | "web", [glyph: string, text: string]> = {
  web: ["●", "Updates handled by your browser / app store."],
  unknown: ["●", "Click “Check for Updates” to look for a newer version."],
  checking: ["◌", "Checking for updates…"],
  downloading: ["↓", "Downloading update…"],
  ready: ["✓", "Update ready — restart to install."],
  current: ["●", "You’re up to date."],
  failed: ["!", "Update check failed."],
};

const FAILURES_SHOWN = 20;
const COPIED_MS = 1200;

/**
 * Draws at once with placeholders; the version and the failures fill in when the host answers.
 * Only the update status keeps changing after that, which is why it is tied to the signal.
 */
export function renderAbout(panel: HTMLElement, _rerender: () => void, signal: AbortSignal): void {
  const version = h("p", { class: "about__version" }, "Version —");
  const box = card(
    h("div", { class: "about__block" }, version, ...wireUpdateUI(signal)),
    aboutProduct(),
  );
  panel.append(
    section({ title: "Quibra", intro: "Privacy-first personal finance tracker." }, box),
    section({ title: "Diagnostics" }, wireDiagnostics(signal)),
  );
  void loadVersion(version);
}

async function loadVersion(el: HTMLElement): Promise<void> {
  // A missing bridge, a missing method and a failed call all give undefined, which ends as "1.0
  // (web)" below.
  const answer: unknown = await globalThis.quib?.getAppVersion?.().catch(() => undefined);
  // The host may answer with a plain version or with a record, in which the full form is
  // preferred.
  const version = isRecord(answer) ? answer.full || answer.version : answer;
  el.textContent = `Version ${version || "1.0 (web)"}`;
}

/** Returns the status line and the buttons, which follow the status until the signal aborts. */
function wireUpdateUI(signal: AbortSignal): HTMLElement[] {
  // Read once per drawing: it decides between the real phase and the "web" line, and whether the
  // buttons show at all.
  const canUpdate = Boolean(globalThis.quib?.checkForUpdates);
  const line = h("p", { class: "about__status", role: "status" });
  const check = textButton("Check for Updates", undefined, { onclick: checkForUpdates });
  const restart = textButton("Restart to Update", "primary", { onclick: installUpdate });
  const download = websiteLink("Download Latest", "/download");

  function showStatus(): void {
    const { phase, hasDownloaded, hasFailed } = getUpdateStatus();
    const [glyph, text] = STATUS_LINES[canUpdate ? phase : "web"];
    setChildren(line, h("span", { "aria-hidden": "true", "data-phase": phase }, glyph), text);
    // Does not depend on the phase, so a downloaded update can still be installed while another
    // check runs.
    restart.hidden = !hasDownloaded;
    download.hidden = !hasFailed;
  }
  showStatus();
  // Subscribing returns the function that unsubscribes, and the abort calls it. Without this, each
  // visit to the tab would leave a listener behind that updates removed elements.
  signal.addEventListener("abort", onUpdateStatus(showStatus));

  const buttons = [check, restart, WEBSITE !== "" && download];
  return [line, h("div", { class: "about__actions", hidden: !canUpdate }, ...buttons)];
}

function wireDiagnostics(signal: AbortSignal): HTMLElement {
  const summary = h("span", {}, "Loading…");
  const copy = textButton("Copy", undefined, { hidden: true });
  // The list scrolls, so the keyboard must be able to reach it.
  const list = h("div", {
    class: "about__failures",
    role: "region",
    "aria-label": "Application errors",
    tabindex: 0,
    hidden: true,
  });

  // Takes the complete list: the page shows the first 20, but the button copies all, so 21
  // failures give 20 lines and 21 copied entries.
  function show(failures: unknown[]): void {
    if (failures.length === 0) {
      summary.textContent = "No recent application errors.";
      return;
    }
    summary.textContent = `${plural(failures.length, "recent application error")}.`;
    const shown = failures.slice(0, FAILURES_SHOWN);
    list.append(...shown.map((failure) => h("div", {}, JSON.stringify(failure))));
    list.hidden = false;
    copy.hidden = false;
    copy.addEventListener("click", async () => {
      try {
        await navigator.clipboard.writeText(JSON.stringify(failures, null, 2));
        copy.textContent = "Copied";
        // Puts the label back after 1200 ms.
        after(COPIED_MS, signal, () => setChildren(copy, "Copy"));
      } catch (error) {
        console.error("[settings] copy failed", error);
      }
    });
  }

  // The second handler covers a failed load only; an error thrown inside `show` would not be
  // reported as unreadable failures.
  loadFailures().then(show, (error) => {
    console.error("[settings] diagnostics failed", error);
    summary.textContent = "Application errors could not be read.";
  });
  return card(
    row({ id: "settings-errors", label: "Application Errors", desc: summary }, copy),
    list,
  );
}

/**
 * The host may send a list or a record keyed by task. `{ sync: { attempts: 1 } }` becomes `[{
 * taskId: "sync", attempts: 1 }]`, and any other answer, or no bridge, counts as no failures.
 */
async function loadFailures(): Promise<unknown[]> {
  const answer = await globalThis.quib?.getServiceErrors?.();
  if (Array.isArray(answer)) return answer;
  if (!isRecord(answer)) return [];
  return Object.entries(answer).map(([taskId, record]) => ({ taskId, ...record }));
}

/** Shows the recent log: on the desktop the end of the host's file, and elsewhere the page's own. */

import { messageOf, type Quib } from "@quibra/common";
import { button, type Child, h, setChildren } from "#js/lib/dom.ts";
import { offerDownload } from "#js/lib/download.ts";
import { hasFocusWithin } from "#js/lib/focus.ts";
import { clearLogs, getLogCount, getLogHistory } from "#js/store/log-store.ts";
import { named } from "#js/ui/icon-btn.ts";
import { closeAllDropdowns } from "../kit/dropdown.ts";
import { createOverlay, type Overlay } from "../kit/overlay.ts";
import { press } from "../kit/press.ts";
import { type LogRow, parseLogLine } from "./log-rows.ts";
import type { LogTable } from "./log-table.ts";

/**
 * What either source hands to openLogViewer: rows for the table or a message in their place, with
 * the text and the buttons of the footer.
 */
interface Found {
  rows: LogRow[];
  /** Shown in place of the rows. */
  message?: string;
  about?: string;
  actions?: Child[];
}

/**
 * These two bound what one opening loads. The footer tells the total beside the number shown.
 */
const HOST_LINES = 500;
const PAGE_ENTRIES = 2000;

/**
 * This element and those below are made once and filled anew by each opening, so places holds for
 * every table mounted later.
 */
const logViewerLevelRail = h("div", {
  id: "logViewerLevelRail",
  class: "quib-segments",
  role: "group",
  "aria-label": "Level",
});
const logViewerSearchHost = h("div", { id: "logViewerSearchHost" });
const logViewerBarHost = h("div", { id: "logViewerBarHost" });
const logViewerBody = h("div", { id: "logViewerBody" });
const aboutLog = h("span", {});
const logActions = h("span", { class: "log-viewer-actions" });

const panel = h(
  "div",
  { class: "log-viewer", "aria-labelledby": "logViewerTitle" },
  h(
    "header",
    {},
    h("h2", { id: "logViewerTitle" }, "Logs"),
    button({ class: "quib-icon-btn", ...named("Close"), ...press("closeLogViewer") }, "×"),
  ),
  h("div", { class: "log-viewer-filters" }, logViewerLevelRail, logViewerSearchHost),
  logViewerBarHost,
  logViewerBody,
  h("footer", { id: "logViewerFooter" }, aboutLog, logActions),
);
export const logViewerOverlay = h("div", { id: "logViewerOverlay" }, panel);

const places = {
  rail: logViewerLevelRail,
  search: logViewerSearchHost,
  bar: logViewerBarHost,
  body: logViewerBody,
};

const overlay = createOverlay(logViewerOverlay, panel, forget);

/** Identifies the latest opening. What an earlier one still loads is dropped. */
let opening: object | undefined;
/**
 * The table and its rows belong to the current opening: both are set after a load that found rows,
 * and forget clears both.
 */
let table: LogTable | undefined;
let loaded: LogRow[] | undefined;

export const closeLogViewer = overlay.close;

export const logViewer: Overlay = {
  // The promise can be dropped, since a load that fails ends as a message in the panel.
  open: () => void openLogViewer(),
  close: closeLogViewer,
  isOpen: overlay.isOpen,
};

/**
 * Shows the overlay with a loading message at once, then fetches the rows and the table's module
 * side by side. If either fails, the catch shows why.
 */
export async function openLogViewer(): Promise<void> {
  closeAllDropdowns();
  // A viewer that is open already starts afresh, above whatever lies over it.
  overlay.close();
  overlay.open();
  // Must come after overlay.close, as forget clears the mark of the opening. A new object equals
  // only itself, so it serves as an identity without a counter.
  const own = {};
  opening = own;
  showMessage("Loading…");
  try {
    const { readLogs } = globalThis.quib ?? {};
    const [found, { _mountLogViewer }] = await Promise.all([
      readLogs ? readHostLog(readLogs) : readPageLog(),
      import("./log-table.ts"),
    ]);
    // The viewer may have been closed or opened again during the wait, and these rows would then
    // land in the wrong opening.
    if (opening !== own) return;
    // The empty defaults clear what an earlier opening left in the footer.
    const { rows, message, about = "", actions = [] } = found;
    setChildren(aboutLog, about);
    setChildren(logActions, ...actions);
    if (message !== undefined) {
      showMessage(message);
      return;
    }
    loaded = rows;
    table = _mountLogViewer(places, rows);
    keepFocus();
  } catch (error) {
    // An opening that has been replaced must not write its error over the newer one.
    if (opening === own) showMessage(`Failed to load logs: ${messageOf(error)}`);
  }
}

/** Takes all loaded entries, also those that the filters hide. */
export function _exportLogs(): void {
  // Nothing is loaded while a message stands in place of the rows, so no empty file is offered.
  if (!loaded) return;
  // JSON.stringify escapes line breaks inside a text, so each entry keeps to one line of the file.
  const lines = loaded.map((row) => JSON.stringify(row)).join("\n");
  const utcDay = new Date().toISOString().slice(0, 10);
  const file = new Blob([lines], { type: "application/x-ndjson" });
  offerDownload(`quibra-logs-${utcDay}.jsonl`, file);
}

/**
 * Waits for the store to be empty before the viewer reads it again.
 */
export async function _clearLogsAndRefresh(): Promise<void> {
  await clearLogs();
  await openLogViewer();
}

/**
 * An answer with an error becomes a message here, while a rejected call passes on to the catch in
 * openLogViewer.
 */
async function readHostLog(readLogs: NonNullable<Quib["readLogs"]>): Promise<Found> {
  const answer = await readLogs({ maxLines: HOST_LINES });
  if ("error" in answer) return { rows: [], message: `Error: ${answer.error}` };
  const { lines, path, total } = answer;
  if (lines.length === 0) {
    const message = "No log entries yet. Logs appear after app restart.";
    return { rows: [], message, about: path };
  }
  const facts = [path, `${total} total entries`, `showing last ${lines.length}`];
  return { rows: lines.map(parseLogLine), about: facts.join("  ·  ") };
}

/**
 * Loads a bounded number of entries but counts all of them. With 2500 stored, the footer tells of
 * 2,500 entries in an English locale and of the last 2000 shown.
 */
async function readPageLog(): Promise<Found> {
  const [rows, count] = await Promise.all([getLogHistory({ limit: PAGE_ENTRIES }), getLogCount()]);
  if (rows.length === 0) return { rows, message: "No log entries yet." };
  const action = (label: string, name: "_exportLogs" | "_clearLogsAndRefresh", look = "") =>
    button({ class: `quib-btn log-viewer-action-btn ${look}`, ...press(name) }, label);
  return {
    rows,
    about: `${count.toLocaleString()} entries stored · showing last ${rows.length}`,
    actions: [
      action("Export .jsonl", "_exportLogs"),
      action("Clear logs", "_clearLogsAndRefresh", "log-viewer-action-danger settings__danger"),
    ],
  };
}

function showMessage(text: string): void {
  setChildren(logViewerBody, h("p", { class: "log-viewer-message", role: "status" }, text));
  keepFocus();
}

/** The button that had the focus may be gone. */
function keepFocus(): void {
  if (!hasFocusWithin(panel)) panel.focus();
}

/**
 * Clearing the mark is what makes a load under way drop its result. The body is not emptied in the
 * loop, as the next opening writes its loading message there.
 */
function forget(): void {
  opening = undefined;
  table?.destroy();
  table = undefined;
  loaded = undefined;
  for (const place of [places.rail, places.search, places.bar]) place.replaceChildren();
}

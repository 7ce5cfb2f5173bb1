/** The list of past imports, in the dialog and as a notice. */

import { parseDate } from "#js/lib/days.ts";
import { h, setChildren } from "#js/lib/dom.ts";
import { getImportHistory, type ImportHistoryEntry } from "#js/store.ts";
import { type TextTable, textTable } from "../kit/text-table.ts";
import { ctx } from "./context.ts";
import { historyBtn, importHistory } from "./dialog.ts";

/**
 * Limits the table of the notice, not its totals: with 25 imports it lists 20 rows, while the text
 * below counts all 25.
 */
const LISTED_IN_NOTICE = 20;

/**
 * Reads the history anew at each opening, so imports made since the last one appear. The list is
 * filled before it is unhidden, and closing reads nothing.
 */
export async function toggleImportHistory(): Promise<void> {
  if (importHistory.hidden) {
    const entries = await getImportHistory();
    const none = h("small", {}, "No imports yet.");
    setChildren(importHistory, entries.length > 0 ? textTable(historyTable(entries)) : none);
  }
  importHistory.hidden = !importHistory.hidden;
  historyBtn.ariaExpanded = String(!importHistory.hidden);
  // Scrolls no further than needed, and not at all if the list is already in view.
  importHistory.scrollIntoView({ block: "nearest" });
}

export async function showImportHistory(): Promise<void> {
  const entries = await getImportHistory();
  if (entries.length === 0) {
    ctx.addNotification?.({
      severity: "info",
      title: "No imports yet",
      body: "Import a CSV file to see history here.",
    });
    return;
  }
  // Summed over all entries, before the table is cut.
  const total = entries.reduce((sum, { added }) => sum + added, 0).toLocaleString();
  ctx.addNotification?.({
    severity: "info",
    title: "Import History",
    table: historyTable(entries.slice(0, LISTED_IN_NOTICE)),
    body: `${entries.length} imports · ${total} total transactions added`,
  });
}

/**
 * Serves both the dialog and the notice. An empty file name or account becomes a dash, while a
 * count of 0 stays "0".
 */
function historyTable(entries: readonly ImportHistoryEntry[]): TextTable {
  return {
    head: ["Date", "File", "Account", "Added", "Skipped"],
    rows: entries.map(({ importedAt, filename, account, added, skipped }) => [
      momentText(importedAt),
      filename || "—",
      account || "—",
      String(added),
      String(skipped),
    ]),
  };
}

/** Returns "Mar 5 2:07 PM". */
function momentText(stamp: string): string {
  const date = parseDate(stamp);
  // A stamp that cannot be parsed gives a dash, so one bad entry does not spoil the list.
  if (!date) return "—";
  const day = date.toLocaleDateString("en-US", { month: "short", day: "numeric" });
  return `${day} ${date.toLocaleTimeString("en-US", { hour: "numeric", minute: "2-digit" })}`;
}

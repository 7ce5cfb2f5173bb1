/** The workspace's settings, log viewer and row cursor, with 100,000 rows loaded. */

import { setPageSize, toggleVirtualScroll } from "../../app/app/workspace/js/actions/table-view.ts";
import { openLogViewer } from "../../app/app/workspace/js/settings/log-viewer.ts";
import { openSettings } from "../../app/app/workspace/js/settings/settings.ts";
import { setSection } from "../../app/app/workspace/js/state/sections.ts";
import { state } from "../../app/app/workspace/js/state/state.ts";
import type { Figure } from "./figure.ts";
import { atRest, painted, time } from "./time.ts";
import { onOpenWorkspace } from "./workspace.ts";

/** What the host returns at most. */
const HOST_LINES = 500;
/** What the page's own log returns at most. */
const PAGE_ENTRIES = 2000;

/**
 * The page size for the row cursor's figure, set with virtual scrolling off.
 */
const LISTED_ROWS = 2000;

export const figures: Figure[] = [
  onOpenWorkspace("settings: open the log viewer over a full log file", 3, () =>
    timeLogViewer(HOST_LINES),
  ),
  onOpenWorkspace("settings: a level of the log viewer over 2,000 entries", 3, async () => {
    // This only fills the viewer with 2,000 entries; its time is dropped.
    await timeLogViewer(PAGE_ENTRIES);
    await atRest();
    const show = (level: string) => time(() => pressed(`[data-log-level=${level}]`));
    // The levels are pressed one after another, each starting from the list that the last one
    // left, and the slowest counts.
    return Math.max(await show("WARN"), await show("INFO"), await show("all"));
  }),
  onOpenWorkspace("settings: open the workspace's settings", 1, () =>
    time(() => {
      openSettings();
      return painted();
    }),
  ),
  onOpenWorkspace("settings: a step of the row cursor with 2,000 rows listed", 1, async () => {
    setSection("transactions");
    // The call flips the setting, so without the condition it would turn virtual scrolling on
    // where it was off.
    if (state.virtualScroll) toggleVirtualScroll();
    setPageSize(LISTED_ROWS);
    await atRest();
    const step = () =>
      time(() => {
        document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "j", bubbles: true }));
        return painted();
      });
    // Each step is awaited before the next key is sent, so no two share a frame. Three presses
    // must leave the mark on the third row, which the check below looks for.
    const times = [await step(), await step(), await step()];
    if (!document.querySelector("tr.kb-selected:nth-child(3)"))
      throw new Error("No row is marked.");
    return Math.max(...times);
  }),
];

async function timeLogViewer(count: number): Promise<number> {
  const lines = Array.from({ length: count }, (_, index) => {
    // Every fourth entry, from index 0, is a warning, since 0 counts as false: 125 of 500 lines,
    // or 500 of 2,000. The level field says INFO in all of them.
    const data = { scope: index % 4 ? "Renderer:LOG" : "Renderer:WARN", src: `main.js:${index}` };
    const ts = new Date(index).toISOString();
    return JSON.stringify({ ts, level: "INFO", scope: "Main", msg: "Statement imported", data });
  });
  // The lines are ready in memory before the clock starts, so the time includes the viewer's work
  // on them but no reading of a file.
  globalThis.quib = { readLogs: async () => ({ lines, path: "quibra.log", total: count }) };
  return time(async () => {
    await openLogViewer();
    await painted();
    if (!document.querySelector(".log-msg")) throw new Error("The log viewer is empty.");
  });
}

function pressed(selector: string): Promise<void> {
  document.querySelector<HTMLElement>(selector)?.click();
  // click() runs its handlers before it returns, so the frame is requested after their work.
  return painted();
}

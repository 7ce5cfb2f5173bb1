/**
 * Explains the main controls: a short text when the pointer rests on one, and a longer one on
 * request. All other controls have the page's ordinary tooltip.
 */

import { clamp } from "#js/lib/clamp.ts";
import { button, h } from "#js/lib/dom.ts";
import { topOverlay } from "#js/lib/overlays.ts";
import { dropdownEvents } from "./dropdown.ts";
import { press } from "./press.ts";

type Texts = readonly [short: string, full: string];

/** By the id of the control. */
const TOOL_TIPS: Record<string, Texts> = {
  dateBtn: [
    "Filter by date range.",
    "Pick a preset (This Month, Last 3 Months, etc.) or click individual months to build a custom date range. Shift-click to select a span.",
  ],
  acctBtn: [
    "Filter by bank account.",
    'Show transactions from one or more accounts. Use "Select all" or "Clear" to toggle everything at once. Accounts are auto-discovered from imported CSVs.',
  ],
  fltBtn: [
    "Filter by direction or type.",
    "Narrow the table to debits only, credits only, or a specific transaction type like Zelle, PayPal, or income. Active filters are shown with a dot badge.",
  ],
  viewMenuBtn: [
    "Table display options.",
    "Switch between Compact, Default, and Relaxed row density. Fit Columns auto-sizes each column to its content. Hide/Show Footer toggles the page navigation bar.",
  ],
  voptUndo: [
    "Undo the last action.",
    "Steps back through imports, bulk category changes, and tag operations. The tooltip shows exactly what will be undone.",
  ],
  voptRedo: [
    "Redo the last undone action.",
    "Re-applies an action that was undone. Only available after an Undo.",
  ],
  actPrev: [
    "Go to the previous page.",
    "Shows the previous page of the filtered transaction list. Disabled when on page 1.",
  ],
  actNext: [
    "Go to the next page.",
    "Shows the next page of the filtered transaction list. Disabled on the last page.",
  ],
  cmdSidebarBtn: [
    "Command palette.",
    "Open the command palette to quickly access any action. Shortcut: ⌘K.",
  ],
  catBulkBtn: [
    "Bulk assign category.",
    "Set a category (and optional subcategory) on all transactions currently shown in the results. Useful for reclassifying a filtered set at once. Supports undo.",
  ],
  tagAddBtn: [
    "Bulk add tag.",
    "Add a tag to all transactions currently shown in the results. Type a tag name and press Enter. Supports undo.",
  ],
};

const SHOW_DELAY_MS = 400;
const HIDE_DELAY_MS = 200;
const LEAVE_DELAY_MS = 150;
/** After a click, the user knows what the control does. */
const SUPPRESSED_MS = 1500;

const WIDTH = 240;
const GAP = 6;
const WINDOW_MARGIN = 8;

/** Panels that are open without being an overlay. */
const OPEN_PANELS = [
  ".bulk-popup.open",
  ...["catSortPanel", "catSearchWrap", "tagSearchWrap", "bulkTagPopup", "bulkCatPopup"].map(
    (id) => `#${id}.open`,
  ),
].join();

const short = h("div", { id: "tip-short" });
const full = h("div", { id: "tip-full" });
const more = button({ class: "tip-more", ...press("_tipExpand") }, "More");

export const tooltip = h("div", { id: "quib-tooltip", role: "tooltip" }, short, full, more);

/** One timer for all controls, so that only the last one that the pointer came to shows its text. */
let timer: ReturnType<typeof setTimeout> | undefined;
let suppressedUntil = 0;

/** Gives the controls that have a text of their own their tooltip. They must be on the page. */
export function wireTooltips(): void {
  for (const [id, texts] of Object.entries(TOOL_TIPS)) {
    const control = document.getElementById(id);
    if (control) wireControl(control, texts);
  }
  tooltip.addEventListener("pointerenter", () => clearTimeout(timer));
  tooltip.addEventListener("pointerleave", () => after(LEAVE_DELAY_MS, () => _tipHide(true)));
  dropdownEvents.on("opened", _quibOnDropdownOpen);
}

export function _quibOnDropdownOpen(): void {
  clearTimeout(timer);
  _tipHide(true);
}

/** Shows the long text as well. */
export function _tipExpand(): void {
  tooltip.classList.add("expanded");
  more.hidden = true;
}

function wireControl(control: HTMLElement, texts: Texts): void {
  // The control would have two tooltips.
  control.removeAttribute("title");
  control.removeAttribute("data-tip");
  control.addEventListener("pointerenter", () =>
    after(SHOW_DELAY_MS, () => _tipShow(control, texts)),
  );
  control.addEventListener("pointerleave", () => after(HIDE_DELAY_MS, () => _tipHide(false)));
  control.addEventListener("click", () => {
    _quibOnDropdownOpen();
    suppressedUntil = Date.now() + SUPPRESSED_MS;
  });
}

function after(delay: number, action: () => void): void {
  clearTimeout(timer);
  timer = setTimeout(action, delay);
}

function _tipShow(control: HTMLElement, texts: Texts): void {
  // A control that has gone into the toolbar's overflow menu meanwhile never reports that the pointer
  // left.
  if (!control.checkVisibility() || Date.now() < suppressedUntil || _anyPanelOpen()) return;
  [short.textContent, full.textContent] = texts;
  more.hidden = false;
  _tipPosition(control);
  tooltip.classList.remove("expanded");
  tooltip.classList.add("visible");
}

/** If it is not forced, the tooltip stays while the pointer is on it. */
function _tipHide(isForced: boolean): void {
  if (!isForced && tooltip.matches(":hover")) return;
  tooltip.classList.remove("visible", "expanded");
}

function _tipPosition(control: HTMLElement): void {
  const { left, width, bottom } = control.getBoundingClientRect();
  const last = window.innerWidth - WIDTH - WINDOW_MARGIN;
  const centred = left + width / 2 - WIDTH / 2;
  const place = { left: clamp(centred, WINDOW_MARGIN, last), top: bottom + GAP, width: WIDTH };
  for (const [name, size] of Object.entries(place)) tooltip.style.setProperty(name, `${size}px`);
}

function _anyPanelOpen(): boolean {
  return topOverlay() !== undefined || document.querySelector(OPEN_PANELS) !== null;
}

/** Moves a cursor over the table's rows, and opens, selects and edits them with the keyboard. */

import { clamp } from "#js/lib/clamp.ts";
import { tabStops } from "#js/lib/focus.ts";
import { topOverlay } from "#js/lib/overlays.ts";
import { clearSelection, toggleSelection } from "../../actions/selection.ts";
import { logViewerOverlay } from "../../settings/log-viewer.ts";
import { settingsOverlay } from "../../settings/settings.ts";
import { getSection } from "../../state/sections.ts";
import { state } from "../../state/state.ts";
import { _openBatchEditModal } from "../../tools/openers.ts";
import { bulkBar } from "./bulk-bar.ts";
import { toggleExpand } from "./detail.ts";
import { topRows, updateSelectionUI } from "./selection.ts";

/** The place of the cursor among the drawn rows, or -1. */
let kbSelectedIdx = -1;

export function wireTableKeys(): void {
  document.addEventListener("keydown", takeKey);
}

/** Call this after the whole table was drawn. */
export function markDrawnRows(): void {
  kbSelectedIdx = Math.min(kbSelectedIdx, topRows().length - 1);
  _kbApplySelection();
  updateSelectionUI();
}

export function _kbApplySelection(): void {
  const rows = topRows();
  for (const [index, row] of rows.entries()) {
    row.classList.toggle("kb-selected", index === kbSelectedIdx);
    row.classList.toggle("kb-checked", state.selectedIds.has(Number(row.dataset.id)));
  }
  const isCalm = matchMedia("(prefers-reduced-motion: reduce)").matches;
  const behavior = isCalm ? "instant" : "smooth";
  rows[kbSelectedIdx]?.scrollIntoView({ block: "nearest", behavior });
}

export function _kbClearSelection(): void {
  kbSelectedIdx = -1;
  _kbApplySelection();
}

const EDITABLE = "input, textarea, select, [contenteditable]";
const PRESSABLE = "button, a[href], summary, [role=button]";

function takeKey(event: KeyboardEvent): void {
  const isTaken = event.defaultPrevented && !hasClosedDialog(event);
  if (isTaken || event.isComposing || !isTableInUse()) return;
  const act = actionOf(event);
  if (!act) return;
  event.preventDefault();
  act();
}

function actionOf(event: KeyboardEvent): (() => void) | undefined {
  const target = event.target instanceof Element ? event.target : document.body;
  const rows = topRows();
  if (rows.length === 0 || target.closest(EDITABLE)) return undefined;
  const cursor = rows[kbSelectedIdx];
  const moveBy = (step: number) => () => {
    kbSelectedIdx = clamp(kbSelectedIdx + step, 0, rows.length - 1);
    _kbApplySelection();
    // From now on, Enter is meant for the cursor's row and not for the button that was pressed last.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  };
  switch (event.key) {
    case "j":
    case "ArrowDown":
      return moveBy(1);
    case "k":
    case "ArrowUp":
      return moveBy(-1);
    case "Enter":
    case " ":
      // A focused button or link is pressed with the same keys.
      return cursor && !target.closest(PRESSABLE) ? () => cursor.click() : undefined;
    case "Tab": {
      // On to the row's own buttons and its details, or back to the bar of the selected rows.
      const next = event.shiftKey ? bulkBar : cursor;
      const stop = target === document.body && next ? tabStops(next)[0] : undefined;
      return stop && (() => stop.focus());
    }
    case "x":
      return cursor && (() => toggleSelection(Number(cursor.dataset.id)));
    case "e":
    case "E": {
      const isShortcut = event.metaKey || event.ctrlKey || event.altKey;
      return state.selectedIds.size > 0 && !isShortcut ? _openBatchEditModal : undefined;
    }
    case "Escape":
      return state.selectedIds.size > 0 ? clearSelection : closeDetails;
    default:
      return undefined;
  }
}

/** The Escape that closes the settings or the log viewer is meant for the table too. */
function hasClosedDialog({ key, target }: KeyboardEvent): boolean {
  const dialogs = [settingsOverlay, logViewerOverlay];
  return key === "Escape" && target instanceof Node && dialogs.some((el) => el.contains(target));
}

function closeDetails(): void {
  if (state.expandedRow !== undefined) toggleExpand(state.expandedRow);
  _kbClearSelection();
}

function isTableInUse(): boolean {
  const section = getSection() ?? "transactions";
  return section === "transactions" && !state.isMobile && !topOverlay();
}

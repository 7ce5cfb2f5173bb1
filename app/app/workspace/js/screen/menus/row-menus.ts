/** The menu that a right click on a row opens. */

import { h } from "#js/lib/dom.ts";
import { textOf } from "#js/lib/records.ts";
import { amountOf, descriptionOf } from "#js/row-fields.ts";
import { _filterByMerchant, _filterSimilar } from "../../actions/chips.ts";
import { selectOnly } from "../../actions/selection.ts";
import { writeClipboard } from "../../kit/clipboard.ts";
import { type MenuEntry, openMenuAt } from "../../kit/menu.ts";
import { fmtAmt } from "../../model/formats.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { addNotification } from "../../state/notices.ts";
import { state } from "../../state/state.ts";
import { openBulkCategories } from "../table/bulk-bar.ts";
import { expandRow } from "../table/detail.ts";
import { tbody } from "../table/elements.ts";
import { openRuleModal } from "./rule-modal.ts";

/** Keeps the menu whole when it is opened near the window's right or lower edge. */
const ROOM = { width: 220, height: 300 };

export const txContextMenu = h("div", { id: "txContextMenu" });

/** The row that the menu is open for. */
let _ctxTxId: number | undefined;
/**
 * Set at each opening and kept after the menu has closed. Whether a menu is open for a row is told
 * by _ctxTxId.
 */
let closeMenu: (() => void) | undefined;

/**
 * A single listener on the table body also serves rows that are drawn later. A right click outside
 * a row with an id keeps the browser's own menu.
 */
export function wireRowMenus(): void {
  tbody.addEventListener("contextmenu", (event) => {
    const row = event.target instanceof Element && event.target.closest<HTMLElement>("tr[data-id]");
    if (row) showTxContextMenu(event, Number(row.dataset.id));
  });
}

export function showTxContextMenu(event: MouseEvent, id: number): void {
  event.preventDefault();
  event.stopPropagation();
  if (!rowOf(id)) return;
  // In a window 1000 wide, a click at 990 opens the menu at 780, while one at 500 stays where it
  // is.
  const x = Math.min(event.clientX, innerWidth - ROOM.width);
  const y = Math.min(event.clientY, innerHeight - ROOM.height);
  const entry = (label: string, lead: string, onPress: () => void): MenuEntry => ({
    label,
    lead,
    onPress,
  });
  const menu = openMenuAt(
    x,
    y,
    [
      entry("Copy Amount", "copy", _ctxCopyAmount),
      entry("Copy Description", "type", _ctxCopyDesc),
      entry("Copy as JSON", "braces", () => withMenuRow((row) => _copyTxJson(row.id))),
      "separator",
      entry("Change Category…", "tag", _ctxChangeCategory),
      entry("Filter by Merchant", "filter", _ctxFilterMerchant),
      entry("Find Similar Amount", "equal", _ctxFilterSimilar),
      "separator",
      entry("Create Rule…", "plus-circle", _ctxCreateRule),
    ],
    {
      el: txContextMenu,
      // Runs however the menu is closed, so no later action can fall on a row whose menu is gone.
      onClose() {
        _ctxTxId = undefined;
      },
    },
  );
  closeMenu = menu.close;
  // Set only after the menu is open: should opening it close an earlier one, that one's onClose
  // would clear an id that was set before.
  _ctxTxId = id;
}

export function _closeTxCtx(): void {
  closeMenu?.();
}

// Each of these acts on the row that the menu is open for, and closes the menu.

export function _ctxCopyAmount(): void {
  withMenuRow((row) => copy(fmtAmt(amountOf(row)), "Copied", "Amount copied."));
}

export function _ctxCopyDesc(): void {
  withMenuRow((row) => copy(textOf(row.desc), "Copied", "Description copied."));
}

/** Opens the category list of the bulk bar, for this row alone. */
export function _ctxChangeCategory(): void {
  // The bulk bar works on the selection, so the row must be the only one selected before the list
  // opens. Otherwise the category would go to every row that was selected earlier.
  withMenuRow(({ id }) => {
    expandRow(id);
    selectOnly(id);
    openBulkCategories();
  });
}

export function _ctxFilterMerchant(): void {
  withMenuRow(({ id }) => _filterByMerchant(id));
}

export function _ctxFilterSimilar(): void {
  // The same tolerance that the find menu passes for "Similar amount ±5%".
  withMenuRow(({ id }) => _filterSimilar(id, 0.05));
}

export function _ctxCreateRule(): void {
  withMenuRow((row) => openRuleModal(descriptionOf(row)));
}

/**
 * Takes an id and not a row, because the button in a row's details calls it by name with the id. A
 * row that no longer exists is passed over silently.
 */
export async function _copyTxJson(id: number): Promise<void> {
  const row = rowOf(id);
  if (!row) return;
  const { date, amount, desc, raw, account, type, balance, cat, sub, tags, parsed } = row;
  // The fields are named one by one, so anything else that the row carries stays out of the copy.
  const copied = { id, date, amount, desc, raw, account, type, balance, cat, sub, tags, parsed };
  await copy(JSON.stringify(copied), "Copied!", "Transaction JSON copied to clipboard.");
}

/**
 * The message waits for the clipboard and appears only if the text was really written.
 */
async function copy(text: string, title: string, body: string): Promise<void> {
  if (await writeClipboard(text)) addNotification({ severity: "info", title, body });
}

/**
 * The row is looked up before the menu closes, since closing clears the id. The action runs last,
 * so it can open something of its own without this menu in the way. If the row is gone by then,
 * the menu just closes.
 */
function withMenuRow(act: (row: WorkspaceRow) => unknown): void {
  const row = _ctxTxId === undefined ? undefined : rowOf(_ctxTxId);
  _closeTxCtx();
  if (row) act(row);
}

function rowOf(id: number): WorkspaceRow | undefined {
  return state.ALL_DATA.find((row) => row.id === id);
}

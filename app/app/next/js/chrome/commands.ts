/** What the shell can be told to do, and the ways to tell it: keys, the menu and the palette. */

import type { MenuAction } from "@quibra/common";
import { formatMoney } from "#js/lib/money.ts";
import { topOverlay } from "#js/lib/overlays.ts";
import { accountOf, amountOf, catOf, dayOf, rawOf } from "#js/row-fields.ts";
import { applyTheme } from "../appearance.ts";
import { listLatestTransactions, type Transaction } from "../data/store-adapter.ts";
import { THEMES } from "../theme-registry.ts";
import { openCommandPalette, type PaletteCommand } from "../ui/command-palette.ts";
import { openEditTxnModal } from "../ui/edit-txn-modal.ts";
import { checkForUpdates } from "../update-status.ts";
import { VIEWS } from "../view-table.ts";

export interface ShellCommands {
  go(view: string, params?: Record<string, string>): void;
  toggleNav(): void;
  navBack(): void;
  navFwd(): void;
  openPalette(): void;
  /** Makes the current view show data that has changed. */
  refresh(): void;
  /** On a view without a search it does nothing. */
  focusSearch(): void;
}

const PALETTE_TRANSACTIONS = 200;

/** Each with Cmd or Ctrl, outside of fields. */
export function wireKeyboard(commands: ShellCommands): void {
  const byKey = new Map([
    ["\\", commands.toggleNav],
    ["[", commands.navBack],
    ["]", commands.navFwd],
    [",", () => commands.go("settings")],
    ["i", () => commands.go("import")],
    ["k", commands.openPalette],
  ]);
  window.addEventListener("keydown", (event) => {
    const { metaKey, ctrlKey, target } = event;
    const isInField = target instanceof Element && target.matches("input, textarea, select");
    const run = (metaKey || ctrlKey) && !isInField && byKey.get(event.key.toLowerCase());
    if (!run) return;
    event.preventDefault();
    run();
  });
}

/** The other entries of the application's menu name what the shell does not have. */
export function wireMenu(commands: ShellCommands): void {
  const byAction: Partial<Record<MenuAction, () => void>> = {
    settings: () => commands.go("settings"),
    openHelp: () => commands.go("settings", { intent: "help" }),
    openBills: () => commands.go("bills"),
    toggleSidebar: commands.toggleNav,
    commandPalette: commands.openPalette,
    // Behind a dialog, what is typed would filter a list that nobody sees.
    find: () => topOverlay() || commands.focusSearch(),
    checkForUpdates,
    undo: () => editField("undo"),
    redo: () => editField("redo"),
  };
  globalThis.quib?.onMenuAction?.((action) => byAction[action]?.());
}

/** Does what the browser does for the keys of Undo and Redo in a text field. */
function editField(command: "undo" | "redo"): void {
  if (document.activeElement?.matches(":read-write")) document.execCommand(command);
}

export async function showPalette({ go, toggleNav, refresh }: ShellCommands): Promise<void> {
  const commands: PaletteCommand[] = [
    ...VIEWS.map(({ id, label, icon }) => ({
      group: "Go",
      label,
      icon,
      search: `go ${label}`,
      run: () => go(id),
    })),
    ...THEMES.map(({ id, label }) => ({
      group: "Theme",
      label: `Switch to ${label}`,
      search: `theme ${label}`,
      run: () => applyTheme(id),
    })),
    {
      group: "Action",
      label: "Import transactions",
      hint: "⌘I",
      search: "import csv file upload",
      icon: "folder",
      run: () => go("import"),
    },
    {
      group: "Action",
      label: "Toggle sidebar",
      hint: "⌘\\",
      search: "sidebar collapse toggle",
      icon: "panel-left",
      run: toggleNav,
    },
  ];
  // At once: the first keys must not be lost while the store is read, or is busy with an import.
  const palette = openCommandPalette({ commands });
  palette.add(await loadTxnCommands(refresh));
}

async function loadTxnCommands(onSaved: () => void): Promise<PaletteCommand[]> {
  try {
    const transactions = await listLatestTransactions(PALETTE_TRANSACTIONS);
    return transactions.map((transaction) => txnCommand(transaction, onSaved));
  } catch (error) {
    console.error("[palette] load txns failed", error);
    return [];
  }
}

function txnCommand(transaction: Transaction, onSaved: () => void): PaletteCommand {
  const [raw, day] = [rawOf(transaction), dayOf(transaction)];
  return {
    group: "Txn",
    label: `${raw || "Unknown"} — ${formatMoney(amountOf(transaction))} · ${day}`,
    search: [raw, catOf(transaction), accountOf(transaction), day].filter(Boolean).join(" "),
    run: () => openEditTxnModal(transaction, { onSaved }),
  };
}

/** The rows with which the settings of both front ends bring records in and out. */

import { card, rowAction } from "./ui/settings-rows.ts";

/**
 * The data card calls nothing itself. Each of these is wired to the button of one row.
 */
interface DataActions {
  exportBackup(): void;
  /**
   * The row's text tells the user that a restore replaces the current data, so an implementation
   * that merges would need other words there.
   */
  importBackup(): void;
  openImporter(): void;
  removeAll(): void;
}

/**
 * The handlers are read from `actions` once, when the card is built, and handed over without their
 * object, so they must not rely on `this`.
 */
export function dataCard(actions: DataActions): HTMLElement {
  return card(
    rowAction({
      id: "settings-export",
      label: "Export Backup File",
      desc: "Download all transactions as a JSON backup.",
      actionLabel: "Export",
      onClick: actions.exportBackup,
    }),
    rowAction({
      id: "settings-restore",
      label: "Import Backup File",
      desc: "Restore transactions from a JSON backup. Replaces current data.",
      actionLabel: "Import",
      onClick: actions.importBackup,
    }),
    rowAction({
      id: "settings-importer",
      label: "Import transactions",
      desc: "Import a CSV / OFX / Mint file from your bank.",
      actionLabel: "Open Importer",
      onClick: actions.openImporter,
    }),
    rowAction({
      id: "settings-clear",
      label: "Remove all data",
      desc: "Permanently delete all transactions and accounts.",
      actionLabel: "Remove…",
      danger: true,
      onClick: actions.removeAll,
    }),
  );
}

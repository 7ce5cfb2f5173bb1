/** The Data tab: brings records in and out. All of it is done by `DataOps`. */

import { h } from "#js/lib/dom.ts";
import { card, rowAction, section } from "#js/ui/settings-rows.ts";
import { DataOps } from "../data-ops/data-ops.ts";

const rows = DataOps.isDemo ? demoRows() : ownRows();

export const settingsData = h(
  "div",
  { id: DataOps.isDemo ? "settingsDataDemo" : "settingsData" },
  section(
    { title: "Data", intro: "All data is stored locally on your device." },
    card(...rows.map(rowAction)),
  ),
);

type ActionRow = Parameters<typeof rowAction>[0];

function ownRows(): ActionRow[] {
  return [
    {
      id: "settingsImport",
      label: "Import transactions",
      desc: "Statements from your bank: CSV, OFX or QFX files.",
      actionLabel: "Import…",
      onClick: DataOps.openImportModal,
    },
    {
      id: "settingsExport",
      label: "Export a backup",
      desc: "Saves your transactions and accounts as a file, which is not encrypted.",
      actionLabel: "Export",
      onClick: DataOps.exportData,
    },
    {
      id: "settingsRestore",
      label: "Restore a backup",
      desc: "Replaces all transactions and accounts with those of a backup.",
      actionLabel: "Restore…",
      onClick: DataOps.importJSONFile,
    },
    {
      id: "settingsClear",
      label: "Remove all data",
      desc: "Permanently deletes all transactions, accounts and rules.",
      actionLabel: "Remove…",
      danger: true,
      onClick: DataOps.confirmClearAllData,
    },
  ];
}

/** The demo neither imports nor exports. It offers what its palette does. */
function demoRows(): ActionRow[] {
  const commands = DataOps.getCommandActions().filter(({ group }) => group !== "Rules");
  return commands.map(({ id, label, danger, action }) => {
    return { id: `settings-${id}`, label, desc: "", actionLabel: "Go", danger, onClick: action };
  });
}

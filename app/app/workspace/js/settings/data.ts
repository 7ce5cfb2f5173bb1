/** The Data tab: brings records in and out. All of it is done by `DataOps`. */

import { dataCard } from "#js/data-settings.ts";
import { h } from "#js/lib/dom.ts";
import { card, rowAction, section } from "#js/ui/settings-rows.ts";
import { DataOps } from "../data-ops/data-ops.ts";

export const settingsData = h(
  "div",
  { id: DataOps.isDemo ? "settingsDataDemo" : "settingsData" },
  section(
    { title: "Data", intro: "All data is stored locally on your device." },
    DataOps.isDemo ? demoCard() : ownCard(),
  ),
);

function ownCard(): HTMLElement {
  return dataCard({
    exportBackup: DataOps.exportData,
    importBackup: DataOps.importJSONFile,
    openImporter: DataOps.openImportModal,
    removeAll: DataOps.confirmClearAllData,
  });
}

/** The demo neither imports nor exports. It offers what its palette does. */
function demoCard(): HTMLElement {
  const commands = DataOps.getCommandActions().filter(({ group }) => group !== "Rules");
  const rows = commands.map(({ id, label, danger, action }) =>
    rowAction({
      id: `settings-${id}`,
      label,
      desc: "",
      actionLabel: "Go",
      danger,
      onClick: action,
    }),
  );
  return card(...rows);
}

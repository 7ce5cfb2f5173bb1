/** The Data tab: saves the records as a backup file, restores one, and removes them. */

import { dataCard } from "#js/data-settings.ts";
import { downloadBackup, readBackupFile, WHERE_DOWNLOADS_GO } from "#js/import/backup-files.ts";
import { type Child, h } from "#js/lib/dom.ts";
import { section } from "#js/ui/settings-rows.ts";
import { showToast } from "#js/ui/toast.ts";
import { clearAllData, importJSON } from "../../data/store-adapter.ts";
import { openModal } from "../../ui/modal.ts";
import { reportFailure } from "./tab.ts";

/**
 * What differs between the two dialogs that replace or remove the records. `confirmThenReload`
 * adds the rest: the Cancel button, the order of the steps and the reload.
 */
interface Confirmation {
  title: string;
  text: Child[];
  actionLabel: string;
  workingText: string;
  /** The words before the reason, if `run` fails. */
  failure: string;
  /**
   * The promise must settle only once the work is done, because the page reloads as soon as it
   * resolves. The value it resolves to is ignored.
   */
  run(): Promise<unknown>;
}

export function renderData(panel: HTMLElement): void {
  const picker = h("input", { type: "file", accept: ".json,application/json", hidden: true });
  picker.addEventListener("change", () => {
    // `files` can be null or empty, and then `file` is undefined and nothing is imported. The file
    // is taken out first, because clearing the value empties the list.
    const [file] = picker.files ?? [];
    // Otherwise choosing the same file again would not count as a change.
    picker.value = "";
    if (file) void onImport(file);
  });
  const rows = dataCard({
    exportBackup: onExport,
    // The input stays hidden and serves only to open the system's file dialog. Its change listener
    // carries on from there.
    importBackup: () => picker.click(),
    openImporter: () => location.assign("#/import"),
    removeAll: onClearAll,
  });
  const intro = "All data is stored locally on your device.";
  panel.append(section({ title: "Data", intro }, rows, picker));
}

/**
 * Changes no records, so unlike the other two actions it asks no question and needs no reload.
 */
export async function onExport(): Promise<void> {
  try {
    await downloadBackup();
    showToast(WHERE_DOWNLOADS_GO, { type: "info" });
  } catch (error) {
    reportFailure("Export failed", error);
  }
}

async function onImport(file: File): Promise<void> {
  let backup: unknown;
  try {
    // Reading comes before the question, so a file that cannot be read is reported without a
    // dialog that offers to replace the records.
    backup = await readBackupFile(file);
  } catch (error) {
    reportFailure("Could not read backup", error);
    return;
  }
  confirmThenReload({
    title: "Replace all data?",
    text: [
      "Importing this backup will replace all current transactions with the contents of ",
      h("b", {}, file.name),
      ". This cannot be undone.",
    ],
    actionLabel: "Replace",
    workingText: "Restoring… A large backup can take a few minutes.",
    failure: "Import failed",
    run: () => importJSON(backup),
  });
}

function onClearAll(): void {
  confirmThenReload({
    title: "Remove all data?",
    text: [
      "All transactions, accounts, and rules will be permanently deleted from this device. This cannot be undone.",
    ],
    actionLabel: "Remove All",
    workingText: "Removing…",
    failure: "Could not remove data",
    run: clearAllData,
  });
}

/** The reload makes sure that nothing on the page still holds the old records. */
function confirmThenReload(confirmation: Confirmation): void {
  const { title, text, actionLabel, workingText, failure, run } = confirmation;
  // The order matters: a failed `run` returns early, which leaves the dialog open and the page as
  // it was. Only a success closes the dialog and reloads.
  async function onClick(close: () => void): Promise<void> {
    try {
      await run();
    } catch (error) {
      reportFailure(failure, error);
      return;
    }
    close();
    location.reload();
  }
  openModal({
    title,
    size: "sm",
    content: h("p", { class: "settings__question" }, ...text),
    actions: [
      { label: "Cancel", onClick: (close) => close() },
      { label: actionLabel, variant: "primary", workingText, onClick },
    ],
  });
}

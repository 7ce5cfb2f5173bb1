/** Connects the workspace to the window around it. In a plain browser there is none. */

import type { MenuAction, UpdateVersion } from "@quibra/common";
import { withContent } from "#js/import/host-file.ts";
import { _handleAutoImport, tellFailure } from "./actions/auto-import.ts";
import { toggleCharts } from "./actions/charts.ts";
import { toggleSidebar } from "./actions/sidebar.ts";
import { redoAction, undoAction } from "./actions/undo.ts";
import { DataOps } from "./data-ops/data-ops.ts";
import { isDialogOpen } from "./kit/overlay.ts";
import { followSystemTheme } from "./kit/theme.ts";
import { openCmdPalette } from "./screen/palette.ts";
import { focusSearch } from "./screen/toolbar/search.ts";
import { FAQ } from "./settings/help.ts";
import { logViewer } from "./settings/log-viewer.ts";
import { settings } from "./settings/settings.ts";
import { _setUpdateStatus, showUpdateReady } from "./settings/updates.ts";
import { addNotification, dismissNotification } from "./state/notices.ts";
import { setSection } from "./state/sections.ts";
import { _openSearchReplace } from "./tools/openers.ts";

/**
 * The type demands an entry for each `MenuAction`, so a new action without a handler fails to
 * compile.
 */
const MENU_ACTIONS: Record<MenuAction | "searchReplace", () => unknown> = {
  undo: undoAction,
  redo: redoAction,
  find: focusSearch,
  export: () => DataOps.exportData(),
  toggleSidebar,
  toggleCharts,
  searchReplace: _openSearchReplace,
  commandPalette: openCmdPalette,
  settings: () => settings.open(),
  // Asks the host directly; without one, or if it offers no check, nothing happens.
  checkForUpdates: () => globalThis.quib?.checkForUpdates?.(),
  viewLogs: logViewer.open,
  openHelp: () => FAQ.open(),
  openBills: () => setSection("bills"),
};

/** Behind a dialog, nobody would see what these do. */
const ON_PAGE = new Set<string>([
  "undo",
  "redo",
  "find",
  "searchReplace",
  "toggleSidebar",
  "toggleCharts",
  "openBills",
]);

/** The notice of the update that is ready, which a later one replaces. */
let updateNotice: number | undefined;

/**
 * Needs `globalThis.quib` to be set beforehand, and should run once, since each call registers all
 * listeners again. A host may offer only some of the events, hence the optional calls.
 */
export function connectHost(): void {
  const { quib } = globalThis;
  if (!quib) return;
  quib.onThemeChange?.(followSystemTheme);
  quib.onMenuAction?.((action) => {
    // Only the actions in `ON_PAGE` are held back. Others, such as the settings or the logs, still
    // work while a dialog is open.
    const isHidden = isDialogOpen() && ON_PAGE.has(action);
    // The action comes from outside the page, so its name is looked up among the table's own
    // entries; an inherited one such as "toString" is ignored.
    if (!isHidden && Object.hasOwn(MENU_ACTIONS, action)) void MENU_ACTIONS[action]();
  });
  quib.onMenuImport?.((paths) => void importChosenFiles(paths));

  quib.onUpdateAvailable?.(({ version }) =>
    _setUpdateStatus("⬇", "accent", `Downloading v${version}…`),
  );
  quib.onUpdateDownloadProgress?.(({ percent }) =>
    _setUpdateStatus("⬇", "accent", `Downloading… ${percent}%`),
  );
  quib.onUpdateDownloaded?.(announceUpdate);
  quib.onUpdateNotAvailable?.(() => _setUpdateStatus("✓", "green", "Up to date"));
  // The page shows only that the check failed; the details go to the console.
  quib.onUpdateError?.(({ message }) => {
    _setUpdateStatus("⚠", "orange", "Update check failed");
    console.warn("[Updater]", message);
  });

  if (!quib.onAutoImport) return;
  console.log("[AutoImport] Listener registered");
  quib.onAutoImport((message) => void _handleAutoImport(message));
}

async function importChosenFiles(paths: readonly string[]): Promise<void> {
  // One file after another, each awaited, so a later file is imported after the earlier ones are
  // done.
  for (const path of paths) {
    // A rejected read becomes undefined instead of ending the loop, and `withContent` gives either
    // a file or an error to report.
    const file = withContent(await globalThis.quib?.readFile?.(path).catch(() => undefined));
    if ("error" in file) {
      console.error("[MenuImport]", file.error);
      tellFailure(`Import failed: ${path}`, file.error);
      // One bad file does not keep the rest from being imported.
      continue;
    }
    await DataOps.handleCSVFile(new File([file.content], file.name, { type: "text/csv" }));
  }
}

function announceUpdate({ version }: UpdateVersion): void {
  showUpdateReady(version);
  // Compared with undefined rather than tested for truth, so an id of 0 would be dismissed too.
  // The old notice goes first, leaving a single one about updates.
  if (updateNotice !== undefined) dismissNotification(updateNotice);
  updateNotice = addNotification({
    severity: "info",
    title: `Update ready (${version})`,
    body: "Restart quibra to install the latest version.",
  });
}

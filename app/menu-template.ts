/** The application menu's description; the desktop draws it, and the page does most of what it says. */

import type { MenuAction } from "@quibra/common";
import { WEBSITE } from "@quibra/common/build-settings";
import type { Menu, MenuItem, MenuRole } from "./desktop/types.ts";
import { STATEMENT_EXTENSIONS } from "./folders/statement-files.ts";
import type { HostContext } from "./lib/host-context.ts";

/**
 * One object shared by all menus, so it must not be changed in place.
 */
const SEPARATOR: MenuItem = { type: "separator" };

const standard = (...roles: MenuRole[]): MenuItem[] => roles.map((role) => ({ role }));

/**
 * Which items are disabled is settled here, so a change of `showsWorkspace` needs a newly built
 * menu. The clicks, by contrast, look for the window only when they happen.
 */
export function buildMenuTemplate(
  { desktop, sendToRenderer }: Pick<HostContext, "desktop" | "sendToRenderer">,
  showsWorkspace: boolean,
): Menu[] {
  const isMac = desktop.platform === "darwin";

  const action = (label: string, name: MenuAction, shortcut?: string): MenuItem => ({
    label,
    shortcut,
    // With no window open the action is dropped, not kept for the next one.
    click: () => sendToRenderer("onMenuAction", name),
  });
  /** The shell has nothing that these could act on. */
  const workspaceAction = (...args: Parameters<typeof action>): MenuItem => ({
    ...action(...args),
    disabled: !showsWorkspace,
  });
  const website = (label: string, path: string): MenuItem => ({
    label,
    disabled: !WEBSITE,
    click: () => desktop.openExternal(WEBSITE + path),
  });

  async function importFiles(): Promise<void> {
    const filters = [
      { name: "CSV / OFX / QFX", extensions: STATEMENT_EXTENSIONS },
      { name: "All Files", extensions: [] },
    ];
    // Cancelling gives an empty list, and the page then hears nothing.
    const paths = await desktop.openFiles({ filters, multiple: true });
    if (paths.length > 0) sendToRenderer("onMenuImport", paths);
  }

  // Built on every platform but shown on macOS alone; elsewhere its "Check for Updates…" and
  // "Settings…" have no place in the menu.
  const application = menu(
    "Quibra",
    [...standard("about"), action("Check for Updates…", "checkForUpdates")],
    [action("Settings…", "settings", ",")],
    standard("services"),
    standard("hide", "hideOthers", "showAll"),
    standard("quit"),
  );
  // Quit belongs to the application menu on macOS. Elsewhere there is none, so it ends this one.
  const file = menu(
    "File",
    [
      { label: "Import CSV…", shortcut: "N", click: () => void importFiles() },
      workspaceAction("Export CSV…", "export", "E"),
    ],
    standard(isMac ? "close" : "quit"),
  );
  // Undo and redo go to the page as actions, while cut, copy and paste are roles left to the
  // desktop.
  const edit = menu(
    "Edit",
    [action("Undo", "undo", "Z"), action("Redo", "redo", "Shift+Z")],
    standard("cut", "copy", "paste", "selectAll"),
    [action("Find…", "find", "F")],
  );
  const view = menu(
    "View",
    [
      action("Toggle Sidebar", "toggleSidebar", "\\"),
      workspaceAction("Toggle Charts", "toggleCharts", "Shift+C"),
      action("Command Palette…", "commandPalette", "K"),
      action("Subscriptions & Bills…", "openBills", "R"),
    ],
    [workspaceAction("View Logs", "viewLogs", "Shift+L")],
    standard("toggleDevTools"),
    standard("resetZoom", "zoomIn", "zoomOut"),
    standard("toggleFullScreen"),
  );
  const window = menu("Window", standard("minimize", "zoom"), standard("close"));
  // "About" moves here where there is no application menu. On macOS the spread adds no group at
  // all; an empty group would leave a separator at the end.
  const help = menu(
    "Help",
    [action("Quib Help…", "openHelp", "?")],
    [website("Quibra Website", "")],
    [website("Send Feedback", "/support"), website("Privacy Policy", "/privacy")],
    ...(isMac ? [] : [standard("about")]),
  );
  return isMac ? [application, file, edit, view, window, help] : [file, edit, view, help];
}

/** A separator stands between the groups. */
function menu(label: string, ...groups: MenuItem[][]): Menu {
  // Every group gets a separator in front, and `slice(1)` removes the first: [a, b] and [c] become
  // a, b, separator, c. Groups must not be empty, or two separators would meet.
  return { label, items: groups.flatMap((group) => [SEPARATOR, ...group]).slice(1) };
}

/** Whether the sidebar is expanded. It is collapsed at every load. */

import { writePref } from "#js/lib/prefs.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";

/** What the user decides also ends what the window's width has decided. */
export function toggleSidebar(): void {
  state._sidebarAutoHidden = false;
  showSidebar(!state.sidebarVisible);
}

export function showSidebar(isVisible: boolean): void {
  state.sidebarVisible = isVisible;
  writePref("sidebarVisible", String(isVisible));
  events.emit("sidebar");
}

/** Wires the sidebar's menus, handles and lists, and keeps its width in step with the window's. */

import { drawIcons } from "#js/lib/icons.ts";
import { toggleSidebar } from "../../actions/sidebar.ts";
import { state } from "../../state/state.ts";
import { renderCharts } from "../charts/strip.ts";
import { wireBulkCategories } from "./bulk-categories.ts";
import { wireBulkTags } from "./bulk-tags.ts";
import { wireCategories } from "./categories.ts";
import { fitSidebar } from "./fit.ts";
import {
  applySidebarState,
  closeMobileSidebar,
  initRailHoverExpand,
  toggleMobileSidebar,
  wireSplitters,
} from "./layout.ts";
import { sectionRail, sidebar, sidebarBackdrop, sidebarToggleBtn } from "./sidebar.ts";
import { wireTags } from "./tags.ts";

/** How long the window must have kept its size. */
const RESIZE_PAUSE_MS = 150;

/**
 * Handlers go on once per call, so this must run a single time, after the elements exist.
 * `applySidebarState` brings classes, width and toggle button in line with the state before the
 * first press.
 */
export function wireSidebar(): void {
  wireCategories();
  wireTags();
  wireBulkCategories();
  wireBulkTags();
  wireSplitters();
  applySidebarState();
  initRailHoverExpand();
  drawIcons(sidebar);
  // A press on a rail button bubbles up to the rail, so choosing a section also slides the mobile
  // sidebar out.
  for (const el of [sidebarBackdrop, sectionRail]) el.addEventListener("click", closeMobileSidebar);
  sidebar.addEventListener("keydown", (event) => {
    // `closeOnEscape` prevents the default of an Escape in an open search or sort panel, so that
    // key closes the panel and leaves the sidebar open.
    if (event.key === "Escape" && !event.defaultPrevented) closeMobileSidebar();
  });
  sidebarToggleBtn.addEventListener("click", () => {
    if (state.isMobile) toggleMobileSidebar();
    else toggleSidebar();
  });

  let resizing: ReturnType<typeof setTimeout> | undefined;
  window.addEventListener("resize", () => {
    // Each resize event restarts the wait, so a drag of the window's edge leads to one fit at its
    // end. The charts come second because fitting can change the room beside the sidebar.
    clearTimeout(resizing);
    resizing = setTimeout(() => {
      fitSidebar();
      renderCharts();
    }, RESIZE_PAUSE_MS);
  });
}

/** The sidebar's width and heights, and how it is expanded, collapsed and slid in. */

import { clamp } from "#js/lib/clamp.ts";
import { hasFocusWithin, tabStops } from "#js/lib/focus.ts";
import { readPref, writePref } from "#js/lib/prefs.ts";
import { showSidebar } from "../../actions/sidebar.ts";
import { wireHandle } from "../../kit/handle.ts";
import { state } from "../../state/state.ts";
import { catPane } from "./categories.ts";
import {
  panelSplitter,
  sectionRail,
  sidebar,
  sidebarBackdrop,
  sidebarSeparator,
  sidebarToggleBtn,
} from "./sidebar.ts";
import { tagPane } from "./tags.ts";

const WIDTH = "--sidebar-width";
const WIDTH_KEY = "quib_sidebar_width";
/**
 * Both the drag and `storedWidth` use these limits, so a width that a drag has saved is also
 * accepted when it is read back.
 */
const LEAST_WIDTH = 140;
const MOST_WIDTH = 520;
/** Below this width, dragging collapses the sidebar. */
const COLLAPSES_BELOW = 120;
const LEAST_PANE_HEIGHT = 60;
const FOLD_DELAY_MS = 120;

const { style: rootStyle } = document.documentElement;

/**
 * Brings the page in line with `state.sidebarVisible` and `state.isMobile`; it changes neither of
 * them. The width is set only while the sidebar is visible. When collapsed, the inline property is
 * removed, so the style sheet decides.
 */
export function applySidebarState(): void {
  const { sidebarVisible, isMobile } = state;
  sidebar.classList.toggle("sidebar-collapsed", !sidebarVisible);
  sidebar.classList.toggle("is-mobile", isMobile);
  if (sidebarVisible) {
    sectionRail.classList.remove("rail-expanded");
    setWidth(storedWidth());
  } else {
    rootStyle.removeProperty(WIDTH);
  }
  // Leaving the mobile layout must drop `mobile-open` and the backdrop, or they would still be
  // there on the next switch to it.
  if (!isMobile) closeMobileSidebar();
  showExpanded(isMobile ? sidebar.classList.contains("mobile-open") : sidebarVisible);
}

/** Without a width, the sidebar keeps the one that it has. */
export function setWidth(width: string | undefined): void {
  if (width) rootStyle.setProperty(WIDTH, width);
}

/** Returns undefined if the stored text is no width that a drag can have left. */
export function storedWidth(): string | undefined {
  // A missing entry fails the pattern and counts as 0, as does "wide". "40px" fits the pattern but
  // is under 140, so it is refused too.
  const width = readPref(WIDTH_KEY);
  const pixels = /^\d+(\.\d+)?px$/.test(width ?? "") ? Number.parseFloat(width ?? "") : 0;
  return pixels >= LEAST_WIDTH && pixels <= MOST_WIDTH ? width : undefined;
}

/** Shows the names of the sections while the pointer rests on the collapsed sidebar's rail. */
export function initRailHoverExpand(): void {
  let folding: ReturnType<typeof setTimeout> | undefined;
  sectionRail.addEventListener("pointerenter", () => {
    // Coming back within the delay cancels the pending fold, so the rail does not close under the
    // pointer.
    clearTimeout(folding);
    if (!state.sidebarVisible) sectionRail.classList.add("rail-expanded");
  });
  sectionRail.addEventListener("pointerleave", () => {
    clearTimeout(folding);
    folding = setTimeout(() => sectionRail.classList.remove("rail-expanded"), FOLD_DELAY_MS);
  });
}

export function wireSplitters(): void {
  wireHandle(panelSplitter, {
    getSize: () => sidebar.getBoundingClientRect().width,
    resize,
    onEnd() {
      // The property is empty after a collapse. A drag that ends collapsed therefore keeps the
      // width stored before it.
      const width = rootStyle.getPropertyValue(WIDTH);
      if (state.sidebarVisible && width) writePref(WIDTH_KEY, width);
    },
  });
  wireHandle(sidebarSeparator, { getSize: () => catPane.offsetHeight, resize: split });
}

/**
 * With 110 the sidebar collapses. With 125 it is shown, and the clamp raises the width to 140px.
 * `showSidebar` is called only when the visibility changes, not on each move.
 */
function resize(width: number): void {
  const isVisible = width >= COLLAPSES_BELOW;
  if (isVisible !== state.sidebarVisible) showSidebar(isVisible);
  if (isVisible) setWidth(`${clamp(width, LEAST_WIDTH, MOST_WIDTH)}px`);
}

function split(height: number): void {
  const total = catPane.offsetHeight + tagPane.offsetHeight;
  // With 300 in total and a height of 20, the categories get 60 and the tags 240. The sum stays
  // the same, so the separator moves without changing the height of both together.
  const above = clamp(height, LEAST_PANE_HEIGHT, total - LEAST_PANE_HEIGHT);
  // They shrink only if the window gets too low for both.
  catPane.style.flex = `0 1 ${above}px`;
  tagPane.style.flex = `0 1 ${total - above}px`;
}

export function toggleMobileSidebar(): void {
  const isOpen = sidebar.classList.toggle("mobile-open");
  sidebarBackdrop.classList.toggle("open", isOpen);
  showExpanded(isOpen);
  if (isOpen) tabStops(sidebar)[0]?.focus();
}

export function closeMobileSidebar(): void {
  sidebar.classList.remove("mobile-open");
  sidebarBackdrop.classList.remove("open");
  // In the desktop layout the toggle button tells of `sidebarVisible`, so only the classes are
  // cleared there.
  if (!state.isMobile) return;
  showExpanded(false);
  // Without this, the focus would stay on a control in the sidebar that has just slid out.
  if (hasFocusWithin(sidebar)) sidebarToggleBtn.focus();
}

function showExpanded(isExpanded: boolean): void {
  sidebarToggleBtn.classList.toggle("active", isExpanded);
  sidebarToggleBtn.ariaExpanded = String(isExpanded);
}

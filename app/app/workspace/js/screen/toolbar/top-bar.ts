/** The bar above everything: the section's name, the way back, the search and the notices. */

import { h } from "#js/lib/dom.ts";
import { createTopBar, createTopBarButton } from "#js/ui/top-bar.ts";
import {
  getNavState,
  getSection,
  getSectionLabel,
  type NavState,
  navBack,
  navForward,
  onNavChange,
  onSectionChange,
} from "../../state/sections.ts";
import { mobileOverflowBtn } from "../mobile/menu.ts";
import { openCmdPalette } from "../palette.ts";
import { demoWordEl, sidebarLogo, sidebarToggleBtn } from "../sidebar/sidebar.ts";
import { notifDropdown } from "./notifications.ts";
import { searchDropdown } from "./search.ts";

const viewName = h("h1", { id: "viewName", class: "quib-cut" });
const debugBadge = h("span", { id: "debugBadge", class: "ws-badge", hidden: true });
const navBackBtn = barButton("navBackBtn", "chevron-left", "Back", "⌘[", navBack);
const navFwdBtn = barButton("navFwdBtn", "chevron-right", "Forward", "⌘]", navForward);
const cmdSidebarBtn = barButton(
  "cmdSidebarBtn",
  "command",
  "Command palette",
  "⌘K",
  openCmdPalette,
);

export const topBar = createTopBar(h("div"), {
  draggable: true,
  slots: {
    left: [
      island("toggle", sidebarToggleBtn),
      island("nav-hist", navBackBtn, navFwdBtn),
      island("name", viewName),
    ],
    right: [
      island("debug", debugBadge),
      island("notices", notifDropdown),
      island("palette", cmdSidebarBtn),
      island("search", searchDropdown),
      island("more", mobileOverflowBtn),
    ],
  },
}).el;

showNavState(getNavState());

/** From now on, the bar names the section that is shown. Called once, after `initSections`. */
export function followSections(): void {
  onSectionChange(showName);
  onNavChange(showNavState);
  showName(getSection());
}

/** Shows the port of the developer API while the host runs it. */
export async function showDebugPort(): Promise<void> {
  // Without an answer there is nothing to show.
  const status = await globalThis.quib?.status?.().catch(() => undefined);
  if (!status?.debugPort) return;
  debugBadge.textContent = `DEBUG :${status.debugPort}`;
  debugBadge.hidden = false;
}

/** Called where the page only shows a sample household. */
export function showDemoMarks(): void {
  sidebarLogo.classList.add("demo-active");
  demoWordEl.hidden = false;
}

function showName(section: string | undefined): void {
  viewName.textContent = getSectionLabel(section);
}

function showNavState({ canBack, canForward }: NavState): void {
  navBackBtn.disabled = !canBack;
  navFwdBtn.disabled = !canForward;
}

function barButton(id: string, icon: string, label: string, kbd: string, onClick: () => void) {
  return Object.assign(createTopBarButton({ icon, label, kbd, onClick }), { id });
}

function island(id: string, ...content: HTMLElement[]) {
  return { id, render: (el: HTMLElement) => el.append(...content) };
}

/** Opens the toolbar's panels as sheets at the bottom of the window, over the dimmed page. */

import { h } from "#js/lib/dom.ts";
import { closeAllDropdowns, dropdownEvents, dropdownRegistry } from "../../kit/dropdown.ts";
import { closeMobileMenu } from "./menu.ts";

export const mobilePanelBackdrop = h("div", {
  id: "mobilePanelBackdrop",
  class: "mobile-backdrop",
  onmousedown: closeAllDropdowns,
  ontouchstart: closeAllDropdowns,
});

/** Called once. However a panel closes, the page is dimmed no longer. */
export function wireMobilePanels(): void {
  dropdownEvents.on("allClosed", hideMobilePanelBackdrop);
}

/** Without a panel of that id, only what is open closes. */
export function openMobilePanel(panelId: string, btnId?: string): void {
  closeMobileMenu();
  closeAllDropdowns();
  const dropdown = dropdownRegistry.find(({ panelEl }) => panelEl.id === panelId);
  const panel = dropdown?.panelEl ?? document.getElementById(panelId);
  if (!panel) return;
  if (dropdown) dropdown.open();
  else {
    for (const el of [panel, btnId && document.getElementById(btnId)]) {
      if (el) el.classList.add("open");
    }
  }
  showMobilePanelBackdrop();
}

export function showMobilePanelBackdrop(): void {
  mobilePanelBackdrop.classList.add("open");
}

export function hideMobilePanelBackdrop(): void {
  mobilePanelBackdrop.classList.remove("open");
}

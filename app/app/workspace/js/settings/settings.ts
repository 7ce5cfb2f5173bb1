/** The settings: a dialog with a list of tabs beside the panel of the active one. */

import { button, h } from "#js/lib/dom.ts";
import { moveFocus } from "#js/lib/focus.ts";
import { icon } from "#js/lib/icons.ts";
import { named } from "#js/ui/icon-btn.ts";
import { BankConnect } from "../data-ops/bank-connect.ts";
import { closeAllDropdowns } from "../kit/dropdown.ts";
import { createOverlay } from "../kit/overlay.ts";
import { press } from "../kit/press.ts";
import { renderAbout, settingsAbout } from "./about.ts";
import { settingsBankConnect } from "./bank-panel.ts";
import { settingsData } from "./data.ts";
import { loadServiceErrors } from "./diagnostics.ts";
import { FAQ, helpCentre, setHelpDialog } from "./help.ts";
import {
  renderAppearance,
  renderGeneral,
  settingsAppearance,
  settingsGeneral,
} from "./preferences.ts";
import { renderPrivacy, settingsPrivacy } from "./privacy.ts";
import { _renderReferralSettings, settingsReferral } from "./referral.ts";

/**
 * Opening calls draw for every tab, but show only for a tab that is named. Reopening on the last
 * tab therefore redraws stored choices without, for example, reading the mail account again.
 */
interface Tab {
  id: string;
  label: string;
  icon: string;
  panel: HTMLElement;
  /** Draws what is stored. Called whenever the settings open. */
  draw?(): void;
  /** Called whenever the tab is switched to. */
  show?(): unknown;
}

/**
 * The order here is the order of the buttons and of the panels.
 */
const TABS: readonly Tab[] = [
  {
    id: "general",
    label: "General",
    icon: "sliders-horizontal",
    panel: settingsGeneral,
    draw: renderGeneral,
  },
  {
    id: "appearance",
    label: "Appearance",
    icon: "palette",
    panel: settingsAppearance,
    draw: renderAppearance,
  },
  {
    id: "privacy",
    label: "Privacy",
    icon: "shield",
    panel: settingsPrivacy,
    draw: renderPrivacy,
  },
  {
    id: "data",
    label: "Data",
    icon: "database",
    panel: settingsData,
  },
  {
    id: "bank-connect",
    label: "Bank Connect",
    icon: "landmark",
    panel: settingsBankConnect,
    show: BankConnect.renderSettings,
  },
  {
    id: "referral",
    label: "Invite Friends",
    icon: "user-plus",
    panel: settingsReferral,
    show: _renderReferralSettings,
  },
  {
    id: "about",
    label: "About",
    icon: "info",
    panel: settingsAbout,
    draw: renderAbout,
    show: loadServiceErrors,
  },
  {
    id: "help",
    label: "Help",
    icon: "help-circle",
    panel: h("div", { id: "settingsHelp" }, ...helpCentre),
    show: FAQ._activate,
  },
];

/**
 * The button at each index belongs to the tab at the same index, which markTab relies on.
 */
const tabButtons = TABS.map(({ id, label, icon: glyph }) =>
  button(
    {
      id: `settingsTab-${id}`,
      class: "settings-nav-item settings__tab",
      role: "tab",
      "data-settings-tab": id,
      ...press("switchSettingsTab", id),
    },
    icon(glyph),
    label,
  ),
);
// Each panel is named by its button, so the id built here must match the one given to the button
// above.
for (const { id, panel } of TABS) {
  panel.classList.add("settings-section");
  panel.role = "tabpanel";
  panel.setAttribute("aria-labelledby", `settingsTab-${id}`);
}

const tabList = h(
  "div",
  {
    class: "settings-nav",
    role: "tablist",
    "aria-label": "Settings",
    // The list is a column in a wide window and a row in a narrow one.
    onkeydown: (event) =>
      moveFocus(event, tabButtons, "column") ?? moveFocus(event, tabButtons, "row"),
  },
  ...tabButtons,
);
const panels = h("div", { class: "settings-panels" }, ...TABS.map(({ panel }) => panel));
const dialog = h(
  "div",
  { class: "settings-dialog", "aria-label": "Settings" },
  tabList,
  panels,
  button(
    { class: "settings-close quib-icon-btn", ...named("Close"), ...press("closeSettings") },
    "×",
  ),
);
export const settingsOverlay = h("div", { id: "settingsOverlay" }, dialog);

const overlay = createOverlay(settingsOverlay, dialog);

export const closeSettings = overlay.close;

/**
 * openSettings is declared further down, but function declarations are hoisted, so it can be used
 * here already.
 */
export const settings = {
  open: openSettings,
  close: closeSettings,
  isOpen: overlay.isOpen,
};

// Gives the first opening without a tab something to show. It only marks the tab and does not call
// show, so nothing is fetched while the module loads.
markTab("general");
setHelpDialog(settings);

/** Without a tab, the one that was shown last is shown again. */
export function openSettings(tab?: string): void {
  closeAllDropdowns();
  // Storage may have changed since the last opening, so the choices are drawn again before the
  // dialog appears.
  for (const { draw } of TABS) draw?.();
  if (tab !== undefined) switchSettingsTab(tab);
  // Settings that are open already come to the top too, and the tab that is shown gets the focus.
  overlay.close();
  overlay.open();
}

/**
 * The id has to be one from the list above, since with any other no panel would be active.
 */
export function switchSettingsTab(id: string): void {
  markTab(id);
  // Not awaited: the panel is visible at once and fills when its data arrives.
  void TABS.find((tab) => tab.id === id)?.show?.();
  // All panels scroll in one container, so a new tab would otherwise start where the last one was
  // left.
  panels.scrollTop = 0;
}

function markTab(id: string): void {
  for (const [index, tab] of TABS.entries()) {
    const isActive = tab.id === id;
    const tabButton = tabButtons[index];
    tab.panel.classList.toggle("active", isActive);
    tabButton?.classList.toggle("active", isActive);
    // Only the active tab can be reached with the Tab key. The arrow keys lead from it to the
    // others.
    if (tabButton)
      Object.assign(tabButton, { ariaSelected: String(isActive), tabIndex: isActive ? 0 : -1 });
  }
}

/** The Settings view: a list of tabs beside a panel, which the active tab fills. */

import { button, h } from "#js/lib/dom.ts";
import { keepingFocus, moveFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import { renderAbout } from "./settings/about.ts";
import { renderAppearance } from "./settings/appearance.ts";
import { renderBankConnect } from "./settings/bank-connect.ts";
import { renderData } from "./settings/data.ts";
import { renderGeneral } from "./settings/general.ts";
import { renderHelp } from "./settings/help.ts";
import { renderImport } from "./settings/import.ts";
import { renderPrivacy } from "./settings/privacy.ts";
import style from "./settings/settings.css?inline";
import type { Tab } from "./settings/tab.ts";

export const TABS = [
  { id: "general", label: "General", icon: "sliders-horizontal", render: renderGeneral },
  { id: "appearance", label: "Appearance", icon: "palette", render: renderAppearance },
  { id: "privacy", label: "Privacy", icon: "shield", render: renderPrivacy },
  { id: "data", label: "Data", icon: "database", render: renderData },
  { id: "import", label: "Import", icon: "folder-input", render: renderImport },
  { id: "bank", label: "Bank Connect", icon: "landmark", render: renderBankConnect },
  { id: "help", label: "Help", icon: "help-circle", render: renderHelp },
  { id: "about", label: "About", icon: "info", render: renderAbout },
] as const satisfies readonly Tab[];

export function mount(host: HTMLElement, ctx: ViewContext): ViewHandle {
  addStyleOnce("quib-settings-view-styles-v1", style);
  let tabLife = new AbortController();

  const buttons = TABS.map((tab) =>
    button(
      { class: "settings__tab", role: "tab", "data-tab": tab.id, onclick: () => show(tab) },
      icon(tab.icon),
      tab.label,
    ),
  );
  const tabList = h(
    "div",
    {
      class: "settings__tabs",
      role: "tablist",
      "aria-label": "Settings",
      // The list is a column in a wide window and a row in a narrow one.
      onkeydown: (event) => moveFocus(event, buttons, "column") ?? moveFocus(event, buttons, "row"),
    },
    ...buttons,
  );
  const panel = h("div", { class: "settings__panel", role: "tabpanel" });
  host.append(h("div", { class: "settings" }, tabList, panel));
  drawIcons(tabList);
  show(firstTab(ctx));
  // In a narrow window the Help tab lies beyond the edge of the row.
  tabList.querySelector("[aria-selected=true]")?.scrollIntoView({ block: "nearest" });

  function show(tab: Tab): void {
    for (const each of buttons) {
      const isActive = each.dataset.tab === tab.id;
      each.ariaSelected = String(isActive);
      each.tabIndex = isActive ? 0 : -1;
    }
    tabLife.abort();
    tabLife = new AbortController();
    panel.ariaLabel = tab.label;
    keepingFocus(panel, () => {
      panel.replaceChildren();
      tab.render(panel, () => show(tab), tabLife.signal);
      drawIcons(panel);
    });
  }

  return {
    // Nothing here shows stored records, and a remount would throw the user back to General.
    isBusy: () => true,
    unmount() {
      tabLife.abort();
      host.replaceChildren();
    },
  };
}

/** Only the menu's Help command starts on another tab than General. */
function firstTab({ params }: ViewContext): Tab {
  const help = params.intent === "help" && TABS.find(({ id }) => id === "help");
  if (!help) return TABS[0];
  // The intent leaves the address, or the reload after a restore would open Help again.
  history.replaceState(null, "", "#/settings");
  return help;
}

/** The kit's page: what surrounds the views, and the small controls. */

import { button, h } from "#js/lib/dom.ts";
import { openContextMenu } from "#js/ui/context-menu.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { createSearchInput } from "#js/ui/search-input.ts";
import { createSidebar, type SidebarConfig } from "#js/ui/sidebar.ts";
import { createSplitter } from "#js/ui/splitter.ts";
import { createTopBar, createTopBarButton } from "#js/ui/top-bar.ts";
import { LONG_WORD } from "./payments.ts";
import { opened, type Section } from "./specimen.ts";

/**
 * The base for all four sidebars. It covers a shortcut, a group of two, an overlong label, a
 * disabled entry and a footer; one pane is given with markup and one as plain words.
 */
const SIDEBAR: SidebarConfig = {
  sections: [
    { id: "home", label: "Home", icon: "home", shortcut: "⌥1", pane: "<b>Home</b>'s pane" },
    { id: "list", label: "Transactions", icon: "list", group: "Money", pane: "Another pane" },
    { id: "long", label: LONG_WORD, icon: "landmark", group: "Money" },
    { id: "family", label: "Family", icon: "users", disabled: true },
  ],
  footerSections: [{ id: "settings", label: "Settings", icon: "settings" }],
};

/**
 * Builds new lists on each call, so the two search inputs that use it share no items.
 */
const getDropdownItems = () => [
  { section: "On this page", items: [{ value: "coffee", hint: "last search" }] },
  { section: "Recent", items: [{ value: "rent" }, { value: LONG_WORD }] },
];

export function showFrame({ specimen }: Section): void {
  showTopBar(specimen("Top bar", { width: "full", boxed: true }));
  // The frame's caption is also the sidebar's label. config is spread last, so each call can
  // override whatever SIDEBAR sets.
  const sidebar = (ariaLabel: string, width: number, config: SidebarConfig) => {
    const host = specimen(ariaLabel, { width, height: 280, boxed: true });
    return createSidebar(host, { ...SIDEBAR, ariaLabel, ...config });
  };
  // Without as const the layout would be typed as any string, which does not fit a config that
  // names its layouts.
  const list = { layout: "list", showIsland: false } as const;
  sidebar("List", 200, list);
  sidebar("Collapsed; peeks", 210, { ...list, initialCollapsed: true });
  sidebar("Rail with panes", 210, {});
  sidebar("Labelled rail", 230, { showLabels: true, activeSection: "list" });

  for (const orientation of ["vertical", "horizontal"] as const) {
    const host = specimen(`Splitter, ${orientation}`, { width: 280, height: 140, boxed: true });
    const target = h("div", { class: "kit-padded kit-sized" }, "Sized");
    // The limits are chosen to fit the frame: in the horizontal one, 140 high, a target at its
    // maximum of 120 leaves 20 for the splitter and the rest.
    const { el } = createSplitter({ orientation, target, min: 40, max: 120, initial: 80 });
    // The orientation is that of the dividing line: a vertical one has its neighbours side by
    // side, in a row, and a horizontal one has them above and below.
    host.style.flexDirection = orientation === "vertical" ? "row" : "column";
    // The splitter has to come between the element it sizes and the one that takes what is left.
    host.append(target, el, h("div", { class: "kit-padded" }, "The rest"));
  }
}

/**
 * The buttons are made once, outside the slots. Rendering a slot again would therefore move the
 * same button and not add a second one.
 */
function showTopBar(host: HTMLElement): void {
  const toggle = createTopBarButton({
    icon: "panel-left",
    label: "Sidebar",
    kbd: "⌘\\",
    active: true,
  });
  const back = createTopBarButton({ icon: "chevron-left", label: "Back" });
  const forward = createTopBarButton({ icon: "chevron-right", label: "Forward" });
  const command = createTopBarButton({ icon: "command", label: "Command Palette", kbd: "⌘K" });
  forward.disabled = true;
  createTopBar(host, {
    slots: {
      left: [
        { id: "nav-toggle", render: (el) => el.append(toggle) },
        { id: "nav-hist", render: (el) => el.append(back, forward) },
        { id: "crumb", render: (el) => el.append(h("b", { class: "quib-cut" }, "Transactions")) },
      ],
      center: [{ id: "status", render: (el) => el.append("Up to date") }],
      right: [
        { id: "cmd", render: (el) => el.append(command) },
        { id: "search", render: (el) => createSearchInput(el, { getDropdownItems }) },
      ],
    },
  });
}

export function showControls({ specimen, picture }: Section): void {
  // Each key becomes a button's label and each value is assigned to its DOM properties, so
  // "Active" ends up with aria-pressed="true" and "Rest" stays as it was made.
  const states = { Rest: {}, Active: { ariaPressed: "true" }, Disabled: { disabled: true } };
  const buttons = Object.entries(states).map(([name, state]) =>
    Object.assign(iconBtn("clock", name), state),
  );
  const alert = iconBtn("clock", "Alert");
  // Assigning className replaces the classes that iconBtn gave, where classList.add would have
  // kept them.
  alert.className = "notif-btn has-notifs";
  specimen("Icon buttons").append(...buttons, alert);

  createSearchInput(specimen("Collapsed search"), { initialMode: "collapsed" });
  createSearchInput(specimen("With text")).setValue("coffee");
  const search = createSearchInput(specimen("With suggestions"), { getDropdownItems });
  search.openDropdown();
  // Sent after the dropdown is open, so that the picture has a suggestion marked by the keyboard.
  search.input.dispatchEvent(new KeyboardEvent("keydown", { key: "ArrowDown" }));
  picture("Its suggestions", opened(".quib-search-dropdown"));
  search.closeDropdown();

  const items = [
    { label: "Edit…" },
    { label: "Copy merchant", disabled: true },
    { label: LONG_WORD },
    { divider: true },
    { label: "Delete", destructive: true },
  ];
  // The same menu twice, told apart by one key press: down starts from the top, at "Edit…", and up
  // starts from the end, at "Delete". Each menu is closed before the next opens.
  for (const [caption, key] of Object.entries({ Menu: "ArrowDown", "On Delete": "ArrowUp" })) {
    const menu = openContextMenu({ x: 0, y: 0, items });
    // The key goes to the document and not to the menu's element.
    document.dispatchEvent(new KeyboardEvent("keydown", { key }));
    picture(caption, opened(".ui-ctx"));
    menu.close();
  }

  const tip = { class: "quib-btn", "data-tip": "Command Palette", "data-tip-kbd": "⌘K" };
  specimen("Tooltip").append(button(tip, "Rest the pointer here"));
  const shortcut = h("span", { class: "quib-tooltip__kbd" }, "⌘K");
  // Built by hand, since the real one waits for a pointer. Its classes and structure have to
  // follow the tooltip's if those change.
  picture("As it shows", h("div", { class: "quib-tooltip" }, "Command Palette", shortcut));
}

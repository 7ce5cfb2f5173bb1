/** The sidebar: the rail of sections, and the panes that narrow the list. */

import { button, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { createHandle } from "../../kit/handle.ts";
import {
  getSectionLabel,
  SECTION_NAMES,
  type SectionName,
  setSection,
} from "../../state/sections.ts";
import { acctSidePane } from "./accounts.ts";
import { catPane } from "./categories.ts";
import { tagPane } from "./tags.ts";

const GLYPHS: Record<SectionName, string> = {
  home: "home",
  accounts: "landmark",
  transactions: "list",
  bills: "paperclip",
};

/** For the top bar. */
export const sidebarToggleBtn = button(
  { id: "sidebarToggleBtn", class: "quib-icon-btn", title: "Sidebar", "aria-label": "Sidebar" },
  icon("panel-left"),
);

export const sidebarLogo = h("span", { id: "sidebarLogo" }, "Q", h("span", {}, "uibra"));
/** Shown in the demo mode. */
export const demoWordEl = h("span", { id: "demoWordEl", hidden: true }, "Demo");

export const sectionRail = h(
  "nav",
  { class: "section-rail", "aria-label": "Sections" },
  h("div", { class: "sidebar-brand" }, sidebarLogo, demoWordEl),
  ...SECTION_NAMES.map(railButton),
  // Empty, except in the demo.
  h("div", { class: "sidebar-feedback" }),
);

/** The handle between the sidebar and the main area. */
export const panelSplitter = createHandle("panelSplitter", "Width of the sidebar", "vertical");
/** The handle between the categories and the tags. */
export const sidebarSeparator = createHandle(
  "sidebarSeparator",
  "Height of the categories",
  "horizontal",
);

export const sidebar = h(
  "aside",
  { class: "sidebar-collapsed", "aria-label": "Sidebar" },
  sectionRail,
  h("div", { class: "sidebar-panes" }, catPane, sidebarSeparator, tagPane, acctSidePane),
);

/** Dims the page behind the sidebar of the mobile layout. */
export const sidebarBackdrop = h("div", { id: "sidebarBackdrop" });

/** Until the sections are there, a press does nothing. */
function railButton(name: SectionName): HTMLButtonElement {
  const label = getSectionLabel(name);
  const props = { class: "rail-btn", "data-section-target": name, title: label };
  const onclick = () => setSection(name);
  return button(
    { ...props, onclick },
    icon(GLYPHS[name]),
    h("span", { class: "rail-label" }, label),
  );
}

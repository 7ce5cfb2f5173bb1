/** The column of views at the window's side, which can be resized and collapsed to a rail. */

import { drawIcons } from "#js/lib/icons.ts";
import { readPref, writePref } from "#js/lib/prefs.ts";
import { createSidebar, type SectionDefinition, type Sidebar } from "#js/ui/sidebar.ts";
import { createSplitter } from "#js/ui/splitter.ts";
import { setState } from "../app-state.ts";
import { readNavPeek } from "../appearance.ts";
import { VIEWS, type ViewEntry } from "../view-table.ts";

const COLLAPSED_KEY = "quib-next-nav-collapsed";
const WIDTH_KEY = "quib-next-nav-width";

const WIDTH = { min: 160, max: 360, usual: 200, collapseThreshold: 100 };

export function mountSidebar(go: (id: string) => void): Sidebar {
  const column = document.getElementById("nav-mount") ?? undefined;
  const handleMount = document.getElementById("nav-splitter-mount");
  const startsCollapsed = readPref(COLLAPSED_KEY) === "true";

  const sectionsOf = (wanted: ViewEntry["place"]): SectionDefinition[] =>
    VIEWS.filter(({ place }) => place === wanted).map(({ id, label, icon }) => ({
      id,
      label,
      icon,
      // The shell marks the mounted view too. Going there again would drop the route's parameters.
      onSelect: (_, { cause }) => cause === "click" && go(id),
    }));
  const sidebar = createSidebar(column ?? null, {
    ariaLabel: "Main navigation",
    layout: "list",
    showIsland: false,
    activeSection: "home",
    initialCollapsed: startsCollapsed,
    peekOnHover: readNavPeek,
    sections: sectionsOf("main"),
    footerSections: sectionsOf("footer"),
    onIconsReady: drawIcons,
    onCollapseChange(isCollapsed) {
      writePref(COLLAPSED_KEY, String(isCollapsed));
      showCollapsed(isCollapsed);
      // It comes back as wide as it was, and that is the width to start with from now on.
      if (!isCollapsed) splitter.setSize(splitter.getSize());
    },
  });

  const storedWidth = Number.parseInt(readPref(WIDTH_KEY) ?? "", 10);
  const splitter = createSplitter({
    target: column,
    min: WIDTH.min,
    max: WIDTH.max,
    initial: storedWidth || (startsCollapsed ? WIDTH.min : WIDTH.usual),
    persistKey: WIDTH_KEY,
    collapseThreshold: WIDTH.collapseThreshold,
    onCollapseChange: sidebar.setCollapsed,
  });
  handleMount?.append(splitter.el);
  showCollapsed(startsCollapsed);

  function showCollapsed(isCollapsed: boolean): void {
    column?.classList.toggle("is-collapsed", isCollapsed);
    handleMount?.toggleAttribute("hidden", isCollapsed);
    setState({ sidebarCollapsed: isCollapsed });
  }

  return sidebar;
}

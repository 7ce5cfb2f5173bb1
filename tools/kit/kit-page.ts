/** The page of `npm run kit`: every widget in every state, for whoever changes one. */

import { h } from "#js/lib/dom.ts";
import { drawIcons } from "#js/lib/icons.ts";
import { initTooltips } from "#js/ui/tooltip.ts";
import { applyTheme } from "../../app/app/next/js/appearance.ts";
import { DEFAULT_THEME_ID, THEMES } from "../../app/app/next/js/theme-registry.ts";
import { showCards, showCharts, showClassicCharts, showDocuments } from "./content.ts";
import { showConversations } from "./conversations.ts";
import { showFilters, showPickers } from "./filters.ts";
import { showControls, showFrame } from "./frame.ts";
import "./kit.css";
import { type Section, sectionIn } from "./specimen.ts";
import { showList, showTables, showToolbars } from "./tables.ts";

/**
 * The order here is the order on the page. A title also becomes the section's id, which starts the
 * name of its picture files: "List" gives kit-list. Two titles must therefore differ by more than
 * their capitals.
 */
const SECTIONS: Record<string, (section: Section) => void> = {
  List: showList,
  Tables: showTables,
  Toolbars: showToolbars,
  Filters: showFilters,
  Pickers: showPickers,
  Charts: showCharts,
  Months: showClassicCharts,
  Cards: showCards,
  Frame: showFrame,
  Controls: showControls,
  Documents: showDocuments,
  Conversations: showConversations,
};

const APPEARANCES = { "": "As the theme and the system say", light: "Light", dark: "Dark" };

/**
 * The order matters: main is in the document before the sections are filled, because widgets are
 * opened and measured there, and the theme is set by then. The icons are drawn last, in one pass
 * over what the sections have added.
 */
export function mountKit(host: HTMLElement): void {
  const themes = Object.fromEntries(THEMES.map(({ id, label }) => [id, label]));
  const header = h(
    "header",
    { class: "kit-header" },
    h("h1", {}, "Quibra's widgets"),
    choice("Theme", themes, applyTheme),
    choice("Appearance", APPEARANCES, (scheme) => {
      // An inline style on the body, which stays when another theme is chosen.
      document.body.style.colorScheme = scheme;
    }),
  );
  const main = h("main", { class: "kit-main" });
  host.append(header, main);
  applyTheme(DEFAULT_THEME_ID);
  initTooltips();
  for (const [title, show] of Object.entries(SECTIONS)) show(sectionIn(main, title));
  drawIcons(main);

  // Opening the popovers for their pictures has led the focus down the page.
  header.querySelector("select")?.focus();
}

/**
 * Calls onChoose only when the reader changes the selection, so a starting value has to be applied
 * separately, as mountKit does with the default theme.
 */
function choice(label: string, options: Record<string, string>, onChoose: (id: string) => void) {
  const entries = Object.entries(options).map(([value, text]) => h("option", { value }, text));
  const select = h("select", { class: "quib-field", "aria-label": label }, ...entries);
  select.addEventListener("change", () => onChoose(select.value));
  return select;
}

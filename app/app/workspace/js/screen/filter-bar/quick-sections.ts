/** The quick filters in the add-condition menu: the direction and the source of the money. */

import { button, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { press } from "../../kit/press.ts";
import { createQuickControls } from "../toolbar/quick-controls.ts";

const controls = createQuickControls("tbl_");

const tblFltDirItem = sectionRow("tblFltDirItem", "dir", "arrow-down-up", "Direction");
const tblFltDirSection = h("div", { id: "tblFltDirSection" }, controls.direction);
const tblFltSrcItem = sectionRow("tblFltSrcItem", "src", "landmark", "Source");
const tblFltSrcSection = h("div", { id: "tblFltSrcSection" }, ...controls.sources);

export const quickSections = [tblFltDirItem, tblFltDirSection, tblFltSrcItem, tblFltSrcSection];
export const renderQuickSections = controls.render;

/** Unfolds the section "dir", or with any other id the one of the sources, or folds it. */
export function _toggleTblFltSection(id: string): void {
  const [row, section] =
    id === "dir" ? [tblFltDirItem, tblFltDirSection] : [tblFltSrcItem, tblFltSrcSection];
  row.ariaExpanded = String(row.classList.toggle("open", section.classList.toggle("open")));
}

function sectionRow(id: string, section: string, glyph: string, label: string): HTMLButtonElement {
  const props = { id, class: "quib-menu-row", "aria-expanded": "false" };
  return button(
    { ...props, ...press("_toggleTblFltSection", section) },
    icon(glyph),
    h("span", { class: "tbl-flt-name" }, label),
    icon("chevron-right"),
  );
}

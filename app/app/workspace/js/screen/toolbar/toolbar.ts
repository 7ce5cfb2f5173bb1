/** The bar above the table, with the totals and what narrows and arranges the rows. */

import { h } from "#js/lib/dom.ts";
import { attachAdaptiveToolbar } from "#js/ui/adaptive-toolbar.ts";
import { pivotDropdown } from "../charts/pivot.ts";
import { chartToggleBtn } from "../charts/strip.ts";
import { tblFltBtnWrap } from "../filter-bar/add-menu.ts";
import { tblFltHistBtnWrap } from "../filter-bar/history-menu.ts";
import { acctDropdown } from "./account-picker.ts";
import { dateDropdown } from "./date-picker.ts";
import { redoDropdown, undoDropdown } from "./history-menus.ts";
import { pager } from "./pager.ts";
import { fltDropdown } from "./quick-filters.ts";
import { summary } from "./summary.ts";
import { viewMenu } from "./view-menu.ts";

/** Where there is no room, the controls with the lowest priority go into a menu first. */
const island = h(
  "div",
  { class: "ws-island", "data-testid": "totals-island" },
  withPriority(summary, 100),
  withPriority(dateDropdown, 80),
  withPriority(acctDropdown, 70),
  withPriority(fltDropdown, 75),
  withPriority(tblFltBtnWrap, 60),
  withPriority(tblFltHistBtnWrap, 20),
  withPriority(pivotDropdown, 55),
  withPriority(chartToggleBtn, 30),
  withPriority(viewMenu, 40),
  withPriority(undoDropdown, 50),
  withPriority(redoDropdown, 50),
  withPriority(pager, 90),
);

export const toolbar = h("div", { class: "ws-toolbar" }, island);

/** Called once the bar is on the page. */
export function wireToolbar(): void {
  const moreClass = "view-menu-btn toolbar-icon-btn";
  try {
    attachAdaptiveToolbar(island, { moreTitle: "More actions", moreClass });
  } catch (error) {
    console.warn("[adaptive-toolbar] attach failed", error);
  }
}

function withPriority(control: HTMLElement, priority: number): HTMLElement {
  control.dataset.toolbarPriority = String(priority);
  return control;
}

/** The pane of accounts in the sidebar. Its list is drawn with the toolbar's, by `account-picker.ts`. */

import { button, h, setChildren } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { press } from "../../kit/press.ts";

const acctSideChevron = h("span", { id: "acctSideChevron" }, icon("chevron-down"));
const toggleBtn = button(
  { class: "acct-pane__toggle", "aria-expanded": "true", ...press("toggleAcctSidePane") },
  acctSideChevron,
  h("span", { class: "quib-caption" }, "Accounts"),
);

/** Shown while an account is deselected. */
export const acctSideClearBtn = button(
  {
    id: "acctSideClearBtn",
    class: "quib-btn quib-btn--ghost",
    hidden: true,
    ...press("selectAllAccts"),
  },
  "Select all",
);

export const acctSideList = h("div", { id: "acctSideList" });
const acctSideScroll = h("div", { id: "acctSideScroll" }, acctSideList);

/** For the sidebar. */
export const acctSidePane = h(
  "section",
  { id: "acctSidePane", "aria-label": "Accounts" },
  h("header", { class: "pane-header" }, toggleBtn, acctSideClearBtn),
  acctSideScroll,
);

/** Folds or unfolds the pane. Returns whether it is open now. */
export function toggleSidePane(): boolean {
  const isCollapsed = acctSidePane.classList.toggle("collapsed");
  acctSideScroll.hidden = isCollapsed;
  toggleBtn.ariaExpanded = String(!isCollapsed);
  setChildren(acctSideChevron, icon(isCollapsed ? "chevron-right" : "chevron-down"));
  drawIcons(acctSideChevron);
  return !isCollapsed;
}

/** Nests the regions of the page. Each region builds its own elements and exports them. */

import { h } from "#js/lib/dom.ts";
import { bankLinkOverlay } from "../data-ops/bank-dialog.ts";
import { folderMgrOverlay } from "../data-ops/folders.ts";
import { notifToastWrap } from "../kit/toasts.ts";
import { tooltip } from "../kit/tooltip.ts";
import { balanceSheet } from "../sections/accounts.ts";
import { billsPage } from "../sections/bills.ts";
import { dashboard } from "../sections/home/home.ts";
import { logViewerOverlay } from "../settings/log-viewer.ts";
import { settingsOverlay } from "../settings/settings.ts";
import { onboardingOverlay } from "../settings/welcome.ts";
import { beditOverlay } from "../tools/batch-edit.ts";
import { srPanel } from "../tools/search-replace.ts";
import { trainingOverlay } from "../tools/training/modal.ts";
import { trlOverlay } from "../tools/training/review.ts";
import { classicCharts } from "./charts/classic.ts";
import { chartsResizeHandle, chartsStrip } from "./charts/strip.ts";
import { emptyState } from "./empty-state.ts";
import { filterBar } from "./filter-bar/bar.ts";
import { rowFindMenu } from "./menus/find-menu.ts";
import { txContextMenu } from "./menus/row-menus.ts";
import { ruleContextMenu, ruleOverlay } from "./menus/rule-modal.ts";
import { similarPopupOverlay } from "./menus/similar-popup.ts";
import { mobileList } from "./mobile/list.ts";
import { mobileMenuBackdrop, mobileMenuPanel } from "./mobile/menu.ts";
import { mobilePanelBackdrop } from "./mobile/panels.ts";
import { cmdOverlay } from "./palette.ts";
import { panelSplitter, sidebar, sidebarBackdrop } from "./sidebar/sidebar.ts";
import { bulkBar } from "./table/bulk-bar.ts";
import { columnContextMenu } from "./table/columns.ts";
import { tableWrap } from "./table/table.ts";
import { toolbar } from "./toolbar/toolbar.ts";
import { topBar } from "./toolbar/top-bar.ts";

/** Fills the body. */
export function mountSkeleton(): void {
  // Sets the name as the section's data-section attribute, so section("home", dashboard) gives a
  // section element marked "home" that holds the dashboard.
  const section = (name: string, ...content: Node[]) =>
    h("section", { "data-section": name }, ...content);
  // The imported regions are finished elements, created when their modules load, so this step
  // places them and draws nothing. A DOM node has one parent: a second call would move the same
  // nodes into a new main element and leave the first one with empty sections. The order of the
  // arguments is the order in the document, which reading and tabbing follow by default.
  const mainArea = h(
    "main",
    { class: "main-area" },
    topBar,
    section("home", dashboard),
    section("accounts", balanceSheet),
    section(
      "transactions",
      toolbar,
      filterBar,
      srPanel,
      chartsStrip,
      chartsResizeHandle,
      classicCharts,
      bulkBar,
      tableWrap,
      mobileList,
      emptyState,
    ),
    section("bills", billsPage),
  );
  // Prepending keeps what the body already holds and puts these nodes ahead of it, in the order
  // given. Menus and overlays are siblings of the workspace, not children of a section, so hiding
  // a section does not hide them. Where two of them share a stacking level, the later one paints
  // over the earlier, so changing the order can change which is on top.
  document.body.prepend(
    h("div", { id: "workspace" }, sidebar, sidebarBackdrop, panelSplitter, mainArea),
    notifToastWrap,
    tooltip,
    txContextMenu,
    columnContextMenu,
    mobileMenuBackdrop,
    mobileMenuPanel,
    mobilePanelBackdrop,
    rowFindMenu,
    similarPopupOverlay,
    beditOverlay,
    cmdOverlay,
    ruleContextMenu,
    ruleOverlay,
    settingsOverlay,
    logViewerOverlay,
    onboardingOverlay,
    folderMgrOverlay,
    bankLinkOverlay,
    trainingOverlay,
    trlOverlay,
  );
}

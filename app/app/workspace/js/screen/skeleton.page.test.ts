import { expect, test } from "vitest";
import { all } from "#js/ui/testing.ts";
import { row, showRows } from "../testing.ts";

/** Style sheets, help texts and the console know the page's elements by these. */
const IDS = `
  panelSplitter sidebarToggleBtn sidebarLogo demoWordEl sidebarBackdrop viewName navBackBtn
  navFwdBtn searchMount searchInput searchClear searchDropdown searchBtn searchPanel
  searchHistory notifDropdown notifBtn notifPanel notifBadge notifList notifEmpty debugBadge
  cmdSidebarBtn mobileOverflowBtn mobileMenuPanel mobileMenuBackdrop dateDropdown dateBtn
  datePanel dateYearRow monthGrid monthHint rangeYearLabel acctDropdown acctBtn acctPanel
  acctList acctSearchInput acctPartial fltBtn fltBadge dir_all dir_debits dir_credits f_zelle
  f_paypal f_venmo f_cc f_income f_needs needsReviewRow needsReviewBadge viewMenuBtn
  viewMenuPanel vopt1 vopt2 vopt3 voptFit viewColToggles voptPagesizeRow voptPsCustom
  voptVirtualScroll perPageLabel undoDropdown voptUndo undoPanel redoDropdown voptRedo redoPanel
  chartToggleBtn actPrev actNext hStatCount hStatSpent hStatIn hStatNet hStatDebitCnt
  hStatCreditCnt hStatTrue hStatTrueWrap catPane sidebarSeparator catTree catSearchInput
  catSearchToggle catSearchWrap catSortBtn catSortPanel catToggleExpandBtn catUsedBtn
  catOverflowWrap catOverflowBtn catOverflowPanel catBulkBtn bulkCatPopup bulkCatTree
  bulkCatSelection bulkCatSelLabel bulkCatApplyBtn bulkCatFeedback bulkCatCount tagPane tagCloud
  tagSearchInput tagSearchWrap tagFilterBtn tagSortBtn tagSortPanel tagUsedBtn tagUntagBtn
  tagClearBtn tagOverflowWrap tagOverflowBtn tagOverflowPanel tagAddBtn bulkTagPopup
  bulkTagInput bulkFeedback acctSidePane acctSideScroll acctSideList acctSideChevron
  acctSideClearBtn filterBar filterBarDropdown catClearBtn tblFltBtnWrap tblFltBtn
  tblFltTypeMenu tblFltTypeView tblFltPickerView tblFltPickerHdrTitle tblFltPanelContent
  tblFltPanelHint tblFltPanelOpIs tblFltPanelOpIsNot tblPanelList tblPanelSearch
  tblPanelTextInput tblAmtVal1 tblAmtVal2 tblFltDirSection tblFltSrcSection tblFltDirItem
  tblFltSrcItem tblFltHistBtnWrap tblFltHistTbBtn tblFltHistPanel tblFltHistPanelTb chartsStrip
  chartsResizeHandle pivotContent pivotStripCats pivotStripPie pivotStripPieTitle
  pivotStripTopCat pivotStripTopCatTitle pivotCardsResizer chartDonut chartTrend trendLegend
  chartCashFlow tableWrap tableSkeleton mainTable tbody emptyState emptyActions bulkBar
  bulkCount bulkCategorize bulkBarCatDropdown bulkTag bulkBarTagPopup bulkBarTagInput bulkDelete
  bulkTrainAI bulkEdit bulkDismiss bulkActionsBtn mobileList mobilePanelBackdrop mmCount mmSpent
  mmIncome mmNet mmPageInfo mmPrev mmNext mmUndo mmRedo quib-tooltip tip-short tip-full
  notifToastWrap txContextMenu rowFindMenu columnContextMenu ruleContextMenu ruleOverlay
  rulePattern ruleCat ruleSub ruleTags ruleDesc similarPopupOverlay similarPopupTitle
  similarPopupSummary similarPopupBody cmdOverlay cmdInput cmdList settingsOverlay settingsData
  installUpdateBtn logViewerOverlay dp_30d dp_ytd dp_6m dp_1y dp_all
`;

test("every element that is known by its id is there once, and every control has its function", async () => {
  await showRows([row(1)]);
  const ids = IDS.trim().split(/\s+/);
  expect(ids.filter((id) => all(`[id="${id}"]`).length !== 1)).toEqual([]);
  const names = all("[data-action]").map(({ dataset }) => dataset.action ?? "");
  expect(names.filter((name) => typeof Reflect.get(globalThis, name) !== "function")).toEqual([]);
});

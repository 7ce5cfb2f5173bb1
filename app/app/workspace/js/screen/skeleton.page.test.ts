/*
 * Guards the names by which other code reaches the page. It shows one row, then checks two lists
 * kept as plain text: ids, each of which must belong to exactly one element, and functions, each
 * of which must be a global. The functions named by the `data-action` attributes then on the page
 * are checked along with the second list. Renaming an element or a function therefore means
 * changing its list here, together with whatever uses the old name.
 */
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
  installUpdateBtn logViewerOverlay dp_30d dp_ytd dp_6m dp_1y dp_all srPanel srClose srFindInput
  srReplaceInput srCaseSensitive srWholeWord srMatchCount srAddFieldBtn srAddFieldMenu srCancel
  srApplyBtn beditOverlay beditClose beditCancel beditSummary beditCatEnable beditCatTrigger
  beditCatDropdown beditMerchantSetBlock beditMerchantInput beditMerchantReplaceBlock
  beditFindInput beditReplaceInput beditCaseSensitive beditMatchCount beditPromoteRule
  beditPromoteRuleLabel beditTagAddInput beditTagsAddChips beditTagsRemovePool beditApplyBtn
`;

/** The console and scripts call these functions by their global names. */
const FUNCTIONS = `
  setDatePreset setDateYear shiftRangeYear clickMonth openDatePicker filterAcctList
  selectAllAccts clearAllAccts toggleAcct startRenameAcct commitRenameAcct toggleAcctSidePane
  setDirection setTypeFilter clearFilters _toggleFilterBarDropdown renderTblFilterBar
  toggleTblLogic setTblCondOp removeTblCondValue removeTblCondition clearTableFilters
  saveTblFilters _openTblTypeMenu _startTblFilter _openTblPicker _tblPickerItemClick
  _filterTblPickerList _applyTblPicker _tblTextAdd _tblTextRemove _tblPanelShowPicker
  _tblPanelBack _tblPanelSetOp _tblPanelApply _tblPanelItemClick _filterTblPanelList
  _tblPanelTextAdd _tblPanelTextRemove _tblSetAmountOp _toggleTblFltSection
  _toggleTblHistDropdown _applyTblHistItem setViewMode setPageSize setPageSizeCustom
  toggleVirtualScroll sortBy goPage toggleExpand applyFilters fitColumns toggleTagsCol
  toggleColumnVisibility toggleCharts toggleSelection selectAll clearSelection updateSelectionUI
  showTxContextMenu _ctxCopyAmount _ctxCopyDesc _ctxChangeCategory _ctxFilterMerchant
  _ctxFilterSimilar _ctxCreateRule _closeTxCtx _syncSearchClear toggleCatExpand
  toggleCatExpandAll toggleCatParent toggleCatSub expandAllCats collapseAllCats renderCatTree
  toggleCatSearch toggleCatSort setCatSort toggleCatUsed isolateCat isolateSub
  invertCatSelection resetCatFilter resetAllFilters renderTagCloud toggleTag toggleTagUsed
  toggleUntagMode removeTag removeTagFromTx clearTagFilter toggleTagSearch toggleTagSort
  setTagSort toggleBulkTagPopup bulkApplyTag toggleBulkCatPopup updateBulkSubSelect
  bulkApplyCategory selectBulkCat clearBulkCatSelection addNotification dismissNotification
  clearAllNotifications _dismissToast undoAction redoAction undoToIndex redoToIndex goPrevPage
  goNextPage clearSearch _tipExpand openBills closeBills renderBillsSection _homeSetPeriod
  _homeNavToTx _homeToggleAcctGroup _acctToggleGroup showAcctContextMenu toggleNeedsReviewFilter
  _togglePivotSection _togglePivotShowAll setPivotDim _toggleSubPivot _selectPieCat
  toggleMobileMenu closeMobileMenu renderMobileMenu renderMobileList openMobilePanel
  showMobilePanelBackdrop hideMobilePanelBackdrop toggleMobileSidebar closeMobileSidebar
  toggleSidebar _quibOnDropdownOpen checkForUpdates _openRuleModal _closeRuleModal
  _updateRuleSubOptions _saveRule _applyPendingRules _filterSimilar _removeFilterChip
  _toggleDetailMenu _copyTxJson _toggleTechnical _toggleFindMenu _filterByMerchant
  _filterByCategory _openSimilarPopup _closeSimilarPopup _dfFind _dfCopy _dfEdit _raCopyDesc
  _openRowFindMenu _closeRowFindMenu
`;

// Both checks run on one state of the page: a single row, with no menu or panel opened by the
// test. An element that is built only on opening would fail the first check, so the listed ids
// must be in the document from the start, even if hidden.
test("every element that is known by its id is there once, and every control has its function", async () => {
  // Awaited, so that the rows and their controls are drawn before anything is counted.
  await showRows([row(1)]);
  // The trim matters: the text begins and ends with a line break, and splitting it as it is would
  // give an empty name at both ends. An empty id matches no element, so the test would fail. Names
  // may be spread over the lines in any way, as any run of white space parts them.
  const ids = IDS.trim().split(/\s+/);
  // The attribute selector finds every element with the id, where `getElementById` would stop at
  // the first. A count of 0 is a missing element and 2 a duplicate, and both stay in the filtered
  // list. Comparing that list with an empty one makes the failure print the ids at fault.
  expect(ids.filter((id) => all(`[id="${id}"]`).length !== 1)).toEqual([]);
  // Only controls that are drawn at this moment are found. The remove button of a tag, for
  // example, exists only in untag mode, so its `removeTag` is checked through the list above. An
  // empty attribute gives an empty name, which is no function and so fails.
  const actions = all("[data-action]").map(({ dataset }) => dataset.action ?? "");
  // A name may occur twice, in the list and on several controls. That does no harm, as each
  // occurrence is only looked up.
  const names = [...FUNCTIONS.trim().split(/\s+/), ...actions];
  // A name that is not defined reads as undefined here and stays in the list, where a bare
  // reference to it would throw and hide the others. The check covers only that something callable
  // is there, not what it does or which arguments it takes.
  expect(names.filter((name) => typeof Reflect.get(globalThis, name) !== "function")).toEqual([]);
});

/**
 * The functions that markup, the console and tests reach by name, by their namespace. The
 * workspace's own code imports what it calls.
 */

import { saveSetting } from "#js/shared-prefs.ts";
import { clearAllAccts, selectAllAccts, toggleAcct } from "./actions/accounts.ts";
import { clearBulkCatSelection, selectBulkCat, updateBulkSubSelect } from "./actions/bulk.ts";
import {
  collapseAllCats,
  expandAllCats,
  invertCatSelection,
  isolateCat,
  isolateSub,
  resetCatFilter,
  setCatSort,
  toggleCatExpand,
  toggleCatExpandAll,
  toggleCatParent,
  toggleCatSub,
  toggleCatUsed,
} from "./actions/categories.ts";
import {
  _selectPieCat,
  _togglePivotSection,
  _togglePivotShowAll,
  _toggleSubPivot,
  setPivotDim,
  toggleCharts,
} from "./actions/charts.ts";
import {
  _dfFind,
  _filterByCategory,
  _filterByMerchant,
  _filterSimilar,
  _removeFilterChip,
} from "./actions/chips.ts";
import {
  removeTblCondition,
  removeTblCondValue,
  saveTblFilters,
  setTblCondOp,
  toggleTblLogic,
} from "./actions/conditions.ts";
import { clickMonth, setDatePreset, setDateYear, shiftRangeYear } from "./actions/date-scope.ts";
import { applyFilters, sortBy } from "./actions/filters.ts";
import {
  clearFilters,
  resetAllFilters,
  setDirection,
  setTypeFilter,
  toggleNeedsReviewFilter,
} from "./actions/quick-filters.ts";
import { _applyPendingRules } from "./actions/rules.ts";
import { clearSearch } from "./actions/search.ts";
import { clearSelection, selectAll, toggleSelection } from "./actions/selection.ts";
import { toggleSidebar } from "./actions/sidebar.ts";
import {
  goNextPage,
  goPage,
  goPrevPage,
  setPageSize,
  setPageSizeCustom,
  setViewMode,
  toggleColumnVisibility,
  toggleTagsCol,
  toggleVirtualScroll,
} from "./actions/table-view.ts";
import {
  clearTagFilter,
  removeTag,
  removeTagFromTx,
  setTagSort,
  toggleTag,
  toggleTagUsed,
  toggleUntagMode,
} from "./actions/tags.ts";
import { redoAction, redoToIndex, undoAction, undoToIndex } from "./actions/undo.ts";
import {
  _fmCloseDetail,
  _fmReveal,
  _fmSelectFolder,
  _fmToggleRoot,
  closeFolderManager,
  openFolderManager,
} from "./data-ops/folders.ts";
import { _fmImportAll, _fmImportFile, _fmSaveMeta } from "./data-ops/folders-detail.ts";
import { _dismissToast } from "./kit/toasts.ts";
import { _quibOnDropdownOpen, _tipExpand } from "./kit/tooltip.ts";
import {
  _openTblTypeMenu,
  _tblPanelApply,
  _tblPanelBack,
  _tblPanelSetOp,
  _tblPanelShowPicker,
  clearTableFilters,
} from "./screen/filter-bar/add-menu.ts";
import { _tblSetAmountOp } from "./screen/filter-bar/amount-picker.ts";
import { _toggleFilterBarDropdown, renderFilterBar } from "./screen/filter-bar/bar.ts";
import { _applyTblHistItem, _toggleTblHistDropdown } from "./screen/filter-bar/history-menu.ts";
import { _filterTblPanelList, _tblPanelItemClick } from "./screen/filter-bar/list-picker.ts";
import { _toggleTblFltSection } from "./screen/filter-bar/quick-sections.ts";
import {
  _applyTblPicker,
  _filterTblPickerList,
  _openTblPicker,
  _startTblFilter,
  _tblPickerItemClick,
  _tblTextAdd,
  _tblTextRemove,
} from "./screen/filter-bar/shared-picker.ts";
import { _tblPanelTextAdd, _tblPanelTextRemove } from "./screen/filter-bar/text-picker.ts";
import { showAcctContextMenu } from "./screen/menus/account-menu.ts";
import {
  _closeRowFindMenu,
  _openRowFindMenu,
  _toggleDetailMenu,
  _toggleFindMenu,
} from "./screen/menus/find-menu.ts";
import {
  _closeTxCtx,
  _copyTxJson,
  _ctxChangeCategory,
  _ctxCopyAmount,
  _ctxCopyDesc,
  _ctxCreateRule,
  _ctxFilterMerchant,
  _ctxFilterSimilar,
  showTxContextMenu,
} from "./screen/menus/row-menus.ts";
import {
  _closeRuleModal,
  _openRuleModal,
  _saveRule,
  _updateRuleSubOptions,
} from "./screen/menus/rule-modal.ts";
import { _closeSimilarPopup, _openSimilarPopup } from "./screen/menus/similar-popup.ts";
import { renderMobileList } from "./screen/mobile/list.ts";
import { closeMobileMenu, renderMobileMenu, toggleMobileMenu } from "./screen/mobile/menu.ts";
import {
  hideMobilePanelBackdrop,
  openMobilePanel,
  showMobilePanelBackdrop,
} from "./screen/mobile/panels.ts";
import { closeCmdPalette, openCmdPalette } from "./screen/palette.ts";
import { _homeNavToTx } from "./screen/sections.ts";
import { bulkApplyCategory, toggleBulkCatPopup } from "./screen/sidebar/bulk-categories.ts";
import { bulkApplyTag, toggleBulkTagPopup } from "./screen/sidebar/bulk-tags.ts";
import { renderCatTree, toggleCatSearch, toggleCatSort } from "./screen/sidebar/categories.ts";
import { closeMobileSidebar, toggleMobileSidebar } from "./screen/sidebar/layout.ts";
import { renderTagCloud, toggleTagSearch, toggleTagSort } from "./screen/sidebar/tags.ts";
import { _toggleTechnical } from "./screen/table/card-detail.ts";
import { fitColumns } from "./screen/table/columns.ts";
import { toggleExpand } from "./screen/table/detail.ts";
import { _dfCopy, _dfEdit } from "./screen/table/detail-fields.ts";
import { updateSelectionUI } from "./screen/table/selection.ts";
import { _raCopyDesc } from "./screen/table/table.ts";
import {
  commitRenameAcct,
  filterAcctList,
  startRenameAcct,
  toggleAcctSidePane,
} from "./screen/toolbar/account-picker.ts";
import { openDatePicker } from "./screen/toolbar/date-picker.ts";
import { _syncSearchClear } from "./screen/toolbar/search.ts";
import { toggleAccountGroup } from "./sections/accounts.ts";
import { closeBills, renderBillsSection } from "./sections/bills.ts";
import { _homeSetPeriod, toggleAcctGroup } from "./sections/home/home.ts";
import { copyServiceDiagnostics, runIntegrityScan } from "./settings/diagnostics.ts";
import { FAQ } from "./settings/help.ts";
import {
  _addReferralChip,
  _removeReferralChip,
  _sendReferralEmails,
} from "./settings/invitations.ts";
import {
  _clearLogsAndRefresh,
  _exportLogs,
  closeLogViewer,
  openLogViewer,
} from "./settings/log-viewer.ts";
import { saveDensitySetting, saveThemeSetting } from "./settings/preferences.ts";
import { applyPrivacyPreset, savePrivacyToggle } from "./settings/privacy.ts";
import {
  _removeReferralAccount,
  _renderReferralSettings,
  _saveReferralAccount,
  _testReferralAccount,
} from "./settings/referral.ts";
import { closeSettings, openSettings, switchSettingsTab } from "./settings/settings.ts";
import { checkForUpdates } from "./settings/updates.ts";
import {
  dismissOnboarding,
  selectOnboardingSource,
  submitOnboarding,
  welcomeGoTo,
} from "./settings/welcome.ts";
import { addNotification, clearAllNotifications, dismissNotification } from "./state/notices.ts";
import { setSection } from "./state/sections.ts";
import { closeSessions } from "./tools/sessions/overlay.ts";
import { openSessions } from "./tools/sessions/sessions.ts";

/**
 * The keys are the names by which callers reach a function from outside the modules, so they have
 * to stay when a function is renamed. A shorthand entry takes its key from the import: after a
 * rename there, write the old name before the new one, as `renderTblFilterBar: renderFilterBar`
 * does. A name may stand in two namespaces if both hold the same function, like `openLogViewer`,
 * because the types below merge the namespaces into one. Give the object no wider type, such as a
 * record with string keys: `NamedFunctions` takes its members from the inferred type and would
 * lose the single names.
 */
export const NAMES = {
  home: { _homeSetPeriod, _homeNavToTx, _homeToggleAcctGroup: toggleAcctGroup },
  accounts: { _acctToggleGroup: toggleAccountGroup },
  bills: { openBills: () => setSection("bills"), closeBills, renderBillsSection },
  "date-picker": { setDatePreset, setDateYear, shiftRangeYear, clickMonth, openDatePicker },
  "account-picker": {
    filterAcctList,
    selectAllAccts,
    clearAllAccts,
    toggleAcct,
    startRenameAcct,
    commitRenameAcct,
    toggleAcctSidePane,
  },
  "account-context": { showAcctContextMenu },
  "filter-bar": { setDirection, setTypeFilter, clearFilters, _toggleFilterBarDropdown },
  "table-filters": {
    renderTblFilterBar: renderFilterBar,
    toggleTblLogic,
    setTblCondOp,
    removeTblCondValue,
    removeTblCondition,
    clearTableFilters,
    saveTblFilters,
    _openTblTypeMenu,
    _startTblFilter,
    _openTblPicker,
    _tblPickerItemClick,
    _filterTblPickerList,
    _applyTblPicker,
    _tblTextAdd,
    _tblTextRemove,
    _tblPanelShowPicker,
    _tblPanelBack,
    _tblPanelSetOp,
    _tblPanelApply,
    _tblPanelItemClick,
    _filterTblPanelList,
    _tblPanelTextAdd,
    _tblPanelTextRemove,
    _tblSetAmountOp,
    _toggleTblFltSection,
    _toggleTblHistDropdown,
    _applyTblHistItem,
  },
  "view-table": {
    applyFilters,
    sortBy,
    setViewMode,
    setPageSize,
    setPageSizeCustom,
    toggleVirtualScroll,
    goPage,
    fitColumns,
    toggleTagsCol,
    toggleColumnVisibility,
    toggleCharts,
    toggleExpand,
    toggleSelection,
    selectAll,
    clearSelection,
    updateSelectionUI,
  },
  "context-menu": {
    showTxContextMenu,
    _ctxCopyAmount,
    _ctxCopyDesc,
    _ctxChangeCategory,
    _ctxFilterMerchant,
    _ctxFilterSimilar,
    _ctxCreateRule,
    _closeTxCtx,
    _syncSearchClear,
  },
  rules: {
    _openRuleModal,
    _closeRuleModal,
    _updateRuleSubOptions,
    _saveRule,
    _applyPendingRules,
    _filterSimilar,
    _removeFilterChip,
    _filterByMerchant,
    _filterByCategory,
    _dfFind,
    _toggleDetailMenu,
    _copyTxJson,
    _toggleTechnical,
    _toggleFindMenu,
    _openSimilarPopup,
    _closeSimilarPopup,
    _dfCopy,
    _raCopyDesc,
    _dfEdit,
    _openRowFindMenu,
    _closeRowFindMenu,
  },
  categories: {
    toggleCatExpand,
    toggleCatExpandAll,
    toggleCatParent,
    toggleCatSub,
    expandAllCats,
    collapseAllCats,
    renderCatTree,
    toggleCatSearch,
    toggleCatSort,
    setCatSort,
    toggleCatUsed,
    isolateCat,
    isolateSub,
    invertCatSelection,
    resetCatFilter,
    resetAllFilters,
  },
  tags: {
    renderTagCloud,
    toggleTag,
    toggleTagUsed,
    toggleUntagMode,
    removeTag,
    removeTagFromTx,
    clearTagFilter,
    toggleTagSearch,
    toggleTagSort,
    setTagSort,
    toggleBulkTagPopup,
    bulkApplyTag,
  },
  "bulk-ops": {
    toggleBulkCatPopup,
    updateBulkSubSelect,
    bulkApplyCategory,
    selectBulkCat,
    clearBulkCatSelection,
  },
  notifications: { addNotification, dismissNotification, clearAllNotifications, _dismissToast },
  search: { clearSearch },
  tooltip: { _tipExpand },
  "dropdown-hooks": { _quibOnDropdownOpen },
  "needs-review": { toggleNeedsReviewFilter },
  undo: { undoAction, redoAction, undoToIndex, redoToIndex },
  nav: { goPrevPage, goNextPage },
  pivot: {
    _togglePivotSection,
    _togglePivotShowAll,
    setPivotDim,
    _toggleSubPivot,
    _selectPieCat,
  },
  "mobile-menu": { toggleMobileMenu, closeMobileMenu, renderMobileMenu, renderMobileList },
  "mobile-panels": { openMobilePanel, showMobilePanelBackdrop, hideMobilePanelBackdrop },
  "mobile-sidebar": { toggleMobileSidebar, closeMobileSidebar },
  sidebar: { toggleSidebar },
  "settings-ui": {
    openSettings,
    closeSettings,
    switchSettingsTab,
    saveSetting,
    saveThemeSetting,
    saveDensitySetting,
    savePrivacyToggle,
    applyPrivacyPreset,
    // `FAQ` is looked up when the function is called, and `open` runs as its method, with `FAQ` as
    // `this`. A bare `openHelp: FAQ.open` would lose that `this`, and would read `FAQ` as soon as
    // this module is evaluated. The arrow function also takes no parameters, so an argument that a
    // caller hands over, such as an event, goes no further, whereas the plain references around it
    // get their arguments as they come. `openBills` is wrapped as well, because it has to pass the
    // name of its section.
    openHelp: () => FAQ.open(),
    openCmdPalette,
    closeCmdPalette,
    openLogViewer,
  },
  "log-viewer": {
    openLogViewer,
    closeLogViewer,
    _exportLogs,
    _clearLogsAndRefresh,
  },
  diagnostics: { copyServiceDiagnostics, runIntegrityScan },
  updates: { checkForUpdates },
  "folder-manager": {
    openFolderManager,
    closeFolderManager,
    _fmToggleRoot,
    _fmSelectFolder,
    _fmCloseDetail,
    _fmSaveMeta,
    _fmImportFile,
    _fmImportAll,
    _fmReveal,
  },
  "referral-settings": {
    _renderReferralSettings,
    _saveReferralAccount,
    _testReferralAccount,
    _removeReferralAccount,
    _addReferralChip,
    _removeReferralChip,
    _sendReferralEmails,
  },
  onboarding: { welcomeGoTo, selectOnboardingSource, submitOnboarding, dismissOnboarding },
  "expense-session-ui": { openSessions, closeSessions },
};

/**
 * Turns a union into the intersection of its members. `Union extends unknown` holds for each type;
 * it is there because a conditional type on a bare type parameter is worked out for each member of
 * the union separately. `{ a: X } | { b: Y }` thus becomes a union of two functions, one taking `{
 * a: X }` and one taking `{ b: Y }`. A single `All` that fits the parameter of both has to be `{
 * a: X } & { b: Y }`, and that is what `infer` yields. Without the first step there would be one
 * function that takes the union, and `All` would be the same union again.
 */
type AllOf<Union> = (Union extends unknown ? (member: Union) => void : never) extends (
  member: infer All,
) => void
  ? All
  : never;

/**
 * Indexing the type of `NAMES` with all of its keys gives the union of the namespaces, and `AllOf`
 * makes one flat type of it: `closeBills` is a member here, not `bills.closeBills`. The union
 * itself would not do, since only keys that all its members share can be read from it, and an
 * interface can't extend it. If two namespaces held different functions under one name, the
 * compiler would not object: the member would get both function types at once, like an overload,
 * although a call reaches just one of them. So check a new name against the other namespaces by
 * hand.
 */
type AllNames = AllOf<(typeof NAMES)[keyof typeof NAMES]>;

/**
 * The block reaches the global scope because this file has imports and exports, which make it a
 * module. Other files of the same program see the interface without importing it. It exists for
 * the compiler alone and leaves nothing behind at run time: it neither creates a global function
 * nor fills an object, so a name that type-checks through it still has to be put in its place by
 * code that reads `NAMES`.
 */
declare global {
  // The body stays empty because the members come from `NAMES`: a function that is added to a
  // namespace there appears here with its parameters and its result, and one that is removed makes
  // the typed uses of its name fail to compile. It is an interface and not a type alias because
  // global interfaces of the same name merge, while a second alias would be an error. An interface
  // can extend an intersection only if its members are known statically, so the keys in `NAMES`
  // have to stay literal and can't be computed from plain strings.
  interface NamedFunctions extends AllNames {}
}

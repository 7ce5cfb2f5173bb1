/** Subscribes the regions of the screen to what changes, in the order in which they are drawn. */

import { _loadColumnWidths } from "../actions/columns.ts";
import { _pruneSelection } from "../actions/selection.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";
import { renderPivotChart } from "./charts/pivot.ts";
import { renderCharts, renderPivotChartStrip } from "./charts/strip.ts";
import { emptyState } from "./empty-state.ts";
import { tblFltBtnWrap } from "./filter-bar/add-menu.ts";
import { renderFilterBar } from "./filter-bar/bar.ts";
import { tblFltHistBtnWrap } from "./filter-bar/history-menu.ts";
import { renderQuickSections } from "./filter-bar/quick-sections.ts";
import { wireRowMenus } from "./menus/row-menus.ts";
import { mobileList, renderMobileList } from "./mobile/list.ts";
import { refreshMobileMenu, wireMobileMenu } from "./mobile/menu.ts";
import { wireMobilePanels } from "./mobile/panels.ts";
import { _syncBulkCatCount, renderBulkCatTree } from "./sidebar/bulk-categories.ts";
import { renderCatTree } from "./sidebar/categories.ts";
import { fitSidebar } from "./sidebar/fit.ts";
import { applySidebarState } from "./sidebar/layout.ts";
import { renderTagCloud } from "./sidebar/tags.ts";
import { wireBulkBar } from "./table/bulk-bar.ts";
import { _initColumnResize, renderColumns } from "./table/columns.ts";
import { renderSortState } from "./table/header.ts";
import { wireTableKeys } from "./table/row-keys.ts";
import { showSelection, wireSelection } from "./table/selection.ts";
import { completeSummaries } from "./table/summaries.ts";
import {
  refreshRowFromEdit,
  renderTable,
  tableSkeleton,
  tableWrap,
  wireTable,
} from "./table/table.ts";
import { renderAccounts } from "./toolbar/account-picker.ts";
import { renderDatePanel, renderMonthGrid } from "./toolbar/date-picker.ts";
import { updateUndoRedoMenu } from "./toolbar/history-menus.ts";
import { renderNotifications } from "./toolbar/notifications.ts";
import { renderPager } from "./toolbar/pager.ts";
import { renderQuickFilters } from "./toolbar/quick-filters.ts";
import { _syncSearchClear } from "./toolbar/search.ts";
import { renderSummary } from "./toolbar/summary.ts";
import { renderViewMenu, wireViewMenu } from "./toolbar/view-menu.ts";

/**
 * Connects each event to the drawing functions that depend on it, and draws what must stand before
 * any event comes. It adds its listeners anew on each call, so it is meant to run once per page.
 */
export function wireScreen(): void {
  for (const draw of [showWhetherEmpty, renderViewMenu, _loadColumnWidths])
    events.on("loaded", draw);
  // A pass of the filters touches nearly every region. All of these are called at the event
  // itself, but the last one only books the rows for the next frame, so the costliest drawing is
  // not repeated for each pass.
  for (const draw of [
    renderSummary,
    renderAccounts,
    renderTagCloud,
    renderCatTree,
    renderFilterBar,
    renderQuickSections,
    renderQuickFilters,
    renderDatePanel,
    _syncSearchClear,
    renderCharts,
    renderPivotChart,
    _syncBulkCatCount,
    renderSortState,
    _scheduleTableRender,
  ]) {
    events.on("filtered", draw);
  }
  // Unlike a pass of the filters, this draws the rows at once and leaves the selection as it is.
  for (const draw of [renderRows, renderViewMenu]) events.on("table", draw);
  for (const draw of [showPage, renderViewMenu]) events.on("page", draw);
  for (const draw of [renderColumns, renderViewMenu]) events.on("columns", draw);
  _initColumnResize();
  wireViewMenu();
  // The class on the body is set before the rows are drawn, so the new rows meet the styles of
  // their own layout.
  for (const draw of [showLayout, renderRows]) events.on("layout", draw);
  events.on("history", refreshMobileMenu);
  wireTable();
  // These first drawings do not wait for an event: the layout class, the columns and the pager are
  // there before any data is loaded.
  showLayout();
  renderColumns();
  renderPager();
  wireMobileMenu();
  wireMobilePanels();
  events.on("dates", renderMonthGrid);
  events.on("categories", renderCatTree);
  events.on("tags", renderTagCloud);
  events.on("bulk", renderBulkCatTree);
  events.on("pivot", renderPivotChart);
  events.on("charts", renderCharts);
  events.on("slice", renderPivotChartStrip);
  events.on("sidebar", applySidebarState);
  events.on("layout", applySidebarState);
  // The pass that fills the shown rows follows in the same task.
  events.on("loaded", () => queueMicrotask(fitSidebar));
  events.on("conditions", renderFilterBar);
  events.on("selection", showSelection);
  // An edit does not go through renderRows here: the edited row is refreshed by itself, and the
  // accounts are drawn again with it.
  for (const draw of [refreshRowFromEdit, renderAccounts]) events.on("edited", draw);
  events.on("recurring", completeSummaries);
  wireSelection();
  wireBulkBar();
  wireTableKeys();
  wireRowMenus();
  events.on("history", updateUndoRedoMenu);
  events.on("notices", renderNotifications);
}

/**
 * The handle of the drawing that was booked last. It is not reset after the frame, since
 * cancelling a callback that has already run does nothing.
 */
let frame: number | undefined;

/** Passes that follow one another within a frame share one drawing of the rows. */
export function _scheduleTableRender(): void {
  // Zero is never a handle of a booked frame, so the first call cancels nothing. Three passes
  // within one frame book three drawings and cancel two, and the last one reads the state as it is
  // by then.
  cancelAnimationFrame(frame ?? 0);
  frame = requestAnimationFrame(() => {
    // The selection is pruned before the rows are drawn, so they show what is left of it. Doing it
    // here also means once per drawing and not once per pass.
    _pruneSelection();
    renderRows();
  });
}

/**
 * Draws only the list that fits the layout, the cards or the table. The pager and the mobile menu
 * follow in both cases, so whoever changes the rows need not call them.
 */
function renderRows(): void {
  if (state.isMobile) renderMobileList();
  else renderTable();
  renderPager();
  refreshMobileMenu();
}

function showLayout(): void {
  document.body.classList.toggle("is-mobile", state.isMobile);
}

/**
 * Another page starts at its top. Both scrollers are reset, whichever of them is shown, and only
 * after the new rows are in place.
 */
function showPage(): void {
  renderRows();
  for (const scroller of [tableWrap, mobileList]) scroller.scrollTop = 0;
}

/**
 * Ends the loading state, with or without rows. Emptiness is judged by all the data and not by the
 * filtered rows, so a filter that matches nothing does not bring up the empty state.
 */
function showWhetherEmpty(): void {
  const isEmpty = state.ALL_DATA.length === 0;
  tableSkeleton.classList.add("hidden");
  tableWrap.removeAttribute("aria-busy");
  document.documentElement.classList.toggle("no-data", isEmpty);
  emptyState.hidden = !isEmpty;
  // Without data there is nothing to filter, so both filter buttons go away, and they come back
  // with the first load that has rows.
  for (const group of [tblFltBtnWrap, tblFltHistBtnWrap]) group.hidden = isEmpty;
}

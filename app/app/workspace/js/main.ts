/** Wires the workspace up, in order. Importing a module does nothing by itself. */

import { drawIcons } from "#js/lib/icons.ts";
import { registerActions, registerFacade, registerGlobals } from "#js/registry.ts";
import { loadInitialDensity } from "#js/ui/density.ts";
import { initTooltips } from "#js/ui/tooltip.ts";
import { _initHiddenCols } from "./actions/columns.ts";
import { restoreTblFilters } from "./actions/conditions.ts";
import { Filters } from "./actions/filters-facade.ts";
import { _redoStack, _undoStack, historyChanged, recordAction } from "./actions/history.ts";
import { loadData } from "./actions/load.ts";
import { _tfhRecordSoon } from "./actions/table-filter-history.ts";
import { initTableView } from "./actions/table-view.ts";
import { _showSwUpdateToast } from "./actions/update-toast.ts";
import { BankConnect } from "./data-ops/bank-connect.ts";
import { DataOps } from "./data-ops/data-ops.ts";
import { connectHost } from "./host.ts";
import { refreshDeviceTier, watchLayout } from "./kit/device.ts";
import { closeAllDropdowns, DropdownButton, dropdownRegistry } from "./kit/dropdown.ts";
import { onNextFrame } from "./kit/frames.ts";
import { pressedArgs } from "./kit/press.ts";
import { startTheme } from "./kit/theme.ts";
import { wireTooltips } from "./kit/tooltip.ts";
import { fmtCompact } from "./model/formats.ts";
import { NAMES } from "./names.ts";
import { registerOfflineCache } from "./offline.ts";
import { wirePivot } from "./screen/charts/pivot.ts";
import { wireCharts } from "./screen/charts/strip.ts";
import { wireScreen } from "./screen/index.ts";
import { wireKeys } from "./screen/keys.ts";
import { wireRuleMenu } from "./screen/menus/rule-modal.ts";
import { wireSidebar } from "./screen/sidebar/index.ts";
import { mountSkeleton } from "./screen/skeleton.ts";
import { refreshRowFromEdit } from "./screen/table/table.ts";
import { wireAccounts } from "./screen/toolbar/account-picker.ts";
import { wireDatePicker } from "./screen/toolbar/date-picker.ts";
import { redoDropdown, undoDropdown, wireHistoryMenus } from "./screen/toolbar/history-menus.ts";
import { wireNotifications } from "./screen/toolbar/notifications.ts";
import { wireQuickFilters } from "./screen/toolbar/quick-filters.ts";
import { wireSearch } from "./screen/toolbar/search.ts";
import { wireToolbar } from "./screen/toolbar/toolbar.ts";
import { showDebugPort, showDemoMarks } from "./screen/toolbar/top-bar.ts";
import { FAQ } from "./settings/help.ts";
import { startUp } from "./start.ts";
import { _debugState } from "./state/debug-state.ts";
import { events } from "./state/events.ts";
import { _loadNotifs, addNotification } from "./state/notices.ts";
import { showFirstSection } from "./state/sections.ts";
import { state } from "./state/state.ts";
import { recordFilterUseSoon } from "./telemetry/filter-use.ts";
import { watchLeaving } from "./telemetry/recording.ts";
import { BatchEdit } from "./tools/batch-edit.ts";
import { DetailEdit } from "./tools/detail-edit.ts";
import { picker } from "./tools/picker.ts";
import { SearchReplace } from "./tools/search-replace.ts";
import { ExpenseSession } from "./tools/sessions/expense-session.ts";
import { Training } from "./tools/training/modal.ts";
import { TrainingReview } from "./tools/training/review.ts";

/** Called once, by the entry page. */
export function boot(): void {
  // The wiring has to be complete before startUp runs, since the listeners and registered names it
  // sets up are not added anywhere later in the boot.
  wireWorkspace();
  connectHost();
  // The demo flag is read when the callback runs, not now. In a demo the right-hand side is
  // skipped and no update toast appears.
  registerOfflineCache(() => DataOps.isDemo || _showSwUpdateToast());
  watchLeaving();
  onNextFrame(() => void startUp());
}

/** Everything but what needs stored rows. */
export function wireWorkspace(): void {
  startTheme();
  loadInitialDensity();
  // The return value is the layout at the start, and the callback handles later changes. It stores
  // the new value before it emits the event, so listeners that read the state see the current
  // layout. The assignment of the first value emits nothing here, so what is wired below has to
  // read the state itself.
  state.isMobile = watchLayout((isMobile) => {
    state.isMobile = isMobile;
    events.emit("layout");
  });
  // Not awaited, so the steps below can't count on its result.
  void refreshDeviceTier();
  initTableView();
  _initHiddenCols();
  // Has to come before the steps that look elements up. For example, wireTooltips finds its
  // controls by id and silently passes over those that are not on the page.
  mountSkeleton();
  showFirstSection();
  registerNames();
  restoreTblFilters();
  // Both recorders are attached after the saved filters are restored, so an event emitted during
  // that call is not recorded as something the user did.
  events.on("filtered", _tfhRecordSoon);
  events.on("filtered", recordFilterUseSoon);
  registerFacade("Filters", Filters);
  registerFacade("ExpenseSession", ExpenseSession);
  wireTools();
  registerFacade("FAQ", FAQ);
  // Before the table's own keys, which do not look at Ctrl.
  wireKeys();
  wireScreen();
  wirePivot();
  wireCharts();
  wireSidebar();
  wireAccounts();
  wireHistoryMenus();
  wireNotifications();
  wireRuleMenu();
  wireDatePicker();
  wireQuickFilters();
  wireSearch();
  wireTooltips();
  // By now wireTooltips has removed the title and data-tip of the controls that have a text of
  // their own, so these can't get a second tooltip from those attributes.
  initTooltips();
  DataOps.init({
    loadData,
    recordAction,
    addNotification,
    fmtCompact,
    updateUndoRedoMenu: historyChanged,
    closeAllDropdowns,
    // A function rather than the two arrays, so that each call reads the stacks as they are at
    // that moment, even if history.ts has replaced them since.
    getUndoStacks: () => ({ undo: _undoStack, redo: _redoStack }),
  });
  DataOps.bindDOM();
  if (DataOps.isDemo) showDemoMarks();
  void showDebugPort();
  _loadNotifs();
  // Draws the icons of what is on the page by now. Whatever is added later has to draw its own, as
  // showToast does.
  drawIcons(document.body);
  wireToolbar();
  publishGlobals();
}

function wireTools(): void {
  registerFacade("DetailEdit", DetailEdit);
  registerFacade("BatchEdit", BatchEdit);
  registerFacade("SearchReplace", SearchReplace);
  registerFacade("Training", Training);
  registerFacade("TrainingReview", TrainingReview);
  // If the namespace object does not exist, the picker goes into a throwaway object: nothing
  // throws, but nothing is published either.
  Object.assign(globalThis.Quib ?? {}, { _picker: picker });
}

/** These belong to no namespace. */
function publishGlobals(): void {
  // Finds a dropdown by the identity of its wrapper element. The search runs once, while the
  // globals are published, so a dropdown that is not in the registry by then stays undefined
  // there.
  const dropdownIn = (wrapEl: HTMLElement) =>
    dropdownRegistry.find((dropdown) => dropdown.wrapEl === wrapEl);
  Object.assign(globalThis, {
    DropdownButton,
    closeAllDropdowns,
    _quibDropdownRegistry: dropdownRegistry,
    _undoDD: dropdownIn(undoDropdown),
    _redoDD: dropdownIn(redoDropdown),
    _debugState,
    refreshRowFromEdit,
  });
}

function registerNames(): void {
  registerGlobals("data-ops", { DataOps });
  registerGlobals("bank-connect", { BankConnect });
  // Puts the names of these two groups directly on the namespace object. If both had the same
  // name, the one from accounts would win.
  Object.assign(globalThis.Quib ?? {}, NAMES.home, NAMES.accounts);
  // A function can stand in two namespaces, but is one action.
  const known = new Set<string>();
  // Each function is published under all its namespaces, but becomes an action only under the
  // first that lists it, so the order of NAMES matters. The name decides, not the function's
  // identity.
  for (const [namespace, entries] of Object.entries(NAMES)) {
    registerGlobals(namespace, entries);
    const functions = Object.entries<(...args: never[]) => unknown>(entries);
    // An action is called with the event and the pressed element, while these functions expect
    // their own arguments. The wrapper drops the event and takes the arguments from the element
    // through pressedArgs. That lets a button made with press("_tipExpand") name its function
    // without holding a reference to it.
    const actions = functions
      .filter(([name]) => !known.has(name))
      .map(([name, call]) => [
        name,
        (_: MouseEvent, element: HTMLElement) => void call(...(pressedArgs(element) as never[])),
      ]);
    registerActions(namespace, Object.fromEntries(actions));
    // Only after the filter above has run, or the namespace would find all its own names taken and
    // register no action.
    for (const [name] of functions) known.add(name);
  }
}

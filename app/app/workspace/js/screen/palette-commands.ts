/** The commands that the palette offers. Some depend on the state, so they are listed anew each time. */

import { clearAllAccts, selectAllAccts, toggleAcct } from "../actions/accounts.ts";
import { resetCatFilter, toggleCatExpandAll } from "../actions/categories.ts";
import { toggleCharts } from "../actions/charts.ts";
import { setDatePreset } from "../actions/date-scope.ts";
import { clearFilters, setDirection, setTypeFilter } from "../actions/quick-filters.ts";
import { toggleSidebar } from "../actions/sidebar.ts";
import {
  goNextPage,
  goPrevPage,
  setPageSize,
  setViewMode,
  toggleColumnVisibility,
} from "../actions/table-view.ts";
import { redoAction, undoAction } from "../actions/undo.ts";
import { DataOps } from "../data-ops/data-ops.ts";
import type { CommandAction } from "../model/commands.ts";
import { TYPE_GROUPS } from "../model/type-groups.ts";
import { FAQ } from "../settings/help.ts";
import { logViewer } from "../settings/log-viewer.ts";
import { openSettings } from "../settings/settings.ts";
import { setSection } from "../state/sections.ts";
import { state } from "../state/state.ts";
import { _openSearchReplace } from "../tools/openers.ts";
import { openSessions } from "../tools/sessions/sessions.ts";
import { Training } from "../tools/training/modal.ts";
import { fitColumns } from "./table/columns.ts";
import { renderAcctList } from "./toolbar/account-picker.ts";
import { openDatePicker } from "./toolbar/date-picker.ts";
import { focusSearch } from "./toolbar/search.ts";

/**
 * Reads the state on each call, so a list kept from earlier would show old check marks and
 * accounts. The two sets from DataOps and FAQ come first, then the groups built here, in this
 * order.
 */
export function _buildCmdActions(): CommandAction[] {
  return [
    ...DataOps.getCommandActions(),
    ...FAQ.getCommandActions(),
    ...viewCommands(),
    ...dateCommands(),
    ...accountCommands(),
    ...filterCommands(),
    ...tableCommands(),
    ...settingsCommands(),
  ];
}

/**
 * The shortcut is only carried along as text; nothing here binds the key. The action may return
 * anything, so functions that give back a promise fit as well.
 */
function command(
  id: string,
  group: string,
  icon: string,
  label: string,
  action: () => unknown,
  shortcut?: string,
): CommandAction {
  return { id, group, icon, label, action, shortcut };
}

/**
 * The mark is part of the label, as in "✓ Joint", so it is fixed when the list is built and not
 * when the command runs.
 */
function marked(label: string, isOn: boolean): string {
  return isOn ? `✓ ${label}` : label;
}

function viewCommands(): CommandAction[] {
  const { sidebarVisible, chartsVisible } = state;
  const showSidebar = marked("Show sidebar", sidebarVisible);
  const showCharts = marked("Show pivot charts", chartsVisible);
  return [
    command("toggle_sidebar", "View", "panel-left", showSidebar, toggleSidebar),
    command("toggle_charts", "View", "bar-chart-3", showCharts, toggleCharts),
    command("search_replace", "Edit", "replace", "Search & Replace…", _openSearchReplace),
  ];
}

function dateCommands(): CommandAction[] {
  // The first item of each pair is both the argument of setDatePreset and the end of the command
  // id, as in "dr_30d". With "as const" these stay literal types instead of widening to string.
  const presets = [
    ["30d", "Last 30 days"],
    ["ytd", "Year to date"],
    ["6m", "Last 6 months"],
    ["1y", "Last 12 months"],
    ["all", "All time"],
  ] as const;
  return [
    command("dr_pick", "Date Range", "calendar-range", "Date range picker…", openDatePicker),
    ...presets.map(([value, label]) =>
      command(`dr_${value}`, "Date Range", "calendar", label, () => setDatePreset(value)),
    ),
  ];
}

function accountCommands(): CommandAction[] {
  // Without accounts the two commands for all of them are left out too, as they would have nothing
  // to act on.
  if (state.ACCOUNTS.length === 0) return [];
  return [
    command("acct_all", "Accounts", "check-square", "Select all accounts", selectAllAccts),
    command("acct_none", "Accounts", "square", "Clear all accounts", clearAllAccts),
    ...state.ACCOUNTS.map(({ id, label, selected }) =>
      command(`acct_${id}`, "Accounts", "landmark", marked(label, selected), () => {
        // Flips whatever the selection is at the time of the press, independent of the mark in the
        // label.
        toggleAcct(id);
        // An earlier search may have left the account out of the list.
        renderAcctList();
      }),
    ),
  ];
}

function filterCommands(): CommandAction[] {
  // The id serves twice: as the command's id and as the key by which toggleTypeGroup finds the
  // group. It therefore has to equal the id of an entry in TYPE_GROUPS.
  const ofType = (id: string, icon: string, label: string) =>
    command(id, "Filters", icon, `Toggle ${label}`, () => toggleTypeGroup(id));
  // Debits and credits go by the direction of the payment through setDirection; the commands after
  // them go by type.
  return [
    command("debits", "Filters", "arrow-down", "Toggle debits only", () => setDirection("debit")),
    command("credits", "Filters", "arrow-up", "Toggle credits only", () => setDirection("credit")),
    ofType("f_zelle", "repeat", "Zelle"),
    ofType("f_paypal", "circle-dollar-sign", "PayPal"),
    ofType("f_venmo", "send", "Venmo"),
    ofType("f_cc", "credit-card", "Credit Card payments"),
    ofType("f_income", "trending-up", "Income"),
    ofType("f_needs", "alert-triangle", "Needs Review"),
    command("clearflt", "Filters", "x-circle", "Clear all filters", clearFilters),
  ];
}

/** Selects the types of a group or, if all of them are selected, none. */
function toggleTypeGroup(id: string): void {
  const types = TYPE_GROUPS.find((group) => group.id === id)?.types ?? [];
  // A partly selected group counts as off. With two types of which one is selected, the first
  // press selects both and the next one clears both.
  const isOn = types.every((type) => state.filterState.types.has(type));
  // setTypeFilter takes the types as one string joined by commas, so a whole group changes in a
  // single call.
  setTypeFilter(types.join(","), !isOn);
}

function tableCommands(): CommandAction[] {
  // The key goes to toggleColumnVisibility and into the command id, as in "col-week"; the second
  // item is only for the label.
  const columns = [
    ["week", "Week"],
    ["date", "Date"],
    ["cat", "Category"],
    ["tags", "Tags"],
    ["amount", "Amount"],
  ] as const;
  // The actions that need an argument are wrapped in arrow functions, so that they run on the
  // press and not while the list is built. fitColumns, undoAction and the others without one are
  // passed as they are.
  return [
    command("compact", "View", "rows-2", "Compact view", () => setViewMode(1)),
    command("default", "View", "rows-3", "Default view", () => setViewMode(2)),
    command("relaxed", "View", "rows-4", "Relaxed view", () => setViewMode(3)),
    command("fitcol", "View", "columns-2", "Fit columns", fitColumns),
    ...columns.map(([key, label]) =>
      command(`col-${key}`, "Columns", "eye", `Toggle ${label} column`, () =>
        toggleColumnVisibility(key),
      ),
    ),
    ...[25, 50, 100].map((size) =>
      command(`ps${size}`, "Page Size", "list", `${size} per page`, () => setPageSize(size)),
    ),
    command("undo", "Edit", "undo-2", "Undo", undoAction, "⌘Z"),
    command("redo", "Edit", "redo-2", "Redo", redoAction, "⇧⌘Z"),
    command("search", "Navigate", "search", "Search transactions", focusSearch, "/"),
    command("prev", "Navigate", "chevron-left", "Previous page", goPrevPage),
    command("next", "Navigate", "chevron-right", "Next page", goNextPage),
    command("expandcat", "Category", "chevrons-down", "Expand all categories", toggleCatExpandAll),
    command("resetcat", "Category", "x-circle", "Reset category filter", resetCatFilter),
  ];
}

function settingsCommands(): CommandAction[] {
  // setSection needs the name of the section, so it cannot be passed directly as the action.
  const bills = () => setSection("bills");
  // FAQ.open and Training.openTrainingModal are called on their objects, while logViewer.open is
  // passed on its own and so must work without its object as "this". openSettings is wrapped too:
  // one command gives it no section, the other "privacy". In the demo the training command is left
  // out of the list altogether.
  return [
    command("expense_sessions", "Review", "folder-tree", "Expense Sessions…", openSessions),
    command("bills", "Review", "wallet-cards", "Subscriptions & Bills", bills, "⌘B"),
    command("help", "Settings", "help-circle", "Help…", () => FAQ.open(), "⌘?"),
    command("settings", "Settings", "settings", "Settings", () => openSettings(), "⌘,"),
    command("settings_privacy", "Settings", "shield", "Privacy & Security", () =>
      openSettings("privacy"),
    ),
    command("view_logs", "Settings", "scroll-text", "View Logs", logViewer.open),
    ...(DataOps.isDemo
      ? []
      : [
          command("ai_training", "Settings", "brain-circuit", "AI Training…", () =>
            Training.openTrainingModal(),
          ),
        ]),
  ];
}

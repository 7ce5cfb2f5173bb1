/** The bar above the view: the sidebar's toggle, Back and Forward, the view's name, and the search. */

import { h } from "#js/lib/dom.ts";
import { drawIcons } from "#js/lib/icons.ts";
import { createSearchInput, type DropdownSection } from "#js/ui/search-input.ts";
import { createTopBar, createTopBarButton } from "#js/ui/top-bar.ts";
import { onChange, setState, state } from "../app-state.ts";
import { getLastForView, getRecentSearches } from "../search-history.ts";
import type { ShellCommands } from "./commands.ts";

/**
 * What the shell may do to the bar after mounting it. The sidebar's state and the search text are
 * not here, since the bar follows those through the shared state.
 */
export interface ShellTopBar {
  setCrumb(text: string): void;
  showSearch(isShown: boolean): void;
  focusSearch(): void;
  showHistory(canGoBack: boolean, canGoForward: boolean): void;
}

/**
 * How many are asked for, before the view's own last search is taken out.
 */
const RECENT_SEARCHES = 10;

/**
 * Builds the elements first, then subscribes to the state, and then shows it once by hand, because
 * a subscription tells only of later changes.
 */
export function mountTopBar(commands: ShellCommands): ShellTopBar {
  const toggle = barButton("nav-toggle", "panel-left", "Toggle Sidebar", "⌘\\", commands.toggleNav);
  const back = barButton("nav-back", "chevron-left", "Back", "⌘[", commands.navBack);
  const forward = barButton("nav-fwd", "chevron-right", "Forward", "⌘]", commands.navFwd);
  const palette = barButton("nav-cmd", "command", "Command Palette", "⌘K", commands.openPalette);
  const crumb = h("h1", { id: "crumb-text", class: "crumb quib-cut" }, "Home");
  const searchWrap = h("div", { id: "topbar-search-wrap" });

  createTopBar(document.getElementById("top-mount"), {
    draggable: true,
    slots: {
      left: [
        island("nav-toggle", toggle),
        island("nav-hist", back, forward),
        island("crumb", crumb),
      ],
      right: [island("cmd", palette), island("search", searchWrap)],
    },
    onIconsReady: drawIcons,
  });

  const search = createSearchInput(searchWrap, {
    placeholder: "Search…",
    initialMode: "auto",
    inputTestId: "topbar-search-input",
    testId: "topbar-search",
    // Clearing the field gives a new empty list, which counts as a change, so listeners hear that
    // the search ended.
    onInput: (text) => setState({ filters: text ? [text] : [] }),
    getDropdownItems: earlierSearches,
  });

  // Typing comes back here through `filters`. The text is then equal and the field is left alone;
  // only a change from elsewhere, such as a reset to an empty list, is written into it.
  function followSearch(): void {
    const [text = ""] = state.filters;
    if (text !== search.value()) search.setValue(text);
  }

  function followSidebar(): void {
    toggle.classList.toggle("is-active", !state.sidebarCollapsed);
    toggle.dataset.tip = state.sidebarCollapsed ? "Show Sidebar" : "Hide Sidebar";
  }

  // Sets both buttons at once, so neither can keep an outdated state.
  function showHistory(canGoBack: boolean, canGoForward: boolean): void {
    back.disabled = !canGoBack;
    forward.disabled = !canGoForward;
  }

  onChange("filters", followSearch);
  onChange("sidebarCollapsed", followSidebar);
  followSearch();
  followSidebar();
  // Nothing has been visited yet, so both buttons start disabled until the shell reports
  // otherwise.
  showHistory(false, false);

  return {
    showHistory,
    focusSearch: search.focus,
    setCrumb(text) {
      crumb.textContent = text;
    },
    // Hides the field only; the text in `filters` stays, and whoever wants it gone must reset
    // that.
    showSearch(isShown) {
      searchWrap.hidden = !isShown;
    },
  };
}

/** The body tells whether the window has the focus, for the style sheets. */
export function wireWindowFocus(): void {
  // Asks the document instead of trusting the kind of event, so the same function also serves for
  // the first call, before any event has come.
  const mark = () => document.body.classList.toggle("window-inactive", !document.hasFocus());
  window.addEventListener("focus", mark);
  window.addEventListener("blur", mark);
  mark();
}

/**
 * The click calls `run` without arguments, so no event reaches a command. The id goes onto the
 * element itself.
 */
function barButton(id: string, icon: string, label: string, kbd: string, run: () => void) {
  return Object.assign(createTopBarButton({ icon, label, kbd, onClick: () => run() }), { id });
}

/**
 * Appends the very elements it was given, so the references kept in `mountTopBar` go on working
 * after the bar has drawn them.
 */
function island(id: string, ...content: HTMLElement[]) {
  return { id, render: (el: HTMLElement) => el.append(...content) };
}

/**
 * Reads the view at the time of the call, so the list fits the view now mounted. The last search
 * there is shown once: if it is among ten recent ones, nine remain under "Recent".
 */
function earlierSearches(): DropdownSection[] {
  const last = getLastForView(state.view);
  const recent = getRecentSearches(RECENT_SEARCHES).filter((query) => query !== last);
  const item = (query: string) => ({ label: query, value: query });
  return [
    { section: "On this page", items: last ? [{ ...item(last), hint: "last search" }] : [] },
    { section: "Recent", items: recent.map(item) },
  ];
}

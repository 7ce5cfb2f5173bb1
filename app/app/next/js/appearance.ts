/** Applies the look the user chose to the page, and remembers it. */

import { readPref, writePref } from "#js/lib/prefs.ts";
import { setState } from "./app-state.ts";
import { DEFAULT_THEME_ID, getTheme, THEME_KEY, THEMES } from "./theme-registry.ts";

const PAGER_INFO_KEY = "pagerShowInfo";
const PEEK_DISABLED_KEY = "quib-next-nav-peek-disabled";

export function loadInitialTheme(): void {
  applyTheme(readPref(THEME_KEY) ?? DEFAULT_THEME_ID);
}

/** An id that is no theme's gives the default theme. */
export function applyTheme(id: string): void {
  const theme = getTheme(id);
  document.body.classList.remove(...THEMES.map(({ bodyClass }) => bodyClass));
  document.body.classList.add(theme.bodyClass);
  setState({ theme: theme.id });
  writePref(THEME_KEY, theme.id);
}

export function loadInitialPagerInfo(): void {
  applyPagerInfo(readPagerInfo());
}

export function readPagerInfo(): boolean {
  return readPref(PAGER_INFO_KEY) === "true";
}

/** Whether pagers always show their position text, not only under the pointer or in focus. */
export function applyPagerInfo(on: boolean): void {
  document.body.classList.toggle("pager-show-info", on);
  writePref(PAGER_INFO_KEY, String(on));
}

/** Whether the collapsed sidebar expands while the pointer is over it. */
export function readNavPeek(): boolean {
  return readPref(PEEK_DISABLED_KEY) !== "true";
}

export function saveNavPeek(on: boolean): void {
  writePref(PEEK_DISABLED_KEY, String(!on));
}

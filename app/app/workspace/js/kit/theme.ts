/** The light or dark look of the page. The style sheets follow the root element's class. */

import { readPref, writePref } from "#js/lib/prefs.ts";

const PREFERENCES = ["auto", "light", "dark"] as const;

export type ThemePref = (typeof PREFERENCES)[number];

const KEY = "theme";
/** What the browser draws around the page. */
const FRAME_COLORS = { dark: "#1C1917", light: "#D4A574" };

const systemIsDark = matchMedia("(prefers-color-scheme: dark)");

/** Applies the stored preference, and from now on follows the system if that is "auto". */
export function startTheme(): void {
  applyTheme(getThemePref());
  systemIsDark.addEventListener("change", followSystemTheme);
}

/** Returns "auto" if nothing is stored. */
export function getThemePref(): ThemePref {
  const stored = readPref(KEY);
  return PREFERENCES.find((pref) => pref === stored) ?? "auto";
}

/** Applies the preference and stores it. */
export function applyTheme(pref: ThemePref): void {
  const { classList } = document.documentElement;
  classList.toggle("dark", pref === "dark");
  classList.toggle("light", pref === "light");
  const isDark = pref === "dark" || (pref === "auto" && systemIsDark.matches);
  const frame = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
  if (frame) frame.content = FRAME_COLORS[isDark ? "dark" : "light"];
  writePref(KEY, pref);
}

/** Called when the system's look has changed. A light or dark preference stays as it is. */
export function followSystemTheme(): void {
  if (getThemePref() === "auto") applyTheme("auto");
}

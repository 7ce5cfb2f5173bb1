/** The General and Appearance tabs. */

import { h, setChildren } from "#js/lib/dom.ts";
import { DATE_RANGES, readDefaultDateRange, saveSetting } from "#js/shared-prefs.ts";
import { applyDensity, DENSITY_LABELS, readDensity } from "#js/ui/density.ts";
import { card, rowSelect, section } from "#js/ui/settings-rows.ts";
import { applyTheme, getThemePref, type ThemePref } from "../kit/theme.ts";

/**
 * Pairs of the value that applyTheme receives and the label that the select shows.
 */
const THEMES: readonly (readonly [value: ThemePref, label: string])[] = [
  ["auto", "Like the system"],
  ["light", "Light"],
  ["dark", "Dark"],
];

/**
 * Both containers are made once and keep their identity. Rendering only replaces what is inside
 * them.
 */
export const settingsGeneral = h("div", { id: "settingsGeneral" });
export const settingsAppearance = h("div", { id: "settingsAppearance" });

/**
 * The selects hand their values straight to these two, so this module stores neither theme nor
 * density itself.
 */
export const saveThemeSetting = applyTheme;
export const saveDensitySetting = applyDensity;

/**
 * Reads the stored range at each call and replaces the whole content of the tab, so another call
 * brings the select up to date.
 */
export function renderGeneral(): void {
  const range = rowSelect({
    id: "settingsDateRange",
    label: "Default date range",
    desc: "Quibra remembers your choice, but no view uses it yet.",
    value: readDefaultDateRange(),
    options: DATE_RANGES,
    onChange: (value) => saveSetting("defaultDateRange", value),
  });
  setChildren(settingsGeneral, section({ title: "General" }, card(range)));
}

/**
 * Takes both values from their getters each time, so a theme or density that was changed elsewhere
 * shows after the next call.
 */
export function renderAppearance(): void {
  const theme = rowSelect({
    id: "settingsTheme",
    label: "Theme",
    desc: "Light or dark colours in the workspace.",
    value: getThemePref(),
    options: THEMES,
    onChange: saveThemeSetting,
  });
  const density = rowSelect({
    id: "settingsDensity",
    label: "Density",
    desc: "Row heights of lists. The table of transactions has its own in the View menu.",
    value: readDensity(),
    options: DENSITY_LABELS,
    onChange: saveDensitySetting,
  });
  setChildren(settingsAppearance, section({ title: "Appearance" }, card(theme, density)));
}

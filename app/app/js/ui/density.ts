/** How tightly rows are set. Both front ends share the preference. */

import { readPref, writePref } from "../lib/prefs.ts";

export const DENSITY_VALUES = ["compact", "default", "relaxed"] as const;

const DENSITY_KEY = "viewDensity";

export function loadInitialDensity(): void {
  applyDensity(readPref(DENSITY_KEY) ?? "default");
}

/** Applies and stores the density. An unknown value counts as "default", which sets neither class. */
export function applyDensity(value: string): void {
  const density = DENSITY_VALUES.find((known) => known === value) ?? "default";
  const { classList } = document.documentElement;
  classList.toggle("density-compact", density === "compact");
  classList.toggle("density-relaxed", density === "relaxed");
  writePref(DENSITY_KEY, density);
}

/** Holds the preference for the spacing of rows, which both front ends share. */

import { readPref, writePref } from "../lib/prefs.ts";

export const DENSITY_VALUES = ["compact", "default", "relaxed"] as const;

export type Density = (typeof DENSITY_VALUES)[number];

/** What a list of choices shows. */
export const DENSITY_LABELS: readonly (readonly [value: Density, label: string])[] = [
  ["compact", "Compact"],
  ["default", "Default"],
  ["relaxed", "Relaxed"],
];

const DENSITY_KEY = "viewDensity";

export function loadInitialDensity(): void {
  applyDensity(readDensity());
}

export function readDensity(): Density {
  return densityOf(readPref(DENSITY_KEY));
}

/** Applies and stores the density. An unknown value counts as "default", which sets neither class. */
export function applyDensity(value: string): void {
  const density = densityOf(value);
  const { classList } = document.documentElement;
  classList.toggle("density-compact", density === "compact");
  classList.toggle("density-relaxed", density === "relaxed");
  writePref(DENSITY_KEY, density);
}

function densityOf(value: string | undefined): Density {
  return DENSITY_VALUES.find((known) => known === value) ?? "default";
}

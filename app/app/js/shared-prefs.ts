/** The preferences that the settings of both front ends store, under the same keys and values. */

import { readPref, writePref } from "./lib/prefs.ts";

export const DATE_RANGES = ["30d", "90d", "ytd", "1y", "all"] as const;
export const PRIVACY_KEYS = ["icloudSync", "bankConnect", "crashReports", "analytics"] as const;

export type DateRange = (typeof DATE_RANGES)[number];
export type PrivacyKey = (typeof PRIVACY_KEYS)[number];
export type PrivacyFlags = Record<PrivacyKey, boolean>;

/** Each front end has its own table, because they differ on what "balanced" switches on. */
export type PrivacyPresets = readonly { id: string; flags: PrivacyFlags }[];

const DATE_RANGE_KEY = "defaultDateRange";
const AUTO_UPDATE_KEY = "autoUpdate";
const PRESET_KEY = "privacyPreset";

export function readDefaultDateRange(): DateRange {
  const stored = readPref(DATE_RANGE_KEY);
  return DATE_RANGES.find((range) => range === stored) ?? "30d";
}

export function saveDefaultDateRange(range: DateRange): void {
  writePref(DATE_RANGE_KEY, range);
}

export function readAutoUpdate(): boolean {
  return readPref(AUTO_UPDATE_KEY) !== "off";
}

/** Also tells the host, whose updater follows a setting of its own. */
export function saveAutoUpdate(on: boolean): void {
  const value = on ? "on" : "off";
  writePref(AUTO_UPDATE_KEY, value);
  globalThis.quib?.setSetting?.(AUTO_UPDATE_KEY, value);
}

export function readPrivacy(): PrivacyFlags {
  const flags = PRIVACY_KEYS.map((key) => [key, readPref(key) === "true"]);
  return Object.fromEntries(flags) as PrivacyFlags;
}

/** Stores the given flags, and the preset that all four then amount to. */
export function savePrivacy(changes: Partial<PrivacyFlags>, presets: PrivacyPresets): void {
  for (const [key, on] of Object.entries(changes)) writePref(key, String(on));
  writePref(PRESET_KEY, detectPreset(readPrivacy(), presets));
}

/** Returns the id of the first preset with exactly these flags, or "custom". */
export function detectPreset(flags: PrivacyFlags, presets: PrivacyPresets): string {
  const match = presets.find((preset) =>
    PRIVACY_KEYS.every((key) => preset.flags[key] === flags[key]),
  );
  return match?.id ?? "custom";
}

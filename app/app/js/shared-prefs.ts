/** The preferences that the settings of both front ends store, under the same keys and values. */

import { readPref, writePref } from "./lib/prefs.ts";

export const DATE_RANGES = [
  ["30d", "Last 30 days"],
  ["90d", "Last 90 days"],
  ["ytd", "Year to date"],
  ["1y", "Last year"],
  ["all", "All time"],
] as const;
export const PRIVACY_KEYS = ["icloudSync", "bankConnect", "crashReports", "analytics"] as const;

export type DateRange = (typeof DATE_RANGES)[number][0];
export type PrivacyKey = (typeof PRIVACY_KEYS)[number];
export type PrivacyFlags = Record<PrivacyKey, boolean>;

/** Each front end has its own table, because they differ on what "balanced" switches on. */
export type PrivacyPresets = readonly { id: string; flags: PrivacyFlags }[];

export const PRIVACY_TEXTS: Record<PrivacyKey, { label: string; desc: string }> = {
  icloudSync: {
    label: "iCloud Sync",
    desc: "Sync transactions across your Apple devices via iCloud. Encrypted by Apple.",
  },
  bankConnect: {
    label: "Bank Connect (Plaid)",
    desc: "Allow automatic transaction import from your bank. Credentials handled by Plaid.",
  },
  crashReports: {
    label: "Crash Reports",
    desc: "Send anonymous crash data to help fix bugs. No financial data included.",
  },
  analytics: { label: "Analytics", desc: "Anonymous usage analytics to help improve the app." },
};

const DATE_RANGE_KEY = "defaultDateRange";
const AUTO_UPDATE_KEY = "autoUpdate";
/** Written but never read: the preset always follows from the flags. */
const PRIVACY_PRESET_KEY = "privacyPreset";

/** The demo keeps these on. */
export const DEMO_FLAGS: Partial<PrivacyFlags> = { crashReports: true, analytics: true };
export const DEMO_PRESET = "relaxed";

export function readDefaultDateRange(): DateRange {
  const stored = readPref(DATE_RANGE_KEY);
  return DATE_RANGES.find(([range]) => range === stored)?.[0] ?? "30d";
}

export function saveDefaultDateRange(range: DateRange): void {
  writePref(DATE_RANGE_KEY, range);
}

export function readAutoUpdate(): boolean {
  return readPref(AUTO_UPDATE_KEY) !== "off";
}

export function saveAutoUpdate(on: boolean): void {
  saveSetting(AUTO_UPDATE_KEY, on ? "on" : "off");
}

/** Also tells the host, whose updater follows a setting of its own. */
export function saveSetting(key: string, value: string): void {
  writePref(key, value);
  globalThis.quib?.setSetting?.(key, value);
}

export function readPrivacy(): PrivacyFlags {
  const flags = PRIVACY_KEYS.map((key) => [key, readPref(key) === "true"]);
  return Object.fromEntries(flags) as PrivacyFlags;
}

/** Stores the given flags, and the preset that all four then amount to. */
export function savePrivacy(changes: Partial<PrivacyFlags>, presets: PrivacyPresets): void {
  for (const [key, on] of Object.entries(changes)) writePref(key, String(on));
  writePref(PRIVACY_PRESET_KEY, detectPreset(readPrivacy(), presets));
}

/** Overwrites what the visitor has chosen. The demo does this at every load. */
export function saveDemoPrivacy(): void {
  for (const [key, on] of Object.entries(DEMO_FLAGS)) writePref(key, String(on));
  writePref(PRIVACY_PRESET_KEY, DEMO_PRESET);
}

/** Returns the id of the first preset with exactly these flags, or "custom". */
export function detectPreset(flags: PrivacyFlags, presets: PrivacyPresets): string {
  const match = presets.find((preset) =>
    PRIVACY_KEYS.every((key) => preset.flags[key] === flags[key]),
  );
  return match?.id ?? "custom";
}

/**
 * One-time reshapes of stored preferences. They run before anything else of the
 * shell reads a preference, so that every reader sees the current shape.
 */

import { prefKeys, readPref, writePref } from "#js/lib/prefs.ts";
import { THEME_KEY } from "./theme-registry.ts";

interface Migration {
  version: number;
  description: string;
  /** May run again on preferences that already have the new shape. */
  apply(): void;
}

const VERSION_KEY = "quib-next-prefs-version";

/** In rising order of version. */
const MIGRATIONS: readonly Migration[] = [
  {
    version: 1,
    description: "Rename theme IDs finder-light/dark → mac-light/dark",
    apply() {
      const theme = readPref(THEME_KEY);
      if (theme === "finder-light") writePref(THEME_KEY, "mac-light");
      if (theme === "finder-dark") writePref(THEME_KEY, "mac-dark");
    },
  },
];

/** Runs what is due; a migration that fails is reported and not tried again. */
export function runPrefsMigrations(migrations = MIGRATIONS): { ran: number; version: number } {
  const version = Math.max(...migrations.map((migration) => migration.version));
  const stored = Number(readPref(VERSION_KEY)) || 0;
  const fresh = stored === 0 && !prefKeys().some((key) => key.startsWith("quib-"));

  let ran = 0;
  for (const migration of fresh ? [] : migrations) {
    if (migration.version <= stored) continue;
    try {
      migration.apply();
      ran += 1;
    } catch (error) {
      console.warn(`[prefs-migrate] v${migration.version} failed:`, error);
    }
  }
  writePref(VERSION_KEY, String(version));
  return { ran, version };
}

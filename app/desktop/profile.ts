/** The browser's own data folder, and the settings in it that have no command-line switch. */

import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

interface Preferences {
  browser?: { enable_spellchecking?: boolean };
  spellcheck?: { dictionary?: string; dictionaries?: string[] };
  profile?: { default_content_setting_values?: { automatic_downloads?: number } };
}

const ALLOW = 1;

/**
 * Creates the profile and turns spell checking off in it. Otherwise the browser downloads a
 * dictionary from its maker as soon as the user types in a text field.
 *
 * It also allows several downloads in a row. Otherwise a double click on "Export" makes the browser
 * ask for permission, and if the user refuses, every later export fails silently.
 */
export function prepareProfile(profile: string): void {
  mkdirSync(profile, { recursive: true });
  const file = join(profile, "Default", "Preferences");
  try {
    const preferences = readPreferences(file);
    const permissions = preferences.profile?.default_content_setting_values;
    const isSpellingOff = preferences.browser?.enable_spellchecking === false;
    if (isSpellingOff && permissions?.automatic_downloads === ALLOW) return;
    preferences.profile = {
      ...preferences.profile,
      default_content_setting_values: { ...permissions, automatic_downloads: ALLOW },
    };
    preferences.browser = { ...preferences.browser, enable_spellchecking: false };
    preferences.spellcheck = { ...preferences.spellcheck, dictionary: "", dictionaries: [] };
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(`${file}.new`, JSON.stringify(preferences));
    renameSync(`${file}.new`, file);
  } catch {
    // A full disk must not keep the user from their records. The next start tries again.
  }
}

/** A missing or torn file counts as empty, as it does for the browser. */
function readPreferences(file: string): Preferences {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch (error) {
    if (error instanceof SyntaxError || (error as NodeJS.ErrnoException).code === "ENOENT")
      return {};
    throw error;
  }
}

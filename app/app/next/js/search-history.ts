/** Remembers top-bar searches: the recent ones of all views, and each view's last. */

import { readJsonPref, readPref, writeJsonPref, writePref } from "#js/lib/prefs.ts";

const RECENT_KEY = "quib_next_search_recent";
const LAST_KEY_PREFIX = "quib_next_search_last_";
const MAX_RECENT = 20;

export function recordSearch(viewId: string, query: string): void {
  const text = query.trim();
  if (text === "") return;
  writePref(LAST_KEY_PREFIX + viewId, text);
  const others = storedRecent().filter((other) => other.toLowerCase() !== text.toLowerCase());
  writeJsonPref(RECENT_KEY, [text, ...others].slice(0, MAX_RECENT));
}

/** Up to `n` searches, the latest first. */
export function getRecentSearches(n: number): string[] {
  return storedRecent().slice(0, n);
}

export function getLastForView(viewId: string): string | undefined {
  return readPref(LAST_KEY_PREFIX + viewId);
}

function storedRecent(): string[] {
  const stored = readJsonPref(RECENT_KEY);
  return Array.isArray(stored) ? stored.filter((entry) => typeof entry === "string") : [];
}

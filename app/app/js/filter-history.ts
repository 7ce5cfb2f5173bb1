/** The filters that were used lately, and how often: one history for all lists of the page. */

import { isRecord } from "@quibra/common";
import { readJsonPref, removePref } from "./lib/prefs.ts";

export interface FilterHistoryEntry {
  /** A filter as JSON, or the free text of a search. */
  expr: string;
  count: number;
  /** In milliseconds since 1970. */
  lastUsed: number;
}

const KEY = "quib_filter_history";
export const MAX_ENTRIES = 50;

/** Throws where the storage takes no more. */
export function record(text?: string): void {
  const expr = text?.trim();
  if (!expr) return;
  const entries = stored();
  const known = entries.find((entry) => entry.expr === expr);
  const lastUsed = Date.now();
  if (known) Object.assign(known, { count: known.count + 1, lastUsed });
  else entries.push({ expr, count: 1, lastUsed });
  const kept = entries.length > MAX_ENTRIES ? newestFirst(entries).slice(0, MAX_ENTRIES) : entries;
  localStorage.setItem(KEY, JSON.stringify(kept));
}

export function getRecent(n = 3): FilterHistoryEntry[] {
  return newestFirst(stored()).slice(0, n);
}

/** All but those that `getRecent(skipN)` gives, the most used first. */
export function getByFrequency(skipN = 3): FilterHistoryEntry[] {
  return newestFirst(stored())
    .slice(skipN)
    .sort((a, b) => b.count - a.count);
}

export function clear(): void {
  removePref(KEY);
}

function stored(): FilterHistoryEntry[] {
  const entries = readJsonPref(KEY);
  return Array.isArray(entries) ? entries.filter(isEntry) : [];
}

function isEntry(entry: unknown): entry is FilterHistoryEntry {
  if (!isRecord(entry)) return false;
  const { expr, count, lastUsed } = entry;
  return typeof expr === "string" && typeof count === "number" && typeof lastUsed === "number";
}

function newestFirst(entries: readonly FilterHistoryEntry[]): FilterHistoryEntry[] {
  return entries.toSorted((a, b) => b.lastUsed - a.lastUsed);
}

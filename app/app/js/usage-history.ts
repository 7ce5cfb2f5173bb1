/** Keeps a short list in local storage of what was used lately, and how often. */

import { readJsonPref, removePref } from "./lib/prefs.ts";

export interface Usage {
  count: number;
  /** In milliseconds since 1970. */
  lastUsed: number;
}

type IdentityTest = (identity: string) => boolean;

export interface UsageHistory<Entry extends Usage> {
  /**
   * Counts one more use. `update` gets the entry of that identity, if there is one, and returns what
   * the entry holds from now on. Throws if the storage takes no more.
   */
  record(identity: string, update: (known?: Entry) => Omit<Entry, keyof Usage>): void;
  /** Returns the last `n` entries, newest first. Entries that `isWanted` rejects count as absent. */
  getRecent(n?: number, isWanted?: IdentityTest): Entry[];
  /** Returns all but those that `getRecent` returns for the same arguments, the most used first. */
  getByFrequency(skipN?: number, isWanted?: IdentityTest): Entry[];
  clear(): void;
}

export interface UsageHistoryOptions<Entry extends Usage> {
  /** The key in local storage. */
  key: string;
  identityOf(entry: Entry): string;
  /** Reads a stored entry. Returns undefined if it is none, and it is then dropped. */
  parse(stored: unknown): Entry | undefined;
}

export const MAX_ENTRIES = 50;

/** Nothing is kept in memory, so several pages can share one history. */
export function createUsageHistory<Entry extends Usage>(
  options: UsageHistoryOptions<Entry>,
): UsageHistory<Entry> {
  const { key, identityOf, parse } = options;

  function stored(isWanted: IdentityTest = () => true): Entry[] {
    const entries = readJsonPref(key);
    if (!Array.isArray(entries)) return [];
    return entries
      .flatMap((entry) => parse(entry) ?? [])
      .filter((entry) => isWanted(identityOf(entry)));
  }

  return {
    record(identity, update) {
      const entries = stored();
      const index = entries.findIndex((entry) => identityOf(entry) === identity);
      const known = entries[index];
      const usage: Usage = { count: (known?.count ?? 0) + 1, lastUsed: Date.now() };
      const entry = { ...update(known), ...usage } as Entry;
      if (known) entries[index] = entry;
      else entries.push(entry);
      const isFull = entries.length > MAX_ENTRIES;
      const kept = isFull ? newestFirst(entries).slice(0, MAX_ENTRIES) : entries;
      localStorage.setItem(key, JSON.stringify(kept));
    },
    getRecent: (n = 3, isWanted) => newestFirst(stored(isWanted)).slice(0, n),
    getByFrequency: (skipN = 3, isWanted) =>
      newestFirst(stored(isWanted))
        .slice(skipN)
        .sort((a, b) => b.count - a.count),
    clear: () => removePref(key),
  };
}

/** For `parse`: whether a stored record counts its uses. */
export function hasUsage<Stored extends object>(entry: Stored): entry is Stored & Usage {
  const { count, lastUsed } = entry as Partial<Usage>;
  return typeof count === "number" && typeof lastUsed === "number";
}

function newestFirst<Entry extends Usage>(entries: readonly Entry[]): Entry[] {
  return entries.toSorted((a, b) => b.lastUsed - a.lastUsed);
}

/** Finds help articles by the beginnings of their words. */

import type { FaqEntry } from "#js/faq.ts";

/** The ids of the articles that hold each word. */
export type HelpIndex = Map<string, Set<string>>;

const SHORTEST_WORD = 3;

export function _buildIndex(entries: readonly FaqEntry[]): HelpIndex {
  const index: HelpIndex = new Map();
  for (const { id, title, tags, body } of entries) {
    for (const word of tokenize([title, ...tags, body].join(" "))) {
      const ids = index.get(word);
      if (ids) ids.add(id);
      else index.set(word, new Set([id]));
    }
  }
  return index;
}

/**
 * Returns the articles that hold the most of the words first. Each word of an article that begins
 * with a word of the query counts once for it.
 */
export function searchHelp(
  query: string,
  entries: readonly FaqEntry[],
  index: HelpIndex,
): FaqEntry[] {
  const scores = new Map<string, number>();
  for (const wanted of tokenize(query)) {
    for (const [word, ids] of index) {
      if (!word.startsWith(wanted)) continue;
      for (const id of ids) scores.set(id, (scores.get(id) ?? 0) + 1);
    }
  }
  return [...scores]
    .sort(([, a], [, b]) => b - a)
    .flatMap(([id]) => entries.find((entry) => entry.id === id) ?? []);
}

export function tokenize(text: string): string[] {
  const words = text.toLowerCase().replace(/[^a-z0-9\s]/g, " ");
  return words.split(/\s+/).filter((word) => word.length >= SHORTEST_WORD);
}

/** Finds the merchant that a description names. */

import { MERCHANTS, type MerchantEntry } from "./merchants.ts";

export interface MerchantMatch {
  name: string;
  cat: string;
  sub: string;
  tags: readonly string[];
  icon?: string;
}

interface Pattern<T> {
  /** In upper case. */
  text: string;
  row: T;
}

/** Patterns in the order in which they are tried. */
export interface PatternList<T> {
  patterns: readonly Pattern<T>[];
  /** The places of the patterns that begin with a character. */
  byStart: ReadonlyMap<string, readonly number[]>;
}

/** The longest pattern comes first, equally long ones in the order of the rows. */
export function longestFirst<T>(rows: readonly T[], patternOf: (row: T) => string): PatternList<T> {
  const patterns = rows
    .map((row) => ({ text: patternOf(row).toUpperCase(), row }))
    .sort((a, b) => b.text.length - a.text.length);
  const byStart = new Map<string, number[]>();
  patterns.forEach(({ text }, place) => {
    const start = text.charAt(0);
    byStart.set(start, [...(byStart.get(start) ?? []), place]);
  });
  return { patterns, byStart };
}

/**
 * The first row whose pattern the description holds. A pattern counts only where a word begins, and
 * a short one must end it too, or "CITY PHARMACY" would be Macy's and a "COMEDY CLUB" ComEd.
 */
export function firstContained<T>(
  { patterns, byStart }: PatternList<T>,
  description: string,
  accepts: (row: T) => boolean = () => true,
): T | undefined {
  const text = spellings(description.toUpperCase());
  let first = patterns.length;
  for (let start = 0; start < text.length; start += 1) {
    if (isLetter(text.charAt(start - 1))) continue;
    for (const place of byStart.get(text.charAt(start)) ?? []) {
      if (place >= first) break;
      const pattern = patterns[place];
      if (pattern && isAt(text, pattern.text, start) && accepts(pattern.row)) first = place;
    }
  }
  return patterns[first]?.row;
}

/** "UBER   *EATS" is also read as "UBER EATS". */
function spellings(text: string): string {
  const spaced = text.replace(/[\s*]+/g, " ");
  return spaced === text ? text : `${text}\n${spaced}`;
}

const SHORT = 5;

function isAt(text: string, pattern: string, start: number): boolean {
  if (!text.startsWith(pattern, start)) return false;
  const end = start + pattern.length;
  if (!isLetter(text.charAt(end)) || !isLetter(pattern.slice(-1))) return true;
  const isPlural = text.charAt(end) === "S" && !isLetter(text.charAt(end + 1));
  return isPlural || pattern.replace(/\P{L}/gu, "").length > SHORT;
}

function isLetter(character: string): boolean {
  return character.toLowerCase() !== character.toUpperCase();
}

const merchants = longestFirst(MERCHANTS, (entry) => entry.p);

export function matchMerchant(description: string | undefined): MerchantMatch | undefined {
  return description ? toMatch(firstContained(merchants, description)) : undefined;
}

/** As `matchMerchant`, among the entries that are accepted. */
export function matchMerchantWhere(
  description: string,
  accepts: (entry: MerchantEntry) => boolean,
): MerchantMatch | undefined {
  return toMatch(firstContained(merchants, description, accepts));
}

/** Ids run words together, so here a pattern counts anywhere. */
export function matchMerchantId(id: string): MerchantMatch | undefined {
  const text = id.toUpperCase();
  return toMatch(merchants.patterns.find((pattern) => text.includes(pattern.text))?.row);
}

function toMatch(entry: MerchantEntry | undefined): MerchantMatch | undefined {
  if (!entry) return undefined;
  const { name, cat, sub, tags = [], icon } = entry;
  return { name, cat, sub, tags, ...(icon && { icon }) };
}

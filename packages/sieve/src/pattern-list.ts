/** Fragments of descriptions, and finding them where they are words of their own. */

interface Pattern<T> {
  /** In upper case. */
  text: string;
  /** Whether letters may follow: "DELTA AIR" begins "DELTA AIRLINES". */
  isOpen: boolean;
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
    .map((row) => {
      const text = patternOf(row).toUpperCase();
      return { text, isOpen: isOpen(text), row };
    })
    .sort((a, b) => b.text.length - a.text.length);
  const byStart = new Map<string, number[]>();
  patterns.forEach(({ text }, place) => {
    const start = text.charAt(0);
    byStart.set(start, [...(byStart.get(start) ?? []), place]);
  });
  return { patterns, byStart };
}

/** Of short words many others are made: a "CITY PHARMACY" is not Macy's, a "STATE TAXI" pays no tax. */
function isOpen(pattern: string): boolean {
  return pattern.replace(/\P{L}/gu, "").length > SHORT && !/\b(?:BAR|FI|ONE|TAX)$/.test(pattern);
}

const SHORT = 5;

const NEAR = 20;

/** The first row whose pattern the description holds where a word or a number begins. */
export function firstContained<T>(
  { patterns, byStart }: PatternList<T>,
  description: string,
  /** Gets the word or two that stand before the pattern. */
  accepts: (row: T, before: string) => boolean,
): T | undefined {
  const text = spellings(description.toUpperCase());
  let first = patterns.length;
  for (let start = 0; start < text.length; start += 1) {
    if (continues(text.charAt(start - 1), text.charAt(start))) continue;
    for (const place of byStart.get(text.charAt(start)) ?? []) {
      if (place >= first) break;
      const pattern = patterns[place];
      if (!pattern || !isAt(text, pattern, start)) continue;
      if (accepts(pattern.row, text.slice(Math.max(0, start - NEAR), start))) first = place;
    }
  }
  return patterns[first]?.row;
}

/** "UBER   *EATS" is also read as "UBER EATS". */
function spellings(text: string): string {
  const spaced = text.replace(/[\s*]+/g, " ");
  return spaced === text ? text : `${text}|${spaced}`;
}

function isAt(text: string, { text: pattern, isOpen }: Pattern<unknown>, start: number): boolean {
  if (!text.startsWith(pattern, start)) return false;
  const end = start + pattern.length;
  if (!continues(pattern.slice(-1), text.charAt(end))) return true;
  const isPlural = text.charAt(end) === "S" && !isLetter(text.charAt(end + 1));
  return isPlural || (isOpen && isLetter(text.charAt(end)));
}

/** Whether two neighbours belong to the same word or number. */
function continues(character: string, next: string): boolean {
  return (isLetter(character) && isLetter(next)) || (isDigit(character) && isDigit(next));
}

function isDigit(character: string): boolean {
  return character >= "0" && character <= "9";
}

function isLetter(character: string): boolean {
  return character.toLowerCase() !== character.toUpperCase();
}

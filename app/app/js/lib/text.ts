/** String helpers for parsing outside text (lines, numbers, entities), escaping and sorting. */

/** Removes the byte-order mark and all NUL characters. Returns "" if `text` is not a string. */
export function stripBOM(text: unknown): string {
  if (typeof text !== "string") return "";
  const bare = text.startsWith("\uFEFF") ? text.slice(1) : text;
  return bare.includes("\0") ? bare.replaceAll("\0", "") : bare;
}

/** Returns the lines that are not blank. Lines may end in CRLF, CR or LF. */
export function nonBlankLines(text: string): string[] {
  return text.split(/\r\n|\r|\n/).filter((line) => !isBlank(line));
}

/** Returns the first `count` lines that are not blank, without scanning the rest of the text. */
export function firstLines(text: string, count: number): string[] {
  const lines: string[] = [];
  for (const [line] of text.matchAll(/[^\r\n]+/g)) {
    if (!isBlank(line)) lines.push(line);
    if (lines.length === count) break;
  }
  return lines;
}

/** Returns true if the text is empty or only white space. */
export function isBlank(text: string): boolean {
  // This runs for every CSV cell, and the first character usually decides without the regex.
  const first = text.charCodeAt(0);
  return !(first > 32 && first < 127) && !/\S/.test(text);
}

/** Returns the number that the text begins with (12 for "12abc"), or null. */
export function leadingNumber(text: string): number | null {
  const number = Number.parseFloat(text);
  return Number.isFinite(number) ? number : null;
}

export type DecimalSep = "." | ",";

/**
 * Returns the number that the text begins with, rewritten with a decimal point and no thousands
 * separators. `decimalSep` is ignored if the number is unambiguous, as "1.234,56" and "1,234,567"
 * are.
 */
export function plainDecimal(text: string, decimalSep: DecimalSep): string {
  const [figure] = /^[-+\d.,\s'’]*(e[-+]?\d+)?/i.exec(text) ?? [""];
  const separator = ownDecimalSep(figure) ?? decimalSep;
  const whole = figure.replaceAll(separator === "," ? "." : ",", "").replace(/[\s'’]+/g, "");
  return separator === "," ? whole.replace(",", ".") : whole;
}

function ownDecimalSep(figure: string): DecimalSep | null {
  const point = figure.lastIndexOf(".");
  const comma = figure.lastIndexOf(",");
  if (point >= 0 && comma >= 0) return point > comma ? "." : ",";
  // A separator that occurs more than once is the thousands separator.
  if (point > figure.indexOf(".")) return ",";
  if (comma > figure.indexOf(",")) return ".";
  return null;
}

const ENTITIES: [entity: string, character: string][] = [
  ["&amp;", "&"],
  ["&lt;", "<"],
  ["&gt;", ">"],
  ["&quot;", '"'],
  ["&#39;", "'"],
  ["&apos;", "'"],
];

/**
 * Decodes basic named and numeric entities, also when a bank has escaped them twice (`&amp;lt;`).
 */
export function decodeHtmlEntities(text: string): string {
  if (!text.includes("&")) return text;
  const named = ENTITIES.reduce(
    (decoded, [entity, character]) => decoded.replaceAll(entity, character),
    text,
  );
  return named.replace(/&#(x[\da-f]{1,6}|\d{1,7});/gi, (entity, code: string) => {
    const point = Number(/^x/i.test(code) ? `0${code}` : code);
    return point >= 32 && point <= 0x10ffff ? String.fromCodePoint(point) : entity;
  });
}

/** Trims the lines and joins them with spaces. */
export function oneLine(text: string): string {
  return text
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .join(" ")
    .trim();
}

/** Returns the count with its noun: "1 folder", "2 folders". */
export function plural(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? "" : "s"}`;
}

export function capitalized(text: string): string {
  return text.replace(/^./u, (first) => first.toUpperCase());
}

export function withoutExtension(name: string): string {
  return name.replace(/\.[^.]+$/, "");
}

/** Compares strings by character code in descending order, so the latest ISO date sorts first. */
export function descending(a: string, b: string): number {
  return a === b ? 0 : a < b ? 1 : -1;
}

/** Escapes the text so that a regular expression matches it literally. */
export function escapeRegExp(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
}

const ESCAPED: Record<string, string> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

/** Escapes the text for use between tags or in a quoted attribute. */
export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => ESCAPED[character] ?? character);
}

/** Returns the items sorted by label in the user's locale, ignoring case. */
export function alphabetical<T>(items: Iterable<T>, labelOf: (item: T) => string): T[] {
  return [...items].sort((a, b) =>
    labelOf(a).toLowerCase().localeCompare(labelOf(b).toLowerCase()),
  );
}

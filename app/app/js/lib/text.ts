/** Reading text that came from outside: marks, lines, numbers and entities. */

/** The text without its byte-order mark and without NUL characters; empty for anything else. */
export function stripBOM(text: unknown): string {
  if (typeof text !== "string") return "";
  const bare = text.startsWith("\uFEFF") ? text.slice(1) : text;
  return bare.includes("\0") ? bare.replaceAll("\0", "") : bare;
}

/** The lines that hold more than white space, whichever of the three line ends the text uses. */
export function nonBlankLines(text: string): string[] {
  return text.split(/\r\n|\r|\n/).filter((line) => !isBlank(line));
}

/** The first of these lines; the text after them is not read. */
export function firstLines(text: string, count: number): string[] {
  const lines: string[] = [];
  for (const [line] of text.matchAll(/[^\r\n]+/g)) {
    if (!isBlank(line)) lines.push(line);
    if (lines.length === count) break;
  }
  return lines;
}

/** Whether the text holds nothing but white space. */
export function isBlank(text: string): boolean {
  // Asked of every cell, and mostly answered by the first character.
  const first = text.charCodeAt(0);
  return !(first > 32 && first < 127) && !/\S/.test(text);
}

/** The number that the text begins with ("12abc" is 12), or null. */
export function leadingNumber(text: string): number | null {
  const number = Number.parseFloat(text);
  return Number.isFinite(number) ? number : null;
}

export type DecimalSep = "." | ",";

/**
 * The figure that the text begins with, with a point as its decimal sign and nothing between its
 * thousands. Where the figure itself tells which sign is which, `decimalSep` does not count:
 * "1.234,56", "1,234,567".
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
  // What stands more than once parts thousands.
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

/** Text that was escaped twice, as banks do, is decoded twice. */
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

/** Several lines as one. */
export function oneLine(text: string): string {
  return text
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .join(" ")
    .trim();
}

/** "1 folder", "2 folders". */
export function plural(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? "" : "s"}`;
}

export function capitalized(text: string): string {
  return text.replace(/^./u, (first) => first.toUpperCase());
}

/** A file's name up to its last dot. */
export function withoutExtension(name: string): string {
  return name.replace(/\.[^.]+$/, "");
}

/** Sorts texts by their characters' codes, the greatest first: of days and stamps, the latest. */
export function descending(a: string, b: string): number {
  return a === b ? 0 : a < b ? 1 : -1;
}

/** The text as a part of a regular expression that matches just it. */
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

/** The text as markup that shows just it, between tags and in a quoted attribute alike. */
export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => ESCAPED[character] ?? character);
}

/** The items in the order of the reader's alphabet, whatever the case of their labels. */
export function alphabetical<T>(items: Iterable<T>, labelOf: (item: T) => string): T[] {
  return [...items].sort((a, b) =>
    labelOf(a).toLowerCase().localeCompare(labelOf(b).toLowerCase()),
  );
}

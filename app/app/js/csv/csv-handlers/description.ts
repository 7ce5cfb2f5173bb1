/** Descriptions as banks write them, cleaned of what is not text. */

import { decodeHtmlEntities } from "../../lib/text.ts";
import { type FieldResult, unreadable } from "./field-result.ts";

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for
const CONTROL_CHARACTERS = /[\u0000-\u0008\u000B\u000C\u000E-\u001F\u007F]/g;

/**
 * Keeps the white space inside, since names may hold two blanks. A single quote left at the end
 * comes from an exporter that closed the quoted cell too early.
 */
export function lightDescTrim(text: unknown): string {
  if (typeof text !== "string") return "";
  const clean = decodeHtmlEntities(text.trim().replace(CONTROL_CHARACTERS, ""));
  const hasStrayQuote = clean.endsWith('"') && clean.split('"').length % 2 === 0;
  return hasStrayQuote ? clean.slice(0, -1) : clean;
}

export function parseDescHandler(text: unknown): FieldResult<string> {
  if (typeof text !== "string") return unreadable("empty", text);
  const spaced = text.trim().replace(CONTROL_CHARACTERS, "").replace(/\s+/g, " ").trim();
  const clean = decodeHtmlEntities(spaced);
  return clean ? { ok: clean } : unreadable("empty", text);
}

/** The texts joined, leaving out each that a longer one contains. */
export function mergeDescriptions(texts: readonly string[]): string {
  const given = texts.map((text) => text.trim()).filter(Boolean);
  const kept: string[] = [];
  for (const text of given.toSorted((a, b) => b.length - a.length)) {
    const isTold = kept.some((longer) => longer.toLowerCase().includes(text.toLowerCase()));
    if (!isTold) kept.push(text);
  }
  return kept.toSorted((a, b) => given.indexOf(a) - given.indexOf(b)).join(" ");
}

/**
 * Replaces what could identify the user in a description by placeholders such as "$email$". Merchant
 * names stay, because they are what the examples teach.
 */

import { rememberFor } from "#js/lib/remember.ts";
import { escapeRegExp } from "#js/lib/text.ts";

/** What `applyRedactions` replaces. */
export interface RedactionFlags {
  /** E-mail addresses, phone numbers and the user's names. */
  pii: boolean;
  /** Runs of digits. */
  ids: boolean;
  date: boolean;
  amount: boolean;
}

type Pass = (text: string) => string;

const NO_NAMES: readonly string[] = [];

const PLACEHOLDER = String.raw`\$(?:email|phone|date|amt|(?:num|name)\.\d+)\$`;

const DATES = [
  /\b\d{1,2}[/-]\d{1,2}[/-]\d{2,4}\b/g,
  /\b\d{4}-\d{2}-\d{2}\b/g,
  /\b(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)\w*\s+\d{1,2},?\s*\d{2,4}\b/gi,
].map((found) => replacing(found, () => "$date$"));

const AMOUNTS = [/-?\$[\d,]+\.?\d*/g, /\b\d[\d,]*\.\d{2}\b/g].map((found) =>
  replacing(found, () => "$amt$"),
);

const PHONES = [
  /\+\d{0,2}[-.]?\(?\d{3}\)?[-.]?\d{3}[-.]?\d{4}\b/g,
  /\(?\d{3}\)?[-.\s]\d{3}[-.\s]\d{4}\b/g,
  /\b\d{10,11}\b/g,
].map((found) => replacing(found, () => "$phone$"));

/** Replaces long runs of digits wherever they are, and short ones that stand alone. */
const replaceDigits = replacing(
  /\d{4,}|(?<=^|[\s#])\d{1,3}(?=\s|$)/g,
  (digits) => `$num.${digits.length}$`,
);

const namePasses = rememberFor((names: readonly string[]) => {
  // Otherwise the rest of a name that begins with a shorter one would remain.
  const longestFirst = names.toSorted((a, b) => b.length - a.length).map(patternOf);
  return {
    // Few descriptions have a name, and one search for all names is much faster.
    any: new RegExp(longestFirst.join("|"), "i"),
    passes: longestFirst.map((name) =>
      replacing(new RegExp(name, "gi"), (found) => `$name.${found.length}$`),
    ),
  };
});

/** Replaces e-mail addresses, the names and digits. */
export function anonymize(raw: string, userNames = NO_NAMES): string {
  // Addresses and names can hold digits, so these come last.
  return replaceDigits(replaceNames(replaceEmails(raw), userNames)).trim();
}

/** Replaces what the flags select. */
export function applyRedactions(
  raw: string,
  userNames = NO_NAMES,
  flags: Partial<RedactionFlags> = {},
): string {
  let text = raw;
  if (flags.date) text = stripDates(text);
  if (flags.amount) text = stripAmounts(text);
  if (flags.pii) text = replaceNames(stripPhoneNumbers(replaceEmails(text)), userNames);
  // The passes above look for digits.
  if (flags.ids) text = replaceDigits(text);
  return text.trim();
}

export function stripDates(text: string): string {
  return inTurn(DATES, text);
}

export function stripAmounts(text: string): string {
  return inTurn(AMOUNTS, text);
}

export function stripPhoneNumbers(text: string): string {
  return inTurn(PHONES, text);
}

/** An address is replaced together with any placeholder in it. */
function replaceEmails(text: string): string {
  return text.includes("@") ? text.replace(/\S+@\S+\.\S+/g, () => "$email$") : text;
}

function replaceNames(text: string, names: readonly string[]): string {
  const { any, passes } = namePasses(names);
  return any.test(text) ? inTurn(passes, text) : text;
}

function inTurn(passes: readonly Pass[], text: string): string {
  return passes.reduce((passed, pass) => pass(passed), text);
}

/** A bank may put several spaces where the name as it was read has one. */
function patternOf(name: string): string {
  return escapeRegExp(name).replace(/\s+/g, String.raw`\s+`);
}

/** Returns a pass that leaves the placeholders of earlier passes alone. */
function replacing({ source, flags }: RegExp, placeholderOf: (found: string) => string): Pass {
  const found = new RegExp(`(${PLACEHOLDER})|${source}`, flags);
  return (text) =>
    text.replace(
      found,
      (match: string, placeholder?: string) => placeholder ?? placeholderOf(match),
    );
}

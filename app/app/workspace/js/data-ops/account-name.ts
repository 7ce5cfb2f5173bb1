/** Derives the name of an account from that of its statement file. */

import { capitalized } from "#js/lib/text.ts";

/** The statements of the sample household are called "varnel-checking-2026-03.csv". */
const SAMPLE_STATEMENT = /^varnel-(.+)-\d{4}-\d{2}$/;
const SAMPLE_ACCOUNTS = new Map([
  ["checking", "Chase Checking"],
  ["savings", "Capital One Savings"],
  ["brokerage", "Robinhood Brokerage"],
  ["amex", "Amex Blue Card"],
  ["citi", "Costco Citi Card"],
]);

/** Banks that begin the names of their downloads with their own, and often with the card's number. */
const BANKS: [pattern: RegExp, name: string][] = [
  [/^chase(\d{4,})?/i, "Chase"],
  [/^citi(?!zens)(\d{4,})?/i, "Citi"],
  [/^amex(\d{4,})?/i, "AmEx"],
];

/** Returns undefined if the file's name tells no account. */
export function deriveAccountName(fileName: string): string | undefined {
  const name = fileName.replace(/\.csv$/i, "");
  const slug = SAMPLE_STATEMENT.exec(name)?.[1];
  if (slug) return SAMPLE_ACCOUNTS.get(slug) ?? slug.split("-").map(capitalized).join(" ");
  for (const [pattern, bank] of BANKS) {
    const match = pattern.exec(name);
    if (match) return match[1] ? `${bank} …${match[1].slice(-4)}` : bank;
  }
  return undefined;
}

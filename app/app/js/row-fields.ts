/**
 * Reads the fields of a stored transaction. A backup is restored unchanged, so a row typed as a
 * `Transaction` can hold any value in any field. These accessors never throw and never change the
 * row. Text that is missing or unusable is returned as "", and the caller chooses the placeholder.
 *
 * Test every view with the rows of `odd-rows.ts`.
 */

import { parseDate } from "./lib/days.ts";
import { finiteNumberOf, numberOf } from "./lib/money.ts";
import { fieldOf, textOf, textsOf } from "./lib/records.ts";
import { remember } from "./lib/remember.ts";

/** Any record that may have the named fields. */
type Row<Field extends string> = { readonly [Name in Field]?: unknown };

/** Returns a finite number. Numeric text is converted, and any other value counts as 0. */
export function amountOf(row: Row<"amount">): number {
  return numberOf(row.amount);
}

/** Tells a real amount of 0 from one that is missing or unreadable. */
export function hasAmount(row: Row<"amount">): boolean {
  return finiteNumberOf(row.amount) !== undefined;
}

/** Returns 0 if the statement reported no balance. */
export function balanceOf(row: Row<"balance">): number {
  return numberOf(row.balance);
}

/**
 * Returns the stored date text, normally "YYYY-MM-DD", for sorting and grouping. The text is not
 * validated: use `createDateReader` to find out whether it is a date.
 */
export function dayOf({ date }: Row<"date">): string {
  return typeof date === "string" ? date : "";
}

/**
 * Returns a function that gives a row's date, or undefined if it has no readable one. Each distinct
 * value is parsed once, so rows of one day share a `Date`; do not mutate it. Create a new reader for
 * each pass over the rows, because the cached dates depend on the time zone.
 */
export function createDateReader(): (row: Row<"date">) => Date | undefined {
  const parse = remember(parseDate);
  return ({ date }) =>
    typeof date === "string" || typeof date === "number" ? parse(date) : undefined;
}

/** Returns the text that the bank wrote. */
export function rawOf(row: Row<"raw">): string {
  return textOf(row.raw);
}

/** Returns the description to match on: the bank's text, or else the cleaned one. */
export function descriptionOf(row: Row<"raw" | "desc">): string {
  return rawOf(row) || textOf(row.desc);
}

/** Returns the description to display: the cleaned one, or else the bank's text. */
export function shownDescriptionOf(row: Row<"raw" | "desc">): string {
  return textOf(row.desc) || rawOf(row);
}

/** Returns the merchant that was parsed from the description, or that the user entered. */
export function parsedMerchantOf(row: Row<"parsed">): string {
  return textOf(fieldOf(row.parsed, "merchant"));
}

/** The name can be any text, such as "constructor", so group by it in a `Map`, not an object. */
export function accountOf(row: Row<"account">): string {
  return textOf(row.account);
}

export function catOf(row: Row<"cat">): string {
  return textOf(row.cat);
}

export function subOf(row: Row<"sub">): string {
  return textOf(row.sub);
}

/** Returns the tags that are text. */
export function tagsOf(row: Row<"tags">): readonly string[] {
  return textsOf(row.tags);
}

/** Reading single fields of a file whose bank is known, without the checks of the CSV parser. */

import { decodeHtmlEntities, leadingNumber } from "../lib/text.ts";

export { decodeHtmlEntities };

export const DATE_RE = /^(\d{2}[/-]\d{2}[/-]\d{4}|\d{4}-\d{2}-\d{2})$/;
export const SUMMARY_RE = /(beginning|ending) balance|total (credits|debits)/i;

/** NaN where the text begins with no number. */
export function parseAmount(text: string): number {
  const figure = text.replace(/[,"$£€¥₹₽₩₪]/g, "").trim();
  const [, inner] = /^\((.*)\)$/s.exec(figure) ?? [];
  const amount = leadingNumber(inner ?? figure) ?? Number.NaN;
  return inner === undefined ? amount : 0 - amount;
}

/** Month first becomes year first; what is no date comes back as it was. */
export function parseDate(text: string): string {
  const date = text.trim();
  const [month, day, year] = date.split(/[/-]/);
  if (/^\d{4}-\d{2}-\d{2}$/.test(date) || !month || !day || !year) return date;
  return `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
}

export function getField(fields: readonly string[], index: number): string {
  return index < 0 ? "" : (fields[index]?.trim() ?? "");
}

export function resolveDebitCredit(debit: string, credit: string): number | null {
  if (debit) return 0 - Math.abs(parseAmount(debit));
  return credit ? Math.abs(parseAmount(credit)) : null;
}

export function safeBalance(text: string): number {
  return parseAmount(text) || 0;
}

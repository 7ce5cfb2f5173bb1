/** Amounts as banks write them: signs, parentheses, currencies, and either decimal sign. */

import { type DecimalSep, leadingNumber, plainDecimal } from "../../lib/text.ts";
import { type FieldResult, unreadable } from "./field-result.ts";

const CURRENCY = /[£€$¥₹₽₩₪CHF\s]/;
/** Most amounts are written like this, and need no further look. */
const PLAIN = /^-?\d{1,12}\.\d\d$/;
const DEBIT_SUFFIX = /(?<=\d\)?\s?)DR\.?$/i;

export function parseAmountHandler(
  text: unknown,
  decimalSep: DecimalSep = ".",
): FieldResult<number> {
  if (typeof text !== "string") return unreadable("empty", text);
  if (decimalSep === "." && PLAIN.test(text)) return { ok: Number(text) + 0 };
  // Some banks write the typographic minus sign.
  let figure = text.replaceAll("\u2212", "-").trim();
  if (!figure) return unreadable("empty", text);

  const isDebit = DEBIT_SUFFIX.test(figure);
  if (isDebit) figure = figure.replace(DEBIT_SUFFIX, "").trimEnd();
  let isNegative = true;
  if (figure.startsWith("(") && figure.endsWith(")")) figure = figure.slice(1, -1);
  else if (figure.endsWith("-")) figure = figure.slice(0, -1);
  else if (figure.startsWith("-")) figure = figure.slice(1);
  else isNegative = false;
  figure = withoutCurrency(figure.trim().replace(/^\+/, ""));
  if (!figure) return unreadable("empty_after_strip", text);

  const value = leadingNumber(plainDecimal(figure, decimalSep));
  if (value === null) return unreadable("not_a_number", text);
  // Taken from 0, so that nothing becomes -0.
  return { ok: isDebit || isNegative ? 0 - Math.abs(value) : value + 0 };
}

function withoutCurrency(figure: string): string {
  let start = 0;
  let end = figure.length;
  while (start < end && CURRENCY.test(figure.charAt(start))) start += 1;
  while (end > start && CURRENCY.test(figure.charAt(end - 1))) end -= 1;
  return figure.slice(start, end);
}

/**
 * The decimal sign that most of the amounts speak for. An amount with a single separator and three
 * digits behind it speaks for neither, unless nothing else does: points that only some amounts
 * have, as in "1.234" beside "950", part thousands.
 */
export function detectDecimalSep(amounts: readonly string[]): DecimalSep {
  let points = 0;
  let commas = 0;
  let thousands = 0;
  let whole = 0;
  for (const amount of amounts) {
    if (PLAIN.test(amount)) {
      points += 2;
      continue;
    }
    const figure = amount.replace(/[\s$€£¥()+-]/g, "");
    const point = figure.lastIndexOf(".");
    const comma = figure.lastIndexOf(",");
    const last = Math.max(point, comma);
    const decimals = figure.length - last - 1;
    if (last < 0) whole += 1;
    else if (/^[1-9]\d{0,2}([.,]\d{3})+$/.test(figure) && Math.min(point, comma) < 0) {
      if (point > 0) thousands += 1;
    } else if (last > 0) {
      const weight = decimals <= 2 ? 2 : 1;
      if (point > comma) points += weight;
      else commas += weight;
    }
  }
  if (points === 0 && commas === 0 && thousands > 0 && whole > 0) return ",";
  return commas > points ? "," : ".";
}

/** Whether the cell begins with a readable number, as "12.00 CR" does, and "01/15/2024" too. */
export function isNumberShaped(cell: unknown): boolean {
  if (typeof cell !== "string" || !/\d/.test(cell)) return false;
  return parseAmountHandler(cell, ".").error === undefined;
}

/** A number that no more than a currency, "CR" or "DR" goes with, and neither a date nor a time. */
export function isFigure(cell: string): boolean {
  const hasWords = /[a-z]/i.test(cell.replace(/(?<![a-z])[a-z]{1,3}(?![a-z])/i, ""));
  return !hasWords && isNumberShaped(cell) && !/[/:]|\d-\d|\d\.\d+\.\d{1,2}(\d\d)?$/.test(cell);
}

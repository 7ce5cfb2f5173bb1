/** Formats and rounds amounts of money for display. */

import { remember } from "./remember.ts";

export interface MoneyFormat {
  /** Which signs to show. Defaults to "minus". */
  sign?: "minus" | "both" | "none";
  /**
   * The default, "cents", gives "$1,234.50"; "whole" gives "$1,235" and "compact" gives "$1K".
   * "axis" gives "$45k" and "$1.2M", for the labels of a chart.
   */
  form?: keyof typeof FORMS;
  /** A language tag such as "en-US". Defaults to the user's language. */
  language?: string;
}

const UNITS = [
  [1e9, "B"],
  [1e6, "M"],
  [1e3, "K"],
] as const;

const FORMS = {
  cents: withDecimals(2),
  whole: withDecimals(0),
  compact: inWholeUnits,
  axis: forAxis,
};

/** Less than half a cent below zero gets no minus sign, so "−$0.00" is never shown. */
export function formatMoney(amount: number, format: MoneyFormat = {}): string {
  const { sign = "minus", form = "cents", language } = format;
  const figure = `$${FORMS[form](Math.abs(amount), language)}`;
  if (sign === "none") return figure;
  if (amount <= -0.005) return `−${figure}`;
  return sign === "both" ? `+${figure}` : figure;
}

/** Converts a stored amount to a number, or to 0 if that fails. A backup can contain any value. */
export function numberOf(value: unknown): number {
  return finiteNumberOf(value) || 0;
}

/** Reads a finite number, or text that spells one. Returns undefined for any other value. */
export function finiteNumberOf(value: unknown): number | undefined {
  const number = typeof value === "string" && value.trim() !== "" ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : undefined;
}

/**
 * Rounds to whole cents and never returns -0. Otherwise floating-point error could show a zero sum
 * as "−$0.00".
 */
export function toCents(amount: number): number {
  return Math.round(amount * 100) / 100 || 0;
}

/** Adds up an amount for each item, and rounds the total to whole cents. */
export function sumMoney<T>(items: readonly T[], moneyOf: (item: T) => number): number {
  return toCents(items.reduce((total, item) => total + moneyOf(item), 0));
}

function withDecimals(digits: number): (size: number, language?: string) => string {
  const options = { minimumFractionDigits: digits, maximumFractionDigits: digits };
  const formatIn = remember((language?: string) => new Intl.NumberFormat(language, options).format);
  return (size, language) => formatIn(language)(size);
}

function inWholeUnits(size: number): string {
  const [unit, letter] = UNITS.find(([least]) => size >= least) ?? [1, ""];
  return `${Math.round(size / unit)}${letter}`;
}

function forAxis(size: number): string {
  if (size >= 1e6) return `${(size / 1e6).toFixed(1)}M`;
  return size >= 1e3 ? `${Math.round(size / 1e3)}k` : `${Math.round(size)}`;
}

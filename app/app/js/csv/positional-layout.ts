/** The columns of a file without a header line. */

import { isBlank } from "../lib/text.ts";
import {
  type ColumnRoles,
  type CsvHeader,
  detectDecimalSep,
  getMode,
  isDate,
  isDateShaped,
  isFigure,
  isNumberShaped,
  parseAmountHandler,
  unboundRoles,
} from "./csv-core.ts";
import { countSteps, exactSteps } from "./running-balance.ts";

const SAMPLE_ROWS = 10;
const TEXT_ROWS = 100;
/** A line with more cells than this is no statement's. */
export const MOST_COLUMNS = 60;

/** A layout whose columns are known without a header line. */
export function positionalHeader(bound: Partial<ColumnRoles>): CsvHeader {
  const roles = { ...unboundRoles(), descFallbackCol: null, ...bound };
  if (roles.descCol !== null) roles.descCols = [roles.descCol];
  return { headerIdx: -1, fields: [], roles, inferredPositional: true };
}

/**
 * Tells the columns from what they hold: a date, an amount that may go with a balance, and texts.
 * Where more could be meant, there is no layout.
 */
export function findPositionalRoles(
  sample: readonly string[][],
  rows: readonly string[][],
): CsvHeader | null {
  const [first = []] = sample;
  if (first.length < 3 || first.length > MOST_COLUMNS) return null;
  const dateCol = first.findIndex(isDateShaped);
  if (dateCol < 0) return null;
  const columns = first.map((_, column) => column).filter((column) => column !== dateCol);
  const dated = rows.filter((row) => isDateShaped(row[dateCol]));

  const money = findMoney(dated, columns);
  if (!money) return null;
  const fits = sample
    .slice(0, SAMPLE_ROWS)
    .filter((row) => !isBlank(row[dateCol] ?? ""))
    .every((row) => isDateShaped(row[dateCol]) && isNumberShaped(row[money.amountCol]));
  if (!fits) return null;

  const isEmpty = (column: number) => isBlank(first[column] ?? "");
  const texts = columns.filter((c) => isEmpty(c) || !areMostly(cellsIn(dated, c), isValue));
  const descCol = findTextColumn(rows, texts);
  const rest = texts.filter((column) => column !== descCol);
  const typeCol = rest.find((c) => !isEmpty(c) && (first[c] ?? "").trim().length <= 5) ?? null;
  const descFallbackCol = rest.find((column) => column !== typeCol) ?? null;
  return positionalHeader({ dateCol, ...money, typeCol, descCol, descFallbackCol });
}

function findMoney(
  rows: readonly string[][],
  columns: readonly number[],
): { amountCol: number; balanceCol: number | null } | null {
  const [first, second, ...more] = columns.filter((column) => holdsMoney(cellsIn(rows, column)));
  if (first === undefined || more.length > 0) return null;
  if (second === undefined) return { amountCol: first, balanceCol: null };
  if (areExclusive(rows, first, second)) return null;
  const isTurned = countBalances(rows, second, first) > countBalances(rows, first, second);
  return isTurned
    ? { amountCol: second, balanceCol: first }
    : { amountCol: first, balanceCol: second };
}

function holdsMoney(cells: readonly string[]): boolean {
  // Numbers without any decimals are references and cheque numbers.
  return areMostly(cells, isFigure) && cells.some((cell) => /\d[.,]\d{1,2}(?!\d)/.test(cell));
}

/** Whether no row fills both columns, which means that they hold debits and credits. */
function areExclusive(rows: readonly string[][], one: number, other: number): boolean {
  return !rows.some((row) => /[1-9]/.test(row[one] ?? "") && /[1-9]/.test(row[other] ?? ""));
}

/** How often the one column changes by what stands in the other. */
function countBalances(rows: readonly string[][], amountCol: number, balanceCol: number): number {
  const decimalSep = detectDecimalSep(cellsIn(rows, amountCol));
  const figureOf = (cell: string | undefined) => parseAmountHandler(cell, decimalSep).ok ?? 0;
  const entries = rows.map((row) => ({
    amount: figureOf(row[amountCol]),
    balance: figureOf(row[balanceCol]),
  }));
  return Math.max(exactSteps(countSteps(entries)), exactSteps(countSteps(entries.toReversed())));
}

function isValue(cell: string): boolean {
  return (isDateShaped(cell) && isDate(cell)) || isFigure(cell);
}

/** Returns the column whose different texts are longest together, or null if none has any text. */
export function findTextColumn(
  rows: readonly string[][],
  columns: readonly number[],
): number | null {
  const sample = rows.slice(0, TEXT_ROWS);
  let best: number | null = null;
  let most = 0;
  for (const column of columns.slice(0, MOST_COLUMNS)) {
    const cells = new Set(cellsIn(sample, column).map((cell) => cell.trim()));
    const texts = [...cells].filter(isText);
    // References differ in every row and would outweigh any description, so they come last.
    const length = areReferences(texts) ? 1 : texts.join("").length;
    if (length > most) [best, most] = [column, length];
  }
  return best;
}

function isText(cell: string): boolean {
  return /\p{L}{3}|\p{L} /u.test(cell) && !isDate(cell) && !holdsMoney([cell]);
}

/** A label followed by one value, as in "Reference: AT2507" or "Process Date 03/15/2025". */
const LABELLED_VALUE = /^(ref(erence)?|[a-z]+ date)[.:# ]+[a-z-]*\d[\w/-]*$/i;

/** Whether the texts are mostly labelled values, or codes of one length such as "TXN00123". */
function areReferences(texts: readonly string[]): boolean {
  if (areMostly(texts, (text) => LABELLED_VALUE.test(text))) return true;
  const codes = texts.filter((text) => /^([a-z]{3} )?[\w.-]+$/i.test(text) && /\d/.test(text));
  const { times } = getMode(codes.map((code) => code.length));
  return times > 2 && times * 2 > texts.length;
}

export function areMostly<Item>(items: readonly Item[], test: (item: Item) => boolean): boolean {
  return items.filter(test).length * 2 > items.length;
}

/** The column's cells that are not blank. */
export function cellsIn(rows: readonly string[][], column: number | null): string[] {
  if (column === null) return [];
  return rows.map((row) => row[column] ?? "").filter((cell) => !isBlank(cell));
}

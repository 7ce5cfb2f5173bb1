/**
 * The parts that every stage of the CSV parser is made of: splitting lines into cells, finding out
 * what the columns hold, and making a row of a line's cells. Nothing here keeps state.
 */

import { type DecimalSep, isBlank, nonBlankLines } from "../lib/text.ts";
import { parseAmountHandler } from "./csv-handlers/amount.ts";
import { type DateFormat, parseDateHandler } from "./csv-handlers/date.ts";
import { lightDescTrim } from "./csv-handlers/description.ts";
import type { FieldError } from "./csv-handlers/field-result.ts";
import { resolveSignHandler, type SignMode } from "./csv-handlers/sign-resolver.ts";

export * from "./csv-handlers/amount.ts";
export * from "./csv-handlers/date.ts";
export * from "./csv-handlers/description.ts";
export * from "./csv-handlers/sign-resolver.ts";

/** One payment of a statement. */
export interface CsvRow {
  /** "YYYY-MM-DD". */
  date: string;
  /** The description as the bank wrote it. */
  raw: string;
  /** Negative is money out. */
  amount: number;
  /** The running balance; 0 where the file has none. */
  balance: number;
  account: string;
  /** These come from the exports of other finance applications. */
  tags?: string[];
  notes?: string;
  owner?: string;
  monarchCategory?: string;
  sourceCategory?: string;
  sourceSub?: string;
}

export type Role =
  | "date"
  | "merchant"
  | "desc"
  | "memo"
  | "origdesc"
  | "amount"
  | "debit"
  | "credit"
  | "balance"
  | "type";

/** Header texts by what the column holds. The first role with a matching pattern takes the column. */
export type RolePatterns = Readonly<Record<string, readonly RegExp[]>>;

export const DEFAULT_ROLE_PATTERNS: RolePatterns = {
  date: [
    /^date$/i,
    /^trans(action)?\s*date$/i,
    /^post(ed|ing)?\s*date$/i,
    /^clearing\s*date$/i,
    /^effective\s*date$/i,
    /^settlement\s*date$/i,
    /^value\s*date$/i,
    /^trans\.\s*date$/i,
    /^origination\s*date$/i,
  ],
  merchant: [/^merchant$/i, /^payee$/i],
  desc: [
    /^description$/i,
    /^desc$/i,
    /^details$/i,
    /^narrative$/i,
    /^particulars$/i,
    /^name$/i,
    /^transaction\s*desc(ription)?$/i,
  ],
  memo: [/^memo$/i, /^notes$/i, /^reference$/i],
  origdesc: [/^original\s*description$/i, /^original\s*statement$/i],
  amount: [
    /^amount$/i,
    /^sum$/i,
    /^value$/i,
    /^total$/i,
    /^amt$/i,
    /^net\s*amount$/i,
    /^transaction\s*amount$/i,
    /^amount\s*\(usd\)$/i,
  ],
  debit: [
    /^debit$/i,
    /^debits$/i,
    /^withdrawal$/i,
    /^withdrawals$/i,
    /^money\s*out$/i,
    /^charges?$/i,
    /^paid\s*out$/i,
    /^debit\s*amount$/i,
  ],
  credit: [
    /^credit$/i,
    /^credits$/i,
    /^deposit$/i,
    /^deposits$/i,
    /^money\s*in$/i,
    /^received$/i,
    /^paid\s*in$/i,
    /^credit\s*amount$/i,
  ],
  balance: [
    /^balance$/i,
    /^running\s*bal\.?$/i,
    /^running\s*balance$/i,
    /^available\s*balance$/i,
    /^ledger\s*balance$/i,
    /^runningbalance$/i,
  ],
  type: [/^type$/i, /^trans(action)?\s*type$/i, /^class$/i],
};

/** Which column holds what, counted from 0. */
export type ColumnRoles = Record<`${Role}Col`, number | null> & {
  /** Its cell stands in for an empty description cell. */
  descFallbackCol?: number | null;
  /** The columns that describe the payment, in the order of the file. */
  descCols: number[];
};

/** The resolved layout of a file. */
export interface CsvHeader {
  /** The header's place among the lines that are not blank; -1 where there is no header line. */
  headerIdx: number;
  fields: string[];
  roles: ColumnRoles;
  /** The columns were told from their content, or by the caller. */
  inferredPositional?: boolean;
}

export type RoleCells = Record<`${Role}Raw`, string>;

export type RowBuildResult =
  | { ok: CsvRow; error?: undefined }
  | { ok?: undefined; error: { field: "date" | "amount"; reason: FieldError; raw: string } };

export const CANDIDATE_DELIMITERS = [",", ";", "\t", "|"] as const;

/** A quote opens a quoted section only at a cell's start; a section left open takes the whole rest. */
export function tokenize(line: string, delimiter = ","): string[] {
  if (!line.includes('"')) return line.split(delimiter);
  const cells: string[] = [];
  let cell = "";
  let at = 0;
  while (at < line.length) {
    const character = line[at];
    if (character === delimiter) {
      cells.push(cell);
      cell = "";
      at += 1;
    } else if (character === '"' && cell === "") {
      const quoted = readQuoted(line, at + 1);
      cell = quoted.text;
      at = quoted.end;
    } else {
      const next = line.indexOf(delimiter, at);
      const end = next < 0 ? line.length : next;
      cell += line.slice(at, end);
      at = end;
    }
  }
  cells.push(cell);
  return cells;
}

/** The text of a quoted section that begins at `start`, and where the line goes on after it. */
export function readQuoted(
  line: string,
  start: number,
): { text: string; end: number; isOpen: boolean } {
  let text = "";
  let from = start;
  for (;;) {
    const quote = line.indexOf('"', from);
    if (quote < 0) return { text: text + line.slice(from), end: line.length, isOpen: true };
    if (line[quote + 1] !== '"') {
      return { text: text + line.slice(from, quote), end: quote + 1, isOpen: false };
    }
    text += line.slice(from, quote + 1);
    from = quote + 2;
  }
}

/** Double quotes of the line, leaving out doubled ones. */
export function countUnbalancedQuotes(line: string): number {
  return line.replaceAll('""', "").split('"').length - 1;
}

/** How many lines tell the delimiter. */
const DELIMITER_SAMPLE = 20;

/** The candidate that stands equally often on most of the first lines. */
export function detectDelimiter(text: string): string {
  return findDelimiter(nonBlankLines(text));
}

/** The same, for lines that are split already and hold more than white space. */
export function findDelimiter(lines: readonly string[]): string {
  const sample = lines.slice(0, DELIMITER_SAMPLE);
  const counts = CANDIDATE_DELIMITERS.map((delimiter) =>
    sample.map((line) => countUnquoted(line, delimiter)),
  );
  // Lines above the table may have none, and be more than the others.
  return steadiest(counts) ?? steadiest(counts.map((perLine) => perLine.filter(Boolean))) ?? ",";
}

function steadiest(counts: readonly number[][]): string | undefined {
  const scores = counts.map((perLine) => {
    const { value, times } = getMode(perLine);
    return value * times;
  });
  const best = Math.max(...scores);
  return best > 0 ? CANDIDATE_DELIMITERS[scores.indexOf(best)] : undefined;
}

function countUnquoted(line: string, delimiter: string): number {
  // Here every quote opens or closes, wherever it stands.
  return line
    .split('"')
    .filter((_, index) => index % 2 === 0)
    .reduce((count, part) => count + part.split(delimiter).length - 1, 0);
}

/** The most frequent value, the smaller one on a tie. */
export function getMode(values: readonly number[]): { value: number; times: number } {
  const times = new Map<number, number>();
  for (const value of values) times.set(value, (times.get(value) ?? 0) + 1);
  const [value, count] = [...times].sort((a, b) => b[1] - a[1] || a[0] - b[0])[0] ?? [0, 0];
  return { value, times: count };
}

export function detectLineEnding(text: string): "\r\n" | "\n" | "\r" {
  const pairs = text.split("\r\n").length - 1;
  const feeds = text.split("\n").length - 1 - pairs;
  const returns = text.split("\r").length - 1 - pairs;
  if (pairs >= feeds && pairs >= returns) return "\r\n";
  return feeds >= returns ? "\n" : "\r";
}

/** Where a header cell stands in the pattern table. */
interface RoleMatch {
  role: string;
  /** The matching pattern's place in the role's list. */
  rank: number;
}

function findRole(cell: string | undefined, table: RolePatterns): RoleMatch | null {
  const text = cell?.trim();
  if (!text) return null;
  for (const [role, patterns] of Object.entries(table)) {
    const rank = patterns.findIndex((pattern) => pattern.test(text));
    if (rank >= 0) return { role, rank };
  }
  return null;
}

export function matchRole(cell: string | undefined, table: RolePatterns): string | null {
  return findRole(cell, table)?.role ?? null;
}

export function unboundRoles(): ColumnRoles {
  return {
    dateCol: null,
    merchantCol: null,
    descCol: null,
    memoCol: null,
    origdescCol: null,
    amountCol: null,
    debitCol: null,
    creditCol: null,
    balanceCol: null,
    typeCol: null,
    descCols: [],
  };
}

const DESCRIBING_ROLES = ["merchant", "desc", "memo", "origdesc"];

/**
 * The first column of a role takes it. Only the description goes to a later column with an earlier
 * pattern, since many banks put a "Details" column with "DEBIT" and "CREDIT" before it.
 */
export function inferColumnRoles(
  headerCells: readonly string[],
  table: RolePatterns = DEFAULT_ROLE_PATTERNS,
): ColumnRoles {
  const roles = unboundRoles();
  let descRank = 0;
  headerCells.forEach((cell, column) => {
    const match = findRole(cell, table);
    const key = `${match?.role}Col`;
    if (!match || !isRoleColumn(key, roles)) return;
    if (roles[key] === null) {
      roles[key] = column;
      if (DESCRIBING_ROLES.includes(match.role)) roles.descCols.push(column);
      if (match.role === "desc") descRank = match.rank;
    } else if (match.role === "desc" && match.rank < descRank) {
      const displaced = roles.descCol;
      roles.descFallbackCol = displaced;
      roles.descCol = column;
      roles.descCols = roles.descCols.map((bound) => (bound === displaced ? column : bound));
      descRank = match.rank;
    }
  });
  return roles;
}

function isRoleColumn(key: string, roles: ColumnRoles): key is `${Role}Col` {
  return key !== "descFallbackCol" && Object.hasOwn(roles, key);
}

export function extractCellsByRole(cells: readonly string[], roles: ColumnRoles): RoleCells {
  const cellAt = (column: number | null | undefined) =>
    column == null ? "" : (cells[column] ?? "");
  const descRaw = cellAt(roles.descCol);
  return {
    dateRaw: cellAt(roles.dateCol),
    merchantRaw: cellAt(roles.merchantCol),
    descRaw:
      isBlank(descRaw) && roles.descFallbackCol != null ? cellAt(roles.descFallbackCol) : descRaw,
    memoRaw: cellAt(roles.memoCol),
    origdescRaw: cellAt(roles.origdescCol),
    amountRaw: cellAt(roles.amountCol),
    debitRaw: cellAt(roles.debitCol),
    creditRaw: cellAt(roles.creditCol),
    balanceRaw: cellAt(roles.balanceCol),
    typeRaw: cellAt(roles.typeCol),
  };
}

export interface ValueFormats {
  dateFormat: DateFormat;
  decimalSep: DecimalSep;
  signMode: SignMode;
}

/** An empty description is no error here; whoever keeps the row decides about it. */
export function buildRow(
  cells: RoleCells,
  { dateFormat, decimalSep, signMode }: ValueFormats,
  accountName?: string | null,
): RowBuildResult {
  const date = parseDateHandler(cells.dateRaw, dateFormat);
  if (date.error !== undefined) {
    return { error: { field: "date", reason: date.error, raw: date.raw } };
  }
  const amountOf = (cell: string) =>
    cell ? (parseAmountHandler(cell, decimalSep).ok ?? null) : null;
  const amount = resolveSignHandler(
    {
      amount: amountOf(cells.amountRaw),
      debit: amountOf(cells.debitRaw),
      credit: amountOf(cells.creditRaw),
      type: isBlank(cells.typeRaw) ? null : cells.typeRaw,
    },
    { mode: signMode },
  );
  if (amount.error !== undefined) {
    const raw = cells.amountRaw || `${cells.debitRaw}|${cells.creditRaw}`;
    return { error: { field: "amount", reason: amount.error, raw } };
  }
  return {
    ok: {
      date: date.ok,
      raw: describe(cells),
      amount: amount.ok,
      balance: amountOf(cells.balanceRaw) ?? 0,
      account: accountName || "",
    },
  };
}

function describe({ merchantRaw, descRaw, origdescRaw, memoRaw }: RoleCells): string {
  const primary = lightDescTrim([merchantRaw, descRaw, origdescRaw].find((cell) => !isBlank(cell)));
  const memo = lightDescTrim(memoRaw);
  if (!memo || !primary) return primary || memo;
  const [a, b] = [primary.toLowerCase(), memo.toLowerCase()];
  return a.includes(b) || b.includes(a) ? primary : `${primary} ${memo}`;
}

const SUMMARY_LABEL =
  /^\s*((beginning|ending|opening|closing)\s+balance|total\s+\S|subtotal|grand\s*total)/i;

/** Whether the cell begins as the label of a balance or a total does. */
export function looksLikeSummaryCell(cell: string | undefined): boolean {
  return SUMMARY_LABEL.test(cell ?? "");
}

const BALANCE_LABEL = /^\s*(beginning|ending|opening|closing)\s+balance/i;
const MOVEMENT =
  /\b(transfer|xfer|tfr|trf|payment|paid|payoff|payout|deposit|withdrawal|refund|fee|interest)\b/i;

/** Whether the cell names a balance. "Closing balance transfer" names a payment instead. */
export function isBalanceLabel(cell: string): boolean {
  return BALANCE_LABEL.test(cell) && !MOVEMENT.test(cell);
}

const STATEMENT_TOTAL =
  /^\s*total\s+(credits|debits|deposits|withdrawals|payments|purchases|fees|interest|charges|balance|amount|due|new|transactions)\b/i;

/** Whether a cell that begins like a summary may describe a payment, as "Total Wine" does. */
export function mayDescribePayment(label: string): boolean {
  if (/^\s*(opening|closing)/i.test(label)) return !isBalanceLabel(label);
  return /^\s*total\s/i.test(label) && !STATEMENT_TOTAL.test(label);
}

/** Whether the row is called a total, and is the sum of those before it. */
export function looksLikeTotalsRow(row: CsvRow, priorRows: readonly CsvRow[]): boolean {
  if (priorRows.length === 0 || !/^\s*(total|sum|grand\s*total)/i.test(row.raw)) return false;
  const sum = priorRows.reduce((total, { amount }) => total + amount, 0);
  return Math.abs(sum - row.amount) < 0.01;
}

/** Whether the line repeats the header line. */
export function matchesHeader(cells: readonly string[], header: CsvHeader | undefined): boolean {
  if (!header || header.fields.length === 0 || cells.length !== header.fields.length) return false;
  return cells.every(
    (cell, column) => cell.trim().toLowerCase() === header.fields[column]?.trim().toLowerCase(),
  );
}

export function isBlankRow(cells: readonly string[]): boolean {
  return cells.every(isBlank);
}

/** Date, description, amount and balance of a line whose description was split into several cells. */
export function repackOverflowCells(
  cells: readonly string[],
): [date: string, description: string, amount: string, balance: string] | null {
  if (cells.length <= 4) return null;
  const description = cells.slice(1, -2).map((cell) => cell.trim());
  return [
    cells[0] ?? "",
    description.filter(Boolean).join(" "),
    cells.at(-2) ?? "",
    cells.at(-1) ?? "",
  ];
}

export interface JoinedLines {
  text: string;
  /** How many lines were added to the first. */
  taken: number;
  isWhole: boolean;
}

/** More lines than this hold no single cell. */
const MOST_JOINED = 20;

/** Adds the following lines one by one, until the text is a whole row or can become none. */
export function joinLines(
  first: string,
  glue: string,
  lineAhead: (ahead: number) => string | undefined,
  judge: (text: string) => "whole" | "open" | "broken",
): JoinedLines {
  let text = first;
  for (let taken = 1; taken <= MOST_JOINED; taken += 1) {
    const next = lineAhead(taken);
    if (next === undefined) break;
    text += glue + next;
    const state = judge(text);
    if (state !== "open") return { text, taken, isWhole: state === "whole" };
  }
  return { text, taken: 0, isWhole: false };
}

/** Equal for rows of the same date, amount and description. */
export function fingerprintRow({ date, amount, raw }: CsvRow): string {
  return `${date}|${amount}|${raw}`;
}

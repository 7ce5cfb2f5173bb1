/** The one mutable record of a parse, which every stage reads and adds to, and what comes out of it. */

import type { DecimalSep } from "../lib/text.ts";
import type { CsvHeader, CsvRow, DateFormat, RoleCells, SignMode } from "./csv-core.ts";
import type { CsvSpec } from "./csv-spec.ts";

export interface CsvResult {
  format: "csv";
  transactions: CsvRow[];
  droppedRows: DroppedRow[];
  errors: CsvRowError[];
  diagnostics: CsvDiagnostic[];
  /** The rows that repeat an earlier one; they stand in `transactions` too. */
  suspiciousDuplicates: CsvRow[];
  /** The layout as it was found. */
  spec: {
    delimiter: string;
    dateFormat: DateFormat;
    decimalSep: DecimalSep;
    signMode: SignMode;
    header?: CsvHeader;
  };
  fatal?: { reason: FatalReason };
}

export type FatalReason = "empty_input" | "no_header_found";

/** A line that gave no transaction. */
export interface DroppedRow {
  reason: DropReason;
  raw: string;
  /** The line's place among the lines that are not blank, counted from 1. */
  lineNum: number;
}

export type DropReason =
  | "empty"
  | "summary"
  | "bad-date"
  | "missing-amount"
  | "missing-desc"
  | "trailing-total"
  | "unhandled"
  /** The same payment of the same account, told twice. */
  | "repeated";

export interface CsvRowError {
  field: "date" | "amount" | "desc";
  reason: string;
  raw: string;
  row: number;
  line: string;
}

export type CsvDiagnostic = { level: "info" | "trace"; code: string } & Record<
  string,
  string | number
>;

export class ParserContext {
  readonly format = "csv";
  phase: "init" | "preprocess" | "prescan" | "rows" | "postscan" = "init";
  /** The current line, its place among the lines that are not blank, and its cells. */
  lineRaw = "";
  lineNum = 0;
  tokenized: string[] | undefined;
  delimiter: string;
  dateFormat: DateFormat;
  decimalSep: DecimalSep;
  signMode: SignMode;
  /** Columns or types tell which rows are money out, so nothing is left to be judged. */
  areSignsSettled = false;
  /** The header is that of a card's statement. */
  isCard = false;
  /** Reads "debit" or "credit" from the row, where the type cell does not say it by itself. */
  readType: ((cells: RoleCells) => string) | undefined;
  header: CsvHeader | undefined;
  dataLines: string[] = [];
  /** The cells of `dataLines`, which the prescan had to split already. */
  dataCells: string[][] = [];
  dataStartIdx = 0;
  /** Up to the last column that the header names; banks may leave out the cells behind it. */
  leastCells = 0;
  /** How many cells most data lines have. */
  usualCells = 0;
  parsedRows: CsvRow[] = [];
  /** The last row, which a continuation line extends. */
  pendingRow: CsvRow | undefined;
  droppedRows: DroppedRow[] = [];
  errors: CsvRowError[] = [];
  diagnostics: CsvDiagnostic[] = [];
  fatal: { reason: FatalReason } | undefined;
  _dupes: CsvRow[] = [];
  /** The next data line, or one further ahead. */
  _peekNextLine: ((ahead?: number) => string | undefined) | undefined;
  _consumeNextLine: (() => string | undefined) | undefined;
  /** The pending row's description has been extended, and so holds single blanks only. */
  private isPendingSpaced = false;

  constructor(
    public source: string,
    readonly spec: CsvSpec,
  ) {
    this.delimiter = spec.delimiter || ",";
    this.dateFormat = spec.dateFormat || "MDY";
    this.decimalSep = spec.decimalSep || ".";
    this.signMode = spec.signMode || "single";
  }

  advanceLine(line: string): void {
    this.lineNum += 1;
    this.lineRaw = line;
    this.tokenized = undefined;
  }

  commitRow(row: CsvRow): void {
    this.parsedRows.push(row);
    this.pendingRow = row;
    this.isPendingSpaced = false;
  }

  dropRow(reason: DropReason): void {
    this.droppedRows.push({ reason, raw: this.lineRaw, lineNum: this.lineNum });
  }

  appendToPendingDesc(extra: string): void {
    if (!this.pendingRow) return;
    // What was spaced once is not read again: thousands of lines may continue one row.
    const before = this.isPendingSpaced
      ? this.pendingRow.raw
      : withSingleBlanks(this.pendingRow.raw);
    const added = withSingleBlanks(extra);
    this.pendingRow.raw = before && added ? `${before} ${added}` : before || added;
    this.isPendingSpaced = true;
  }

  reportError(error: Pick<CsvRowError, "field" | "reason" | "raw">): void {
    this.errors.push({ ...error, row: this.lineNum, line: this.lineRaw });
  }

  addDiagnostic(diagnostic: CsvDiagnostic): void {
    this.diagnostics.push(diagnostic);
  }

  peekRow(offset = 0): CsvRow | undefined {
    return this.parsedRows.at(-1 - offset);
  }

  finalize(): CsvResult {
    const { delimiter, dateFormat, decimalSep, signMode, header, fatal } = this;
    return {
      format: this.format,
      transactions: this.parsedRows,
      droppedRows: this.droppedRows,
      errors: this.errors,
      diagnostics: this.diagnostics,
      suspiciousDuplicates: this._dupes,
      spec: { delimiter, dateFormat, decimalSep, signMode, ...(header && { header }) },
      ...(fatal && { fatal }),
    };
  }
}

function withSingleBlanks(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

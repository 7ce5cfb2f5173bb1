/** The one door for statements: text of any supported file in, dated and signed rows out. */

import { type CsvRow, tokenize } from "../csv/csv-core.ts";
import { CsvParser } from "../csv/csv-parser.ts";
import type { DroppedRow, DropReason } from "../csv/parser-context.ts";
import { firstLines } from "../lib/text.ts";
import { type BankKey, detectFormat } from "./parser-detect.ts";
import { isMint, parseMint } from "./parser-mint.ts";
import { isMonarch, parseMonarch } from "./parser-monarch.ts";
import { isOFX, parseOFX } from "./parser-ofx.ts";
import { detectSuspiciousDuplicates, stripBOM } from "./parser-shared.ts";
import { StatementError } from "./statement-error.ts";

export { detectFormat, StatementError };

/** The reader that made the rows; for CSV files the bank they seem to come from. */
export type FormatKey = "ofx" | "mint" | "monarch" | BankKey | "wellsfargo" | "generic";

export interface ParseResult {
  format: FormatKey;
  /** In the order of the file. */
  transactions: CsvRow[];
  droppedRows: DroppedRow[];
  /** The rows that repeat an earlier one of the file; they stand in `transactions` too. */
  suspiciousDuplicates: CsvRow[];
}

const UNRECOGNIZED =
  "Unrecognized format. Supported: BofA, Chase, Citi, AmEx, Capital One, Apple Card, Wells Fargo, " +
  "US Bank, Ally, USAA, Schwab, Discover, TD Bank, Truist, PNC, Barclays, Regions, Navy Federal, " +
  "Fifth Third, KeyBank, Huntington, OFX/QFX, Mint, Monarch, and any generic CSV with a " +
  "Date + Amount column.";

/**
 * Throws a `StatementError` and nothing else. `region` is the reader's language tag, such as
 * "en-GB": it decides between day and month first where the file does not.
 */
export function parseCSV(text: string, accountName?: string, region?: string): ParseResult {
  const source = stripBOM(text);
  if (isOFX(source)) {
    const { error, transactions, droppedRows } = parseOFX(source, accountName);
    if (error) throw new StatementError(`OFX parse error: ${error}`);
    return resultOf("ofx", transactions, droppedRows);
  }
  const droppedRows: DroppedRow[] = [];
  const onDropped = (row: DroppedRow) => droppedRows.push(row);
  if (isMint(source)) {
    return resultOf("mint", parseMint(source, accountName, onDropped), droppedRows);
  }
  if (isMonarch(source)) {
    return resultOf("monarch", parseMonarch(source, accountName, onDropped), droppedRows);
  }
  const result = new CsvParser({ accountName, region }).parse(source);
  if (result.fatal)
    throw new StatementError(`${UNRECOGNIZED} (parse failed: ${result.fatal.reason})`);
  return {
    format: detectFormat(source) ?? (isWellsFargo(source) ? "wellsfargo" : "generic"),
    transactions: result.transactions,
    droppedRows: result.droppedRows,
    suspiciousDuplicates: result.suspiciousDuplicates,
  };
}

const NO_PAYMENTS: ReadonlySet<DropReason> = new Set([
  "empty",
  "summary",
  "trailing-total",
  "repeated",
]);

/** Whether the dropped line may have been a payment. The user is warned of these lines only. */
export function isUnreadable({ reason }: DroppedRow): boolean {
  return !NO_PAYMENTS.has(reason);
}

function resultOf(
  format: FormatKey,
  transactions: CsvRow[],
  droppedRows: DroppedRow[],
): ParseResult {
  const suspiciousDuplicates = detectSuspiciousDuplicates(transactions);
  return { format, transactions, droppedRows, suspiciousDuplicates };
}

const WF_DATE_RE = /^\d{1,2}\/\d{1,2}\/\d{4}$/;
const WF_AMOUNT_RE = /^-?\d+(\.\d+)?$/;

/** Whether the first line has the five columns of Wells Fargo's export, which has no header. */
export function isWellsFargo(text: unknown): boolean {
  const [first = ""] = firstLines(stripBOM(text), 1);
  const cells = tokenize(first.trim()).map((cell) => cell.trim());
  const [date = "", amount = "", mark = ""] = cells;
  return (
    cells.length >= 5 &&
    WF_DATE_RE.test(date) &&
    WF_AMOUNT_RE.test(amount.replaceAll(",", "")) &&
    mark.length <= 5
  );
}

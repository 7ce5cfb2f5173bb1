/** The CSV parser in an older shape, with the layout of the file as one flat record. */

import type { CsvRow, DateFormat, SignMode } from "../csv/csv-core.ts";
import { CsvParser } from "../csv/csv-parser.ts";
import type { CsvResult, CsvRowError, DroppedRow, FatalReason } from "../csv/parser-context.ts";
import { type DecimalSep, nonBlankLines, stripBOM } from "../lib/text.ts";

/**
 * Flattens the nested header of `CsvResult`. A column is null where the parser found no such role,
 * or no header at all.
 */
export interface GenericSpec {
  delimiter: string;
  lineEnding: "\n";
  /** -1 where the columns are taken by their place. */
  headerRow: number;
  dateCol: number | null;
  descCol: number | null;
  amountCol: number | null;
  debitCol: number | null;
  creditCol: number | null;
  balanceCol: number | null;
  typeCol: number | null;
  dateFormat: DateFormat;
  decimalSep: DecimalSep;
  signMode: SignMode;
}

export interface GenericResult {
  transactions: CsvRow[];
  spec?: GenericSpec;
  droppedRows?: DroppedRow[];
  error?: FatalReason;
}

/**
 * Problems with single rows reach `onError` only after the whole text is parsed. A fatal failure
 * is returned as `error` instead, with no rows, no spec and no calls to `onError`.
 */
export function parseGenericCSV(
  text: unknown,
  accountName = "",
  onError?: (error: CsvRowError) => void,
): GenericResult {
  if (typeof text !== "string" || !text) return { error: "empty_input", transactions: [] };
  const result = new CsvParser({ accountName }).parse(text);
  if (result.fatal) return { error: result.fatal.reason, transactions: [] };
  for (const error of result.errors) onError?.(error);
  const { transactions, droppedRows } = result;
  return { transactions, spec: flatSpec(result), droppedRows };
}

/**
 * Runs the full parser and discards the rows, so it costs as much as `parseGenericCSV` and fails
 * for the same reasons.
 */
export function prescan(
  text: unknown,
): { error: FatalReason } | { spec: GenericSpec; lines: string[]; headerFields: string[] } {
  if (typeof text !== "string" || !text) return { error: "empty_input" };
  const result = new CsvParser().parse(text);
  if (result.fatal) return { error: result.fatal.reason };
  return {
    spec: flatSpec(result),
    lines: nonBlankLines(stripBOM(text)),
    headerFields: result.spec.header?.fields ?? [],
  };
}

/**
 * Taking `header` out leaves the format fields to be spread as they are. Positions go through `??`
 * because 0 is a valid one that `||` would turn into null. Of several description columns only the
 * first survives, and `lineEnding` is fixed whatever the file uses.
 */
function flatSpec({ spec: { header, ...formats } }: CsvResult): GenericSpec {
  const { roles } = header ?? {};
  return {
    ...formats,
    lineEnding: "\n",
    headerRow: header?.headerIdx ?? -1,
    dateCol: roles?.dateCol ?? null,
    descCol: roles?.descCols[0] ?? null,
    amountCol: roles?.amountCol ?? null,
    debitCol: roles?.debitCol ?? null,
    creditCol: roles?.creditCol ?? null,
    balanceCol: roles?.balanceCol ?? null,
    typeCol: roles?.typeCol ?? null,
  };
}

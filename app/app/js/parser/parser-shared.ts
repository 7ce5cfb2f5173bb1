/** What the readers of several formats share. */

import { type CsvRow, joinLines, readQuoted } from "../csv/csv-core.ts";
import type { DroppedRow, DropReason } from "../csv/parser-context.ts";
import { isBlank, nonBlankLines, stripBOM } from "../lib/text.ts";

export { detectSuspiciousDuplicates } from "../csv/csv-postscan.ts";
export { stripBOM };

/** A line that ends with a quoted cell gives one more cell, an empty one. */
export function parseCsvLine(line: string): string[] {
  const { cells, endsQuoted } = splitLine(line);
  return endsQuoted ? [...cells, ""] : cells;
}

interface SplitLine {
  cells: string[];
  endsQuoted: boolean;
  /** The closing quote is missing. */
  isOpen: boolean;
}

function splitLine(line: string): SplitLine {
  const cells: string[] = [];
  let at = 0;
  for (;;) {
    if (line[at] === '"') {
      const { text, end, isOpen } = readQuoted(line, at + 1);
      cells.push(text);
      if (end === line.length) return { cells, endsQuoted: true, isOpen };
      at = line[end] === "," ? end + 1 : end;
    } else {
      const comma = line.indexOf(",", at);
      cells.push(line.slice(at, comma < 0 ? undefined : comma));
      if (comma < 0) return { cells, endsQuoted: false, isOpen: false };
      at = comma + 1;
    }
  }
}

/** Takes the lower-cased header cells; null for a line that is no header. */
export type HeaderDetector<Columns> = (cells: string[]) => Columns | null;

/** Gives the row, or why there is none; null passes the line over. */
export type RowBuilder<Columns> = (
  cells: string[],
  columns: Columns,
  accountName: string | undefined,
) => CsvRow | DropReason | null;

/** Reads a file whose columns are known by name. Lines above the header give nothing. */
export function runBankCsvParser<Columns>(
  text: unknown,
  accountName: string | undefined,
  detectHeader: HeaderDetector<Columns>,
  buildRow: RowBuilder<Columns>,
  onDropped?: (row: DroppedRow) => void,
): CsvRow[] {
  const lines = nonBlankLines(stripBOM(text));
  const rows: CsvRow[] = [];
  let columns: Columns | null = null;
  let width = 0;
  for (let index = 0; index < lines.length; index += 1) {
    const line = lines[index] ?? "";
    if (columns === null) {
      const header = parseCsvLine(line).map((cell) => cell.trim().toLowerCase());
      columns = detectHeader(header);
      width = header.findLastIndex(Boolean) + 1;
      continue;
    }
    const lineNum = index + 1;
    const { text: raw, taken } = joinOpenLines(lines, index, width);
    index += taken;
    const row = buildRow(parseCsvLine(raw), columns, accountName);
    if (typeof row === "string") onDropped?.({ reason: row, raw, lineNum });
    else if (row) rows.push(row);
  }
  return rows;
}

/**
 * The line together with those that a quoted cell runs on into. They belong together only when they
 * make a whole row: a stray quote must not swallow the rows after it.
 */
function joinOpenLines(lines: readonly string[], index: number, width: number) {
  const line = lines[index] ?? "";
  const alone = { text: line, taken: 0 };
  if (!splitLine(line).isOpen) return alone;
  const isRow = ({ cells, isOpen }: SplitLine) =>
    !isOpen && cells.length >= width && cells.slice(width).every(isBlank);
  const lineAhead = (ahead: number) => {
    const next = lines[index + ahead];
    return next === undefined || isRow(splitLine(next)) ? undefined : next;
  };
  const joined = joinLines(line, "\n", lineAhead, (text) => {
    const split = splitLine(text);
    if (isRow(split)) return "whole";
    return split.isOpen && split.cells.length <= width ? "open" : "broken";
  });
  return joined.isWhole ? joined : alone;
}

/** What the CSV exports of other finance applications have in common. */

import type { CsvRow } from "../csv/csv-core.ts";
import { parseDateHandler } from "../csv/csv-handlers/date.ts";
import type { FieldResult } from "../csv/csv-handlers/field-result.ts";
import type { DroppedRow } from "../csv/parser-context.ts";
import { leadingNumber } from "../lib/text.ts";
import { runBankCsvParser } from "./parser-shared.ts";

export interface ExportFormat {
  /** Cells by which the header line is known, in lower case. */
  header: string[];
  accountColumn: string;
  /** The account of rows that name none. */
  account: string;
  /** The row's own fields; `cell` gives the trimmed cell of a column. */
  readRow(
    cell: (column: string) => string,
    amount: number,
  ): Omit<CsvRow, "date" | "balance" | "account">;
}

/** `accountNameOverride` is the account of every row, whatever the file says. */
export type ExportReader = (
  text: unknown,
  accountNameOverride?: string,
  onDropped?: (row: DroppedRow) => void,
) => CsvRow[];

export function exportReader(format: ExportFormat): ExportReader {
  const detectHeader = (cells: string[]) =>
    format.header.every((name) => cells.includes(name))
      ? // The first of equal names counts, and so is set last.
        new Map(cells.map((name, column) => [name, column] as const).reverse())
      : null;

  return (text, accountNameOverride, onDropped) =>
    runBankCsvParser(
      text,
      accountNameOverride,
      detectHeader,
      (cells, columns, accountName) => {
        const cell = (column: string) => cells[columns.get(column) ?? -1]?.trim() ?? "";
        const date = parseExportDate(cell("date")).ok;
        if (!date) return "bad-date";
        const amount = leadingNumber(cell("amount").replaceAll(",", ""));
        if (amount === null) return "missing-amount";
        const { raw, amount: signed, ...more } = format.readRow(cell, amount + 0);
        const account = accountName || cell(format.accountColumn) || format.account;
        return { date, raw, amount: signed, balance: 0, account, ...more };
      },
      onDropped,
    );
}

/** Year first, or month first. */
export function parseExportDate(text: string): FieldResult<string> {
  return parseDateHandler(text, /^\d{4}/.test(text) ? "ISO" : "MDY");
}

/** The words of a cell that lists tags, each once. */
export function splitTags(cell: string): string[] {
  return [...new Set(cell.split(/[\s,]+/).filter(Boolean))];
}

/** Whether the first line has all the texts, in any order. */
export function beginsWithHeader(text: unknown, ...texts: string[]): boolean {
  if (typeof text !== "string") return false;
  const [line = ""] = text.slice(0, 1024).split(/\r\n|\r|\n/, 1);
  return texts.every((part) => line.toLowerCase().includes(part));
}

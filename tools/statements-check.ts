/**
 * `npm run statements:check -- FOLDER`: reads every statement of a folder and compares it with what
 * a person would want imported, which stands beside it in NAME.expected.json.
 */

import { readdirSync, readFileSync } from "node:fs";
import { extname, join } from "node:path";
import { readStatementText } from "@quibra/common";
import type { CsvRow } from "../app/app/js/csv/csv-core.ts";
import type { DroppedRow } from "../app/app/js/csv/parser-context.ts";
import { decodeHtmlEntities } from "../app/app/js/lib/text.ts";
import { type ParseResult, parseCSV, StatementError } from "../app/app/js/parser/parser.ts";
import { extractMintZip } from "../app/app/js/parser/parser-mint.ts";

interface Expected {
  rows: number;
  first?: ExpectedRow | null;
  last?: ExpectedRow | null;
  sum?: number;
  region?: string;
  /** Other results that are as right. */
  also_ok?: Partial<Expected>[];
}

interface ExpectedRow {
  date: string;
  amount: number;
  "raw contains": string;
}

/** Refused: an error that the user sees, or missing rows that are all reported. */
type Verdict = "right" | "refused" | "wrong";

export default async function check([folder]: string[]): Promise<void> {
  if (!folder) {
    console.error("Name the folder: npm run statements:check -- FOLDER");
    process.exitCode = 1;
    return;
  }
  const counts: Record<Verdict, number> = { right: 0, refused: 0, wrong: 0 };
  const files = readdirSync(folder).sort();
  for (const file of files) {
    const expectation = `${file.slice(0, -extname(file).length)}.expected.json`;
    if (extname(file) === ".json" || !files.includes(expectation)) continue;
    const expected: Expected = JSON.parse(readFileSync(join(folder, expectation), "utf8"));
    const [verdict, why] = await judge(readFileSync(join(folder, file)), expected);
    counts[verdict] += 1;
    console.log(`${verdict.padEnd(8)}${file}${why && `: ${why}`}`);
  }
  console.log(`right ${counts.right}, refused ${counts.refused}, wrong ${counts.wrong}`);
}

async function judge(bytes: Uint8Array, expected: Expected): Promise<[Verdict, why: string]> {
  let result: Pick<ParseResult, "transactions" | "droppedRows">;
  try {
    result = await read(bytes, expected.region);
  } catch (failure) {
    if (!(failure instanceof StatementError)) return ["wrong", String(failure)];
    return ["refused", failure.message.replace(/^Unrecognized format.*\(/, "(")];
  }
  const { transactions, droppedRows } = result;
  const faults = compare(transactions, expected);
  const isOther = expected.also_ok?.some((other) => compare(transactions, other).length === 0);
  if (faults.length === 0 || isOther) return ["right", remark(transactions[0], expected.first)];

  const reasons = [...new Set(droppedRows.map((row) => row.reason))].join(", ");
  const told = `${droppedRows.length} lines dropped${reasons && ` (${reasons})`}`;
  const verdict = isReported(transactions, droppedRows, expected) ? "refused" : "wrong";
  return [verdict, [...faults, told].join("; ")];
}

/** An archive holds the export of a finance application. */
async function read(bytes: Uint8Array, region: string | undefined) {
  const archive = await extractMintZip(bytes);
  if (archive?.type === "intuit-json") return { ...archive, droppedRows: [] };
  return parseCSV(archive?.text ?? readStatementText(bytes), "", region);
}

function compare(rows: readonly CsvRow[], expected: Partial<Expected>): string[] {
  const faults: string[] = [];
  if (expected.rows !== rows.length) faults.push(`${rows.length} rows, not ${expected.rows}`);
  for (const [place, row] of [
    ["first", rows.at(0)],
    ["last", rows.at(-1)],
  ] as const) {
    const wanted = expected[place];
    if (wanted && !(row && isSame(row, wanted))) {
      faults.push(
        `${place} ${row?.date} ${row?.amount} "${row?.raw}", not ${Object.values(wanted)}`,
      );
    }
  }
  const sum = rows.reduce((total, row) => total + row.amount, 0);
  if (expected.sum !== undefined && Math.abs(sum - expected.sum) > 0.005) {
    faults.push(`sum ${sum.toFixed(2)}, not ${expected.sum}`);
  }
  return faults;
}

function isSame(row: CsvRow, wanted: ExpectedRow): boolean {
  return row.date === wanted.date && Math.abs(row.amount - wanted.amount) < 0.005;
}

/** A file may describe a payment in several columns, so another text is told, but is no fault. */
function remark(row: CsvRow | undefined, wanted: ExpectedRow | null | undefined): string {
  if (!row || !wanted || plain(row.raw).includes(plain(wanted["raw contains"]))) return "";
  return `described as "${row.raw}", not "${wanted["raw contains"]}"`;
}

/** Whether every row that is missing stands among the dropped ones, and no other row is wrong. */
function isReported(
  transactions: readonly CsvRow[],
  droppedRows: readonly DroppedRow[],
  expected: Expected,
): boolean {
  if (transactions.length >= expected.rows) return false;
  if (transactions.length + droppedRows.length < expected.rows) return false;
  return [expected.first, expected.last].every(
    (wanted) =>
      !wanted ||
      transactions.some((row) => isSame(row, wanted)) ||
      droppedRows.some((row) => plain(row.raw).includes(plain(wanted["raw contains"]))),
  );
}

function plain(text: string): string {
  return decodeHtmlEntities(text).replace(/\s+/g, " ").trim().toLowerCase();
}

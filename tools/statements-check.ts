/**
 * `npm run statements:check -- FOLDER`: reads every statement of a folder and compares it with what
 * a person would want imported, which stands beside it in NAME.expected.json. The command fails if
 * any statement is read wrongly.
 */

import { readdirSync, readFileSync } from "node:fs";
import { extname, join } from "node:path";
import { readStatementText } from "@quibra/common";
import type { CsvRow } from "#js/csv/csv-core.ts";
import type { DroppedRow } from "#js/csv/parser-context.ts";
import { type DecimalSep, decodeHtmlEntities, plainDecimal } from "#js/lib/text.ts";
import { isUnreadable, type ParseResult, parseCSV, StatementError } from "#js/parser/parser.ts";
import { extractMintZip } from "#js/parser/parser-mint.ts";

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
  if (counts.wrong > 0) process.exitCode = 1;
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
  const reported = droppedRows.filter(isUnreadable);
  const verdict = isExplained(transactions, reported, expected) ? "refused" : "wrong";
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
  const sum = sumOf(rows);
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

/** Whether the reported lines account for all that is missing, so that no stored row is wrong. */
function isExplained(
  rows: readonly CsvRow[],
  reported: readonly DroppedRow[],
  expected: Expected,
): boolean {
  const missing = expected.rows - rows.length;
  if (missing <= 0 || missing > reported.length) return false;
  if (rows.length === 0) return true;
  const isFound = (row: CsvRow | undefined, wanted: ExpectedRow | null | undefined) =>
    !wanted || (row && isSame(row, wanted)) || reported.some((line) => holds(line, wanted));
  if (!isFound(rows.at(0), expected.first) || !isFound(rows.at(-1), expected.last)) return false;
  return (
    expected.sum === undefined || canAddUp(reported, missing, cents(expected.sum - sumOf(rows)))
  );
}

function holds({ raw }: DroppedRow, wanted: ExpectedRow): boolean {
  const hasText = plain(raw).includes(plain(wanted["raw contains"]));
  return hasText && figuresIn(raw).includes(Math.abs(cents(wanted.amount)));
}

/** With more possible sums than this, almost any total could be reached by chance. */
const MOST_SUMS = 100_000;

/**
 * Whether `count` of the lines, each with one of its figures and either sign, make `total` cents.
 * Returns false where there are too many possibilities to prove anything.
 */
function canAddUp(lines: readonly DroppedRow[], count: number, total: number): boolean {
  // The set at each index holds the sums that so many lines can make.
  const sums = Array.from({ length: count + 1 }, (_, used) => new Set(used === 0 ? [0] : []));
  for (const { raw } of lines) {
    const figures = figuresIn(raw);
    for (let used = count; used > 0; used -= 1) {
      for (const sum of sums[used - 1] ?? []) {
        for (const figure of figures) sums[used]?.add(sum + figure).add(sum - figure);
      }
    }
    if (sums.some(({ size }) => size > MOST_SUMS)) return false;
  }
  return sums[count]?.has(total) ?? false;
}

/** Returns the line's possible amounts in cents: its decimal numbers, or else its whole ones. */
function figuresIn(line: string): number[] {
  const read = (pattern: RegExp, decimalSep: DecimalSep) =>
    (line.match(pattern) ?? []).map((figure) => cents(Number(plainDecimal(figure, decimalSep))));
  const decimals = [
    ...read(/\d+(,\d{3})*\.\d\d?(?![\d.])/g, "."),
    ...read(/\d+(\.\d{3})*,\d\d?(?![\d.])/g, ","),
  ];
  return decimals.length > 0 ? decimals : read(/\d+/g, ".");
}

function sumOf(rows: readonly CsvRow[]): number {
  return rows.reduce((total, row) => total + row.amount, 0);
}

function cents(amount: number): number {
  return Math.round(amount * 100);
}

function plain(text: string): string {
  return decodeHtmlEntities(text).replace(/\s+/g, " ").trim().toLowerCase();
}

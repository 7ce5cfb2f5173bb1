/**
 * The second stage: where the data begins and how it is written. Only the file itself is asked,
 * never which bank it comes from.
 */

import { isBlank, nonBlankLines } from "../lib/text.ts";
import {
  type ColumnRoles,
  type CsvHeader,
  detectDateFormat,
  detectDecimalSep,
  detectDelimiter,
  inferColumnRoles,
  isSideWord,
  type RolePatterns,
  type SignMode,
  sideOfType,
  tokenize,
} from "./csv-core.ts";
import type { ParserContext } from "./parser-context.ts";
import {
  areMostly,
  cellsIn,
  findPositionalRoles,
  findTextColumn,
  positionalHeader,
} from "./positional-layout.ts";

/** How many lines may hold the header, or tell the columns where there is none. */
const HEADER_SCAN_LIMIT = 15;
const DELIMITER_LINES = 20;

export function run(ctx: ParserContext): void {
  ctx.phase = "prescan";
  const lines = nonBlankLines(ctx.source);
  if (lines.length === 0) {
    ctx.fatal = { reason: "empty_input" };
    return;
  }
  ctx.delimiter = detectDelimiter(lines.slice(0, DELIMITER_LINES).join("\n"));
  const cells = lines.map((line) => tokenize(line, ctx.delimiter));
  const header = resolveHeader(ctx, cells);
  if (!header) {
    ctx.fatal = { reason: "no_header_found" };
    return;
  }
  ctx.header = header;
  ctx.dataStartIdx = header.headerIdx + 1;
  ctx.lineNum = ctx.dataStartIdx;
  ctx.dataLines = lines.slice(ctx.dataStartIdx);
  ctx.dataCells = cells.slice(ctx.dataStartIdx);

  ctx.leastCells = header.fields.findLastIndex((field) => !isBlank(field)) + 1;

  const { roles } = header;
  if (roles.merchantCol === null && roles.descCol === null && roles.origdescCol === null) {
    roles.descCol = findDescription(ctx.dataCells, roles);
    if (roles.descCol !== null) roles.descCols.unshift(roles.descCol);
  }
  detectFormats(ctx, roles);
}

/** How the file writes dates, amounts and signs. All lines are asked, so that no odd one decides. */
function detectFormats(ctx: ParserContext, roles: ColumnRoles): void {
  const rows = ctx.dataCells;
  const money = roles.amountCol === null ? [roles.debitCol, roles.creditCol] : [roles.amountCol];
  const amounts = money.flatMap((column) => cellsIn(rows, column));
  ctx.dateFormat = detectDateFormat(cellsIn(rows, roles.dateCol), ctx.spec.region ?? undefined);
  ctx.decimalSep = detectDecimalSep(amounts);
  if (roles.amountCol !== null && areUnsigned(amounts)) {
    roles.typeCol = findSideColumn(rows, roles) ?? roles.typeCol;
  }
  ctx.signMode = detectSignMode(roles, amounts);
  const tellsSide = (type: string) => sideOfType(type) !== 0;
  ctx.areSignsSettled =
    ctx.signMode === "split" ||
    (ctx.signMode === "type" && areMostly(cellsIn(rows, roles.typeCol), tellsSide));
}

function resolveHeader(ctx: ParserContext, cells: readonly string[][]): CsvHeader | null {
  const { roles, forceRoles, forcePositional } = ctx.spec;
  if (forcePositional && forceRoles) {
    ctx.addDiagnostic({ level: "info", code: "positional-forced" });
    return positionalHeader(forceRoles);
  }
  const sample = cells.slice(0, HEADER_SCAN_LIMIT);
  let header = findHeader(sample, roles);
  if (header) {
    ctx.addDiagnostic({ level: "info", code: "header-found", rowIdx: header.headerIdx });
  } else {
    header = findPositionalRoles(sample, cells);
    if (!header) return null;
    ctx.addDiagnostic({ level: "info", code: "positional-fallback" });
  }
  return { ...header, roles: { ...header.roles, ...forceRoles } };
}

function findHeader(sample: readonly string[][], patterns: RolePatterns): CsvHeader | null {
  for (const [headerIdx, fields] of sample.entries()) {
    const roles = inferColumnRoles(fields, patterns);
    const hasMoney =
      roles.amountCol !== null || roles.debitCol !== null || roles.creditCol !== null;
    if (roles.dateCol !== null && hasMoney) return { headerIdx, fields, roles };
  }
  return null;
}

/** Where no header names the description: the column that tells most, unless it is the memo. */
function findDescription(rows: readonly string[][], roles: ColumnRoles): number | null {
  const bound = Object.values({ ...roles, memoCol: null });
  const columns = [...(rows[0]?.keys() ?? [])].filter((column) => !bound.includes(column));
  const column = findTextColumn(rows, columns);
  return column === roles.memoCol ? null : column;
}

function detectSignMode(roles: ColumnRoles, amounts: readonly string[]): SignMode {
  const { amountCol, debitCol, creditCol, typeCol } = roles;
  if ((debitCol !== null && creditCol !== null) || amountCol === null) return "split";
  return typeCol !== null && areUnsigned(amounts) ? "type" : "single";
}

/** Amounts that are never negative cannot carry the sign themselves. */
function areUnsigned(amounts: readonly string[]): boolean {
  return amounts.length >= 2 && !amounts.some((amount) => /-|^\s*\(/.test(amount));
}

/**
 * A column that says "debit" or "credit" row by row, whatever its header calls it; the amounts do so
 * themselves where some have "CR" behind them.
 */
function findSideColumn(rows: readonly string[][], roles: ColumnRoles): number | null {
  const { dateCol, amountCol } = roles;
  if (cellsIn(rows, amountCol).some((amount) => /\d ?CR$/i.test(amount))) return amountCol;
  const dated = rows.filter((row) => !isBlank(row[dateCol ?? 0] ?? ""));
  const column = dated[0]?.findIndex(isSideWord) ?? -1;
  if (column < 0 || !areMostly(cellsIn(dated, column), isSideWord)) return null;
  // A column that says "credit" in every row is about the account.
  return dated.some((row) => sideOfType(row[column] ?? "") < 0) ? column : null;
}

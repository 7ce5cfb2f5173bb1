/**
 * The second stage: where the data begins and how it is written. Only the file itself is asked,
 * never which bank it comes from.
 */

import { isBlank, nonBlankLines } from "../lib/text.ts";
import {
  CANDIDATE_DELIMITERS,
  type ColumnRoles,
  type CsvHeader,
  detectDateFormat,
  detectDecimalSep,
  findDelimiter,
  getMode,
  inferColumnRoles,
  type RolePatterns,
  tokenize,
} from "./csv-core.ts";
import { inferLooseRoles } from "./loose-header.ts";
import type { ParserContext } from "./parser-context.ts";
import {
  cellsIn,
  findPositionalRoles,
  findTextColumn,
  positionalHeader,
} from "./positional-layout.ts";
import { settleSigns } from "./sign-columns.ts";

/** "loose" also accepts near misses of the role patterns, such as "Booking Date". */
export type HeaderMatching = "exact" | "loose";

/** How many lines may hold the header, or tell the columns where there is none. */
const HEADER_SCAN_LIMIT = 15;

export function run(ctx: ParserContext, matching: HeaderMatching = "exact"): void {
  ctx.phase = "prescan";
  const lines = nonBlankLines(ctx.source);
  if (lines.length === 0) {
    ctx.fatal = { reason: "empty_input" };
    return;
  }
  ctx.delimiter = findDelimiter(lines);
  const header = resolveHeader(ctx, lines, matching);
  if (!header) {
    ctx.fatal = { reason: "no_header_found" };
    return;
  }
  ctx.header = header;
  ctx.dataStartIdx = header.headerIdx + 1;
  ctx.dataLines = lines.slice(ctx.dataStartIdx);
  ctx.dataCells = ctx.dataLines.map((line) => tokenize(line, ctx.delimiter));
  ctx.leastCells = header.fields.findLastIndex((field) => !isBlank(field)) + 1;
  ctx.usualCells = getMode(ctx.dataCells.map((cells) => cells.length)).value;

  const { roles } = header;
  if (roles.merchantCol === null && roles.descCol === null && roles.origdescCol === null) {
    roles.descCol = findDescription(ctx.dataCells, roles);
    if (roles.descCol !== null) roles.descCols.unshift(roles.descCol);
  }
  // All lines are asked how the file writes things, so that no odd one decides.
  const money = roles.amountCol === null ? [roles.debitCol, roles.creditCol] : [roles.amountCol];
  const amounts = money.flatMap((column) => cellsIn(ctx.dataCells, column));
  const dates = cellsIn(ctx.dataCells, roles.dateCol);
  ctx.dateFormat = detectDateFormat(dates, ctx.spec.region ?? undefined);
  ctx.decimalSep = detectDecimalSep(amounts);
  settleSigns(ctx, header);
}

function resolveHeader(
  ctx: ParserContext,
  lines: readonly string[],
  matching: HeaderMatching,
): CsvHeader | null {
  const { roles, forceRoles, forcePositional } = ctx.spec;
  if (forcePositional && forceRoles) {
    ctx.addDiagnostic({ level: "info", code: "positional-forced" });
    return positionalHeader(forceRoles);
  }
  // Commas in texts and amounts may outvote the delimiter, but they make no header.
  for (const delimiter of [ctx.delimiter, ...CANDIDATE_DELIMITERS]) {
    const header = findHeader(lines, delimiter, roles, matching);
    if (!header) continue;
    ctx.delimiter = delimiter;
    ctx.addDiagnostic({ level: "info", code: "header-found", rowIdx: header.headerIdx });
    return { ...header, roles: { ...header.roles, ...forceRoles } };
  }
  if (matching === "loose") return null;
  const rows = lines.map((line) => tokenize(line, ctx.delimiter));
  const header = findPositionalRoles(rows.slice(0, HEADER_SCAN_LIMIT), rows);
  if (!header) return null;
  ctx.addDiagnostic({ level: "info", code: "positional-fallback" });
  return { ...header, roles: { ...header.roles, ...forceRoles } };
}

function findHeader(
  lines: readonly string[],
  delimiter: string,
  patterns: RolePatterns,
  matching: HeaderMatching,
): CsvHeader | null {
  for (const [headerIdx, line] of lines.slice(0, HEADER_SCAN_LIMIT).entries()) {
    const fields = tokenize(line, delimiter);
    const roles =
      matching === "exact"
        ? inferColumnRoles(fields, patterns)
        : inferLooseRoles(fields, lines.slice(headerIdx + 1), delimiter);
    if (!roles) continue;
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

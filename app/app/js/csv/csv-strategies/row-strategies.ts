/** The kinds of lines that bank files hold, well-formed and broken ones. */

import { isBlank } from "../../lib/text.ts";
import {
  buildRow,
  type CsvHeader,
  type CsvRow,
  countUnbalancedQuotes,
  extractCellsByRole,
  isBalanceLabel,
  isBlankRow,
  isDateShaped,
  isFigure,
  isNumberShaped,
  type JoinedLines,
  joinLines,
  lightDescTrim,
  looksLikeSummaryCell,
  looksLikeTotalsRow,
  matchesHeader,
  mayDescribePayment,
  parseDateHandler,
  type RoleCells,
  type RowBuildResult,
  repackOverflowCells,
  type SignMode,
  tokenize,
} from "../csv-core.ts";
import type { ParserContext } from "../parser-context.ts";
import type { RowStrategy } from "./index.ts";

export const EmptyRowStrategy: RowStrategy = {
  id: "empty-row",
  applies: (ctx) => isBlankRow(cellsOf(ctx)),
  apply: (ctx) => drop(ctx, "empty"),
};

/** A repeated header line begins a new section, whose first line continues no row. */
export const ReHeaderResetStrategy: RowStrategy = {
  id: "re-header-reset",
  applies: (ctx) => matchesHeader(cellsOf(ctx), ctx.header),
  apply(ctx) {
    ctx.pendingRow = undefined;
    ctx.addDiagnostic({ level: "trace", code: "re-header", lineNum: ctx.lineNum });
    return "handled";
  },
};

export const SummaryRowStrategy: RowStrategy = {
  id: "summary-row",
  applies: (ctx) => isSummary(ctx, cellsOf(ctx)),
  apply: (ctx) => drop(ctx, "summary"),
};

export const CleanRowStrategy: RowStrategy = {
  id: "clean-row",
  applies(ctx) {
    const cells = cellsOf(ctx);
    const { header } = ctx;
    if (!header) return false;
    if (header.inferredPositional) {
      return cells.length > lastBoundColumn(header) && isDateShaped(roleCells(ctx, cells).dateRaw);
    }
    if (!cutToHeader(ctx, header, cells) || isOpenRow(ctx, cells)) return false;
    if (matchesHeader(cells, header) || isSummary(ctx, cells)) return false;
    if (ctx.pendingRow && continues(header, cells)) return false;
    return !(isLastLine(ctx) && isTotalsLabel(roleCells(ctx, cells)));
  },
  apply(ctx) {
    const cells = roleCells(ctx, cellsOf(ctx));
    const { ok: row, error } = build(ctx, cells);
    if (error) {
      ctx.reportError(error);
      return drop(ctx, error.field === "date" ? "bad-date" : "missing-amount");
    }
    // Interest and fees are often told by their type alone.
    row.raw ||= lightDescTrim(cells.typeRaw);
    if (isBlank(row.raw)) {
      ctx.reportError({ field: "desc", reason: "empty", raw: "" });
      return drop(ctx, "missing-desc");
    }
    ctx.commitRow(row);
    return "handled";
  },
};

/**
 * Many banks end their lines with a delimiter more than the header has, and some with one less.
 * Whether the line has the header's columns then; only cells too many are removed.
 */
function cutToHeader(ctx: ParserContext, header: CsvHeader, cells: string[]): boolean {
  const width = header.fields.length;
  if (cells.length <= width) return cells.length >= ctx.leastCells;
  // Where other lines have no such cell, a delimiter in the description may have moved the rest.
  // An amount in the last column cannot have moved, because it would fill the extra cell.
  const { amountRaw } = roleCells(ctx, cells);
  const endsWithAmount = header.roles.amountCol === width - 1 && !isBlank(amountRaw);
  const isMoved =
    (!isBlank(amountRaw) && !isFigure(amountRaw)) ||
    (cells.length === width + 1 && ctx.usualCells <= width && !endsWithAmount);
  if (isMoved || !cells.slice(width).every(isBlank)) return false;
  cells.length = width;
  return true;
}

/** More of the description before it, on a line of its own. */
export const ContinuationRowStrategy: RowStrategy = {
  id: "continuation-row",
  applies(ctx) {
    const { header } = ctx;
    const cells = cellsOf(ctx);
    if (!ctx.pendingRow || header?.roles.dateCol == null) return false;
    // A line that ends before the date's column is no row at all, but a note below the table.
    return cells.length > header.roles.dateCol && continues(header, cells) && !isBlankRow(cells);
  },
  apply(ctx) {
    const cells = cellsOf(ctx);
    ctx.appendToPendingDesc(descriptionOf(roleCells(ctx, cells)) || joined(cells));
    return "handled";
  },
};

/**
 * An unquoted delimiter in the description makes cells too many. Only where the header has the date
 * first and the amount second to last, before no text, is it certain which the description is.
 */
export const UnescapedQuotesRepackStrategy: RowStrategy = {
  id: "unescaped-quotes-repack",
  applies(ctx) {
    const { fields, roles } = headerLine(ctx) ?? {};
    const cells = cellsOf(ctx);
    if (!fields || roles?.dateCol !== 0 || roles.amountCol !== fields.length - 2) return false;
    // A type that decides the sign would be lost among the cells of the description.
    if (ctx.signMode !== "single") return false;
    const { merchantCol, descCol, memoCol, origdescCol } = roles;
    if ([merchantCol, descCol, memoCol, origdescCol].includes(fields.length - 1)) return false;
    // Two figures before the last cell: the amount may be the first of them.
    if (!isNumberShaped(cells.at(-2)) || isFigure(cells.at(-3) ?? "")) return false;
    return cells.length > fields.length && isDated(ctx, cells);
  },
  apply(ctx) {
    const repacked = repackOverflowCells(cellsOf(ctx));
    if (!repacked) throw new Error("repack-failed: shape");
    const [dateRaw, descRaw, amountRaw, balanceRaw] = repacked;
    const cells = { ...NO_CELLS, dateRaw, descRaw, amountRaw, balanceRaw };
    ctx.commitRow(builtRow(build(ctx, cells, "single"), "repack"));
    ctx.addDiagnostic({ level: "trace", code: "repack-applied", lineNum: ctx.lineNum });
    return "handled";
  },
};

/** Line breaks inside a quoted cell make several lines of one row. */
export const BrokenEscapeJoinStrategy: RowStrategy = {
  id: "broken-escape-join",
  applies(ctx) {
    const header = headerLine(ctx);
    const cells = cellsOf(ctx);
    if (!header || cells.length > header.fields.length || !isDated(ctx, cells)) return false;
    return countUnbalancedQuotes(ctx.lineRaw) % 2 === 1 && continuingLine(ctx, 1) !== undefined;
  },
  apply(ctx) {
    const { text, taken, isWhole } = joinRow(ctx);
    const cells = tokenize(text, ctx.delimiter);
    if (!isWhole) throw new Error(`join-wrong-count:${cells.length}`);
    const row = builtRow(build(ctx, roleCells(ctx, cells)), "join");
    for (let line = 0; line < taken; line += 1) ctx._consumeNextLine?.();
    ctx.lineRaw = text;
    ctx.tokenized = cells;
    ctx.commitRow(row);
    ctx.addDiagnostic({ level: "trace", code: "broken-escape-joined", lineNum: ctx.lineNum });
    return "handled";
  },
};

function joinRow(ctx: ParserContext): JoinedLines {
  const most = ctx.header?.fields.length ?? 0;
  return joinLines(
    ctx.lineRaw,
    " ",
    (ahead) => continuingLine(ctx, ahead),
    (text) => {
      const cells = tokenize(text, ctx.delimiter);
      const isFull = cells.length >= ctx.leastCells && cells.length <= most;
      if (isFull && !endsOpen(text, cells)) return "whole";
      return countUnbalancedQuotes(text) % 2 === 1 ? "open" : "broken";
    },
  );
}

/** Whether the last column's text goes on in the next lines. */
function isOpenRow(ctx: ParserContext, cells: readonly string[]): boolean {
  return endsOpen(ctx.lineRaw, cells) && joinRow(ctx).isWhole;
}

function endsOpen(line: string, cells: readonly string[]): boolean {
  return line.endsWith(`"${cells.at(-1)}`) && countUnbalancedQuotes(line) % 2 === 1;
}

/** The line `ahead` of the current one, unless it begins a row of its own. */
function continuingLine(ctx: ParserContext, ahead: number): string | undefined {
  const next = ctx._peekNextLine?.(ahead);
  return next === undefined || isDated(ctx, tokenize(next, ctx.delimiter)) ? undefined : next;
}

function isDated(ctx: ParserContext, cells: readonly string[]): boolean {
  const { dateRaw } = roleCells(ctx, cells);
  return isDateShaped(dateRaw) || parseDateHandler(dateRaw, ctx.dateFormat).error === undefined;
}

export const TrailingTotalsDropStrategy: RowStrategy = {
  id: "trailing-totals-drop",
  applies(ctx) {
    if (!ctx.header || ctx.parsedRows.length === 0 || !isLastLine(ctx)) return false;
    const cells = roleCells(ctx, cellsOf(ctx));
    const total = isTotalsLabel(cells) && build(ctx, cells).ok;
    return total ? looksLikeTotalsRow(total, ctx.parsedRows) : false;
  },
  apply: (ctx) => drop(ctx, "trailing-total"),
};

const NO_CELLS: RoleCells = {
  dateRaw: "",
  merchantRaw: "",
  descRaw: "",
  memoRaw: "",
  origdescRaw: "",
  amountRaw: "",
  debitRaw: "",
  creditRaw: "",
  balanceRaw: "",
  typeRaw: "",
};

function cellsOf(ctx: ParserContext): string[] {
  ctx.tokenized ??= tokenize(ctx.lineRaw, ctx.delimiter);
  return ctx.tokenized;
}

function roleCells(ctx: ParserContext, cells: readonly string[]): RoleCells {
  return ctx.header ? extractCellsByRole(cells, ctx.header.roles) : NO_CELLS;
}

function drop(ctx: ParserContext, reason: Parameters<ParserContext["dropRow"]>[0]): "handled" {
  ctx.dropRow(reason);
  return "handled";
}

function build(
  ctx: ParserContext,
  cells: RoleCells,
  signMode: SignMode = ctx.signMode,
): RowBuildResult {
  const { dateFormat, decimalSep, readType } = ctx;
  const typed = readType ? { ...cells, typeRaw: readType(cells) } : cells;
  return buildRow(typed, { dateFormat, decimalSep, signMode }, ctx.spec.accountName);
}

function builtRow({ ok, error }: RowBuildResult, work: string): CsvRow {
  if (error) throw new Error(`${work}: ${error.field} ${error.reason}`);
  return ok;
}

/** The header, where the file has a line for it. */
function headerLine(ctx: ParserContext): CsvHeader | undefined {
  return ctx.header?.inferredPositional ? undefined : ctx.header;
}

function lastBoundColumn({ roles }: CsvHeader): number {
  const { dateCol, amountCol, descCol, descFallbackCol, typeCol, balanceCol } = roles;
  const bound = [dateCol, amountCol, descCol, descFallbackCol, typeCol, balanceCol];
  return Math.max(...bound.map((column) => column ?? -1));
}

/**
 * Whether the description names a balance, or one of the first two texts is the label of a balance
 * or a total. On a line that reads as a payment, "Total …" may as well begin a merchant's name.
 */
function isSummary(ctx: ParserContext, cells: readonly string[]): boolean {
  const { merchantRaw, descRaw, memoRaw, typeRaw } = roleCells(ctx, cells);
  if (isBalanceLabel(merchantRaw || descRaw || memoRaw || typeRaw)) return true;
  let seen = 0;
  for (const cell of cells) {
    if (isBlank(cell)) continue;
    if (looksLikeSummaryCell(cell)) {
      return !mayDescribePayment(cell) || build(ctx, roleCells(ctx, cells)).error !== undefined;
    }
    seen += 1;
    if (seen === 2) break;
  }
  return false;
}

/** Neither date nor money: the line can only add to the row before it. */
function continues({ roles }: CsvHeader, cells: readonly string[]): boolean {
  return [roles.dateCol, roles.amountCol, roles.debitCol, roles.creditCol].every(
    (column) => column === null || isBlank(cells[column] ?? ""),
  );
}

function descriptionOf({ merchantRaw, descRaw, memoRaw, origdescRaw }: RoleCells): string {
  return joined([merchantRaw, descRaw, memoRaw, origdescRaw]);
}

function joined(cells: readonly string[]): string {
  return cells
    .map((cell) => cell.trim())
    .filter(Boolean)
    .join(" ");
}

function isTotalsLabel(cells: RoleCells): boolean {
  return /^(total|sum|grand\s*total)$/i.test(descriptionOf(cells));
}

function isLastLine(ctx: ParserContext): boolean {
  return ctx._peekNextLine?.() === undefined;
}

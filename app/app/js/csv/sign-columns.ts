/** Which columns, if any, tell whether a row is money in or out. */

import { isBlank } from "../lib/text.ts";
import { type CsvHeader, isSideWord, sideOfType } from "./csv-core.ts";
import type { ParserContext } from "./parser-context.ts";
import { areMostly, cellsIn, MOST_COLUMNS } from "./positional-layout.ts";

/**
 * Settles the file's sign mode. Where neither columns nor types tell the signs, the amounts carry
 * them, and the rows as a whole decide later whether purchases are positive.
 */
export function settleSigns(
  ctx: ParserContext,
  { fields, roles }: CsvHeader,
  amounts: readonly string[],
): void {
  const rows = ctx.dataCells;
  const { amountCol, debitCol, creditCol } = roles;
  ctx.isCard = roles.balanceCol === null && isCardHeader(fields);
  ctx.signMode = "single";
  if (amountCol === null || (debitCol !== null && creditCol !== null)) {
    ctx.signMode = "split";
    ctx.areSignsSettled = true;
    return;
  }
  const sideCol = findSideColumn(rows, amountCol);
  const areUnsigned = !amounts.some(isNegative);
  if (sideCol !== null) {
    roles.typeCol = sideCol;
    ctx.signMode = "type";
    ctx.areSignsSettled = true;
  } else if (areUnsigned && amounts.some(isMarkedCredit)) {
    ctx.signMode = "type";
    ctx.areSignsSettled = true;
    ctx.readType = ({ amountRaw }) => (isMarkedCredit(amountRaw) ? "credit" : "debit");
  } else if (roles.typeCol !== null && areUnsigned && amounts.length >= 2) {
    ctx.signMode = "type";
    ctx.areSignsSettled =
      ctx.isCard || areMostly(cellsIn(rows, roles.typeCol), (type) => sideOfType(type) !== 0);
    // What is paid to a card comes in; whatever else its types are called, it is spent.
    if (ctx.isCard) {
      ctx.readType = ({ typeRaw }) =>
        sideOfType(typeRaw) > 0 || /^\s*payment/i.test(typeRaw) ? "credit" : "debit";
    }
  }
}

/** Only cards tell whose card it was, or a day of the purchase beside that of the posting. */
function isCardHeader(fields: readonly string[]): boolean {
  const has = (pattern: RegExp) => fields.some((field) => pattern.test(field));
  return has(/\bcard|purchased by/i) || (has(/^\s*trans.*date/i) && has(/^\s*post.*date/i));
}

function isNegative(amount: string): boolean {
  return /[-\u2212]|^\s*\(/.test(amount);
}

function isMarkedCredit(amount: string): boolean {
  return /\d ?CR\.?\s*$/i.test(amount);
}

/** A column that says "debit" or "credit" row by row, beside amounts that leave it open. */
function findSideColumn(rows: readonly string[][], amountCol: number): number | null {
  const paid = rows.filter((row) => !isBlank(row[amountCol] ?? ""));
  const columns = [...(paid[0]?.keys() ?? [])].slice(0, MOST_COLUMNS);
  const saysSides = (column: number, among: readonly string[][]) =>
    areMostly(cellsIn(among, column), isSideWord);
  const column = columns.find((c) => saysSides(c, paid.slice(0, 100)) && saysSides(c, paid));
  if (column === undefined) return null;
  const amountsOf = (side: number) =>
    cellsIn(
      paid.filter((row) => sideOfType(row[column] ?? "") === side),
      amountCol,
    );
  const debits = amountsOf(-1);
  const credits = amountsOf(1);
  // A column that says "credit" in every row is about the account.
  const isOpen = debits.length > 0 && !areMostly(debits, isNegative);
  return isOpen && !areMostly(credits, isNegative) ? column : null;
}

/** Which columns, if any, tell whether a row is money in or out. */

import { isBlank } from "../lib/text.ts";
import {
  type CsvHeader,
  isBalanceLabel,
  isNumberShaped,
  isSideWord,
  sideOfType,
} from "./csv-core.ts";
import type { ParserContext } from "./parser-context.ts";
import { areMostly, cellsIn, MOST_COLUMNS } from "./positional-layout.ts";

/**
 * Sets the file's sign mode. When neither columns nor types give the signs, the amounts carry them,
 * and the postscan decides later whether purchases are positive.
 */
export function settleSigns(ctx: ParserContext, header: CsvHeader): void {
  // A balance may carry a sign or a mark in a file whose payments have none.
  const rows = ctx.dataCells.filter((row) => !isBalanceLabel(row[header.roles.descCol ?? 0] ?? ""));
  const { roles } = header;
  const { amountCol, debitCol, creditCol } = roles;
  const types = cellsIn(rows, roles.typeCol);
  const hasDeposits = types.some((type) => /deposit/i.test(type));
  // Some checking accounts have a card's header. A running balance or a deposit gives them away.
  ctx.isCard = roles.balanceCol === null && !hasDeposits && isCardHeader(header.fields);
  ctx.signMode = "single";
  if (amountCol === null || (debitCol !== null && creditCol !== null)) {
    ctx.signMode = "split";
    ctx.areSignsSettled = true;
    return;
  }
  const sideCol = findSideColumn(rows, amountCol);
  if (sideCol !== null) {
    roles.typeCol = sideCol;
    ctx.signMode = "type";
    ctx.areSignsSettled = true;
    return;
  }
  const amounts = cellsIn(rows, amountCol);
  if (amounts.some(isNegative)) {
    ctx.areSignsSettled = doTypesConfirmSigns(rows, amountCol, roles.typeCol);
    return;
  }
  const markCol = findCreditMarkColumn(rows, amountCol, header);
  if (markCol !== null || amounts.some(isMarkedCredit)) {
    roles.typeCol = markCol ?? roles.typeCol;
    ctx.signMode = "type";
    ctx.areSignsSettled = true;
    ctx.readType = ({ amountRaw, typeRaw }) =>
      isMarkedCredit(amountRaw) || isCreditMark(typeRaw) ? "credit" : "debit";
  } else if (roles.typeCol !== null && amounts.length >= 2) {
    ctx.signMode = "type";
    const readType = typeReader(ctx.isCard, hasDeposits);
    ctx.readType = ({ typeRaw, descRaw }) => readType(typeRaw, descRaw);
    ctx.areSignsSettled =
      ctx.isCard || areMostly(types, (type) => sideOfType(readType(type)) !== 0);
  }
}

/** A card statement names the card or its holder, or has a purchase date and a posting date. */
function isCardHeader(fields: readonly string[]): boolean {
  const has = (pattern: RegExp) => fields.some((field) => pattern.test(field));
  return has(/\bcard|purchased by/i) || (has(/^\s*trans.*date/i) && has(/^\s*post.*date/i));
}

/** Types that are spending on a bank account, although they do not begin with a word for it. */
const BANK_SPENDING_RE =
  /^(pos|atm|check|cheque)$|\b(debit|withdrawal|purchase|fee|service charge|(bill|card|online) payment)$/i;

/** Words which show that a row of such a type brought money in after all. */
const MONEY_IN_RE = /\b(atm|cash|check|cheque|mobile) deposit|\brefund|\brevers(al|ed)/i;

/** Returns a function that translates a type into "debit" or "credit" for this kind of account. */
function typeReader(
  isCard: boolean,
  hasDeposits: boolean,
): (type: string, text?: string) => string {
  // On a card, a payment is money in, and every type that is not a credit is spending.
  if (isCard) {
    return (type) => (sideOfType(type) > 0 || /^\s*payment/i.test(type) ? "credit" : "debit");
  }
  return (type, text = "") => {
    const isSpending = hasDeposits && sideOfType(type) === 0 && BANK_SPENDING_RE.test(type.trim());
    return isSpending && !MONEY_IN_RE.test(`${type}, ${text}`) ? "debit" : type;
  };
}

/**
 * Whether sales are negative and returns positive. Without this, a short statement with more
 * returns than sales would read like positive purchases and be flipped.
 */
function doTypesConfirmSigns(
  rows: readonly string[][],
  amountCol: number,
  typeCol: number | null,
): boolean {
  if (typeCol === null) return false;
  const amountsOf = (type: RegExp) =>
    cellsIn(
      rows.filter((row) => type.test(row[typeCol] ?? "")),
      amountCol,
    );
  return (
    areMostly(amountsOf(/^\s*(sale|purchase)/i), isNegative) &&
    areMostly(amountsOf(/^\s*(return|refund)/i), (amount) => !isNegative(amount))
  );
}

function isNegative(amount: string): boolean {
  return /[-\u2212]|^\s*\(/.test(amount);
}

function isMarkedCredit(amount: string): boolean {
  return /\d ?CR\.?\s*$/i.test(amount);
}

function isCreditMark(cell = ""): boolean {
  return /^\s*CR\.?\s*$/i.test(cell);
}

/** Finds a column that says "CR" beside money coming in and is empty in every other row. */
function findCreditMarkColumn(
  rows: readonly string[][],
  amountCol: number,
  { fields, roles }: CsvHeader,
): number | null {
  const paid = rows.filter((row) => isNumberShaped(row[amountCol]));
  const isCreditByType = (row: readonly string[]) =>
    roles.typeCol !== null && sideOfType(row[roles.typeCol] ?? "") > 0;
  const width = Math.min(fields.length || (paid[0]?.length ?? 0), MOST_COLUMNS);
  for (let column = 0; column < width; column += 1) {
    const unmarked = paid.filter((row) => !isCreditMark(row[column]));
    if (unmarked.length === paid.length) continue;
    // A "CR" in every row of a file with balances says that the balance is in credit.
    if (unmarked.length === 0 && roles.balanceCol !== null) continue;
    if (unmarked.every((row) => isBlank(row[column] ?? "") && !isCreditByType(row))) return column;
  }
  return null;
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

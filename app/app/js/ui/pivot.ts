/** Totals transactions by category, merchant or tag, keeping income and expenses separate. */

import { formatMoney, numberOf } from "../lib/money.ts";
import { textOf, textsOf } from "../lib/records.ts";

/** The fields of a transaction that the breakdown reads. */
export interface PivotTransaction {
  amount?: number | string | null;
  cat?: string;
  sub?: string;
  tags?: readonly string[];
  desc?: string;
  raw?: string;
}

export interface PivotRow {
  key: string;
  label: string;
  /** The amount is always greater than 0, for expenses too. */
  amount: number;
  count: number;
  /** The row's share of its side's total, from 0 to 100 and not rounded. */
  percent: number;
}

export interface PivotSide {
  /** The rows are sorted largest first. Ties keep the order of the input. */
  rows: PivotRow[];
  total: number;
}

export interface PivotSections {
  incomeRows: PivotRow[];
  expenseRows: PivotRow[];
  incomeTotal: number;
  expenseTotal: number;
}

export function isCredit(tx: PivotTransaction): boolean {
  return numberOf(tx.amount) >= 0;
}

export function categoryOf(tx: PivotTransaction): string {
  return textOf(tx.cat) || "Uncategorized";
}

export function subcategoryOf(tx: PivotTransaction): string {
  return textOf(tx.sub) || "Other";
}

export function merchantOf(tx: PivotTransaction): string {
  return textOf(tx.desc) || textOf(tx.raw) || "Unknown";
}

/**
 * Returns the transaction's groups: its merchant, its tags or, for any other `dim`, its category.
 */
export function keysFor(tx: PivotTransaction, dim: string): string[] {
  if (dim === "merchant") return [merchantOf(tx)];
  if (dim !== "tag") return [categoryOf(tx)];
  const tags = textsOf(tx.tags);
  return tags.length > 0 ? tags : ["Untagged"];
}

/** A transaction with several tags counts in full under each tag, and as often in the total. */
export function buildSections(txns: readonly PivotTransaction[], dim: string): PivotSections {
  const income = addUp(txns, (tx) => (isCredit(tx) ? keysFor(tx, dim) : []));
  const expense = addUp(txns, (tx) => (isCredit(tx) ? [] : keysFor(tx, dim)));
  return {
    incomeRows: income.rows,
    expenseRows: expense.rows,
    incomeTotal: income.total,
    expenseTotal: expense.total,
  };
}

/** Totals the expenses of one category by subcategory. */
export function buildSubRows(txns: readonly PivotTransaction[], cat: string): PivotSide {
  return addUp(txns, (tx) => (!isCredit(tx) && categoryOf(tx) === cat ? [subcategoryOf(tx)] : []));
}

/** Formats an amount compactly and without a sign: "$42", "$3K". */
export function fmtCompact(value: unknown): string {
  return formatMoney(numberOf(value), { sign: "none", form: "compact" });
}

function addUp(
  txns: readonly PivotTransaction[],
  keysOf: (tx: PivotTransaction) => string[],
): PivotSide {
  const groups = new Map<string, PivotRow>();
  for (const tx of txns) {
    const amount = Math.abs(numberOf(tx.amount));
    if (amount === 0) continue;
    for (const key of keysOf(tx)) {
      const row = groups.get(key) ?? { key, label: key, amount: 0, count: 0, percent: 0 };
      row.amount += amount;
      row.count += 1;
      groups.set(key, row);
    }
  }
  const rows = [...groups.values()].sort((a, b) => b.amount - a.amount);
  const total = rows.reduce((sum, { amount }) => sum + amount, 0);
  for (const row of rows) row.percent = (row.amount / total) * 100;
  return { rows, total };
}

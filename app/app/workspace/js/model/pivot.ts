/** The money of a list of rows by category, merchant or tag, with income and expenses apart. */

import { textOf } from "#js/lib/records.ts";
import { remember, rememberFor } from "#js/lib/remember.ts";
import { amountOf, tagsOf } from "#js/row-fields.ts";
import type { PivotSections as PivotData, PivotRow, PivotSide } from "#js/ui/pivot.ts";
import type { WorkspaceRow } from "./rows.ts";
import { type Sum, totalsOf } from "./totals.ts";

export type { PivotData, PivotRow, PivotSide };
export type PivotDimension = "category" | "merchant" | "tag";
export type PivotSectionKey = "income" | "expense";

type RowsByKey = Map<string, PivotRow>;

/** Whether a row is income depends on its category, never on the sign of its amount. */
export function _buildPivotData(txList: readonly WorkspaceRow[], dim: PivotDimension): PivotData {
  return pivotsOf(txList)(dim);
}

/** Returns the expenses of one category by subcategory. */
export function _buildSubPivotData(txList: readonly WorkspaceRow[], cat: string): PivotSide {
  const subs: RowsByKey = new Map();
  for (const group of totalsOf(txList).groups) {
    if (categoryKey(group.cat) === cat) add(subs, group.sub || "Other", group.expense);
  }
  return inOrder(subs);
}

const pivotsOf = rememberFor((txList: readonly WorkspaceRow[]) =>
  remember((dim: PivotDimension): PivotData => {
    const sides = { income: new Map(), expense: new Map() };
    if (dim === "merchant" || dim === "tag") {
      const keysOf = dim === "merchant" ? merchantKeys : tagKeys;
      for (const row of txList) {
        const side = row.isIncome ? sides.income : sides.expense;
        const sum = { amount: Math.abs(amountOf(row)), count: 1 };
        for (const key of keysOf(row)) add(side, key, sum);
      }
    } else {
      for (const { cat, income, expense } of totalsOf(txList).groups) {
        add(sides.income, categoryKey(cat), income);
        add(sides.expense, categoryKey(cat), expense);
      }
    }
    const [income, expense] = [inOrder(sides.income), inOrder(sides.expense)];
    return {
      incomeRows: income.rows,
      expenseRows: expense.rows,
      incomeTotal: income.total,
      expenseTotal: expense.total,
    };
  }),
);

function categoryKey(cat: string): string {
  return cat || "Uncategorized";
}

function merchantKeys(row: WorkspaceRow): readonly string[] {
  return [textOf(row.desc) || "Unknown"];
}

/** A row with several tags counts in full for each of them. */
function tagKeys(row: WorkspaceRow): readonly string[] {
  const tags = tagsOf(row);
  return tags.length > 0 ? tags : ["Untagged"];
}

function add(rows: RowsByKey, key: string, { amount, count }: Sum): void {
  if (count === 0) return;
  const row = rows.get(key);
  if (row) {
    row.amount += amount;
    row.count += count;
  } else {
    rows.set(key, { key, label: key, amount, count, percent: 0 });
  }
}

/** Lists the largest first. Equal amounts keep the order in which their keys were met. */
function inOrder(byKey: RowsByKey): PivotSide {
  const rows = [...byKey.values()].sort((a, b) => b.amount - a.amount);
  const total = rows.reduce((sum, { amount }) => sum + amount, 0);
  for (const row of rows) row.percent = total > 0 ? (row.amount / total) * 100 : 0;
  return { rows, total };
}

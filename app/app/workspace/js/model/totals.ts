/**
 * The totals of a list of rows. One walk serves the category tree, the tag cloud, the sidebar's
 * width, the summary and the charts by category.
 */

import { toCents } from "#js/lib/money.ts";
import { rememberFor } from "#js/lib/remember.ts";
import { amountOf, catOf, subOf, tagsOf } from "#js/row-fields.ts";
import type { WorkspaceRow } from "./rows.ts";

export interface Total {
  count: number;
  /** The sum of the signed amounts: money spent is below 0. */
  total: number;
}

export interface CategoryStats extends Total {
  /** By subcategory. Rows without one count only for the category. */
  subs: ReadonlyMap<string, Total>;
}

/** The rows of one category and subcategory, either of which may be "". */
export interface Group extends Total {
  cat: string;
  sub: string;
  /** The sum of the amounts without their signs, and the number of rows, by `isIncome`. */
  income: Sum;
  expense: Sum;
}

export interface Sum {
  amount: number;
  count: number;
}

export interface SummaryFigures {
  count: number;
  spent: number;
  debits: number;
  received: number;
  /** A row without an amount counts as money in. */
  credits: number;
  /** The money spent without transfers and card payments. */
  trueSpend: number;
}

export interface Totals {
  /** In the order of their first rows. */
  groups: readonly Group[];
  tags: ReadonlyMap<string, Total>;
  summary: SummaryFigures;
}

export const totalsOf = rememberFor((rows: readonly WorkspaceRow[]): Totals => {
  const groups = new Map<string, Map<string, Group>>();
  const tags = new Map<string, Total>();
  let [spent, debits, received, trueSpend] = [0, 0, 0, 0];

  for (const row of rows) {
    const amount = amountOf(row);
    const size = Math.abs(amount);
    const cat = catOf(row);
    const group = groupFor(groups, cat, subOf(row));
    addTo(group, amount);
    const side = row.isIncome ? group.income : group.expense;
    side.amount += size;
    side.count += 1;

    // A set for each row would take most of the time.
    tagsOf(row).forEach((tag, place, ownTags) => {
      if (ownTags.indexOf(tag) !== place) return;
      const total = tags.get(tag);
      if (total) addTo(total, amount);
      else tags.set(tag, { count: 1, total: amount });
    });
    if (amount < 0) {
      spent += size;
      debits += 1;
      if (cat !== "Transfer" && row.type !== "CC_PAYMENT") trueSpend += size;
    } else {
      received += amount;
    }
  }

  const summary = {
    count: rows.length,
    spent: toCents(spent),
    debits,
    received: toCents(received),
    credits: rows.length - debits,
    trueSpend: toCents(trueSpend),
  };
  return { groups: [...groups.values()].flatMap((subs) => [...subs.values()]), tags, summary };
});

/** Returns the totals by category. */
export const buildCatStats = rememberFor(
  (rows: readonly WorkspaceRow[]): ReadonlyMap<string, CategoryStats> => {
    const stats = new Map<string, Total & { subs: Map<string, Total> }>();
    for (const { cat, sub, count, total } of totalsOf(rows).groups) {
      const known = stats.get(cat) ?? { count: 0, total: 0, subs: new Map<string, Total>() };
      known.count += count;
      known.total += total;
      if (sub !== "") known.subs.set(sub, { count, total });
      stats.set(cat, known);
    }
    return stats;
  },
);

function groupFor(groups: Map<string, Map<string, Group>>, cat: string, sub: string): Group {
  const known = groups.get(cat)?.get(sub);
  if (known) return known;
  const sum = () => ({ amount: 0, count: 0 });
  const group = { cat, sub, count: 0, total: 0, income: sum(), expense: sum() };
  groups.set(cat, (groups.get(cat) ?? new Map<string, Group>()).set(sub, group));
  return group;
}

function addTo(sum: Total, amount: number): void {
  sum.count += 1;
  sum.total += amount;
}

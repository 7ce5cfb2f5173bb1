/** Sorts long lists quickly by comparing each distinct key only once. */

import { groupBy } from "#js/lib/lists.ts";
import { textOf } from "#js/lib/records.ts";
import { accountOf, amountOf, catOf, dayOf } from "#js/row-fields.ts";
import { _merchantName } from "./row-icons.ts";
import type { WorkspaceRow } from "./rows.ts";

/** −1 puts the smaller key first, and 1 the larger. */
export type SortDirection = -1 | 1;

const KEYS: Record<string, (row: WorkspaceRow) => string | number> = {
  date: dayOf,
  amount: (row) => Math.abs(amountOf(row)),
  cat: catOf,
  merchant: (row) => (_merchantName(row) || textOf(row.desc)).toLowerCase(),
  account: (row) => accountOf(row).toLowerCase(),
};

/** Rows with equal keys keep their order in both directions. */
export function sortedRows(
  rows: readonly WorkspaceRow[],
  sortCol: string,
  sortDir: SortDirection,
): WorkspaceRow[] {
  const keyOf = Object.hasOwn(KEYS, sortCol) ? KEYS[sortCol] : undefined;
  const groups = groupBy(rows, keyOf ?? ((row) => textOf(row.desc)));
  const keys = inOrder([...groups.keys()]);
  if (sortDir === 1) keys.reverse();
  return keys.flatMap((key) => groups.get(key) ?? []);
}

/** Without a comparison function, the browser sorts a hundred thousand keys several times faster. */
function inOrder(keys: (string | number)[]): (string | number)[] {
  const isNumeric = typeof keys[0] === "number";
  return isNumeric ? [...Float64Array.from(keys as number[]).sort()] : keys.sort();
}

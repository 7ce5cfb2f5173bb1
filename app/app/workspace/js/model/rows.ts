/** The transactions as the workspace holds them. */

import { INCOME_CATS } from "#js/classify/categories.ts";
import { catOf } from "#js/row-fields.ts";
import type { Transaction } from "#js/store.ts";

/** Neither a row nor a list of rows is ever changed in place, so results are cached by identity. */
export interface WorkspaceRow extends Transaction {
  /** Whether the category counts as income. The sign of the amount does not matter. */
  isIncome: boolean;
}

export function withIncome(row: Transaction): WorkspaceRow {
  return { ...row, isIncome: INCOME_CATS.has(catOf(row)) };
}

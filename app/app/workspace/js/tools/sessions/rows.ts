/** Converts between stored payments and the records that the wizards work on. */

import type { SessionTransaction } from "@quibra/sessions";
import { fieldOf, textOf } from "#js/lib/records.ts";
import { accountOf, amountOf, catOf, rawOf, subOf, tagsOf } from "#js/row-fields.ts";
import type { Transaction } from "#js/store.ts";

export function sessionTransactionOf(row: Transaction): SessionTransaction {
  return {
    id: String(row.id),
    desc: textOf(row.desc) || textOf(fieldOf(row, "description")),
    raw: rawOf(row),
    amount: amountOf(row),
    date: row.date ?? "",
    account: accountOf(row),
    cat: catOf(row) || textOf(fieldOf(row, "category")),
    sub: subOf(row),
    tags: tagsOf(row),
    needsReview: Boolean(row.needsReview),
  };
}

/** Returns the store's key for a member of a group. A restored payment can have text as its key. */
export function storeKeyOf(memberId: string): number {
  const key = Number(memberId);
  const isNumber = Number.isFinite(key) && String(key) === memberId;
  return isNumber ? key : (memberId as unknown as number);
}

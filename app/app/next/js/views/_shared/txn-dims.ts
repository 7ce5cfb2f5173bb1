/** What a list of transactions can be filtered by. */

import { alphabetical } from "#js/lib/text.ts";
import { accountOf, amountOf } from "#js/row-fields.ts";
import type { FilterDims } from "#js/table/predicates.ts";
import { categoryOf, isCredit, keysFor, merchantOf, subcategoryOf } from "#js/ui/pivot.ts";
import type { Transaction } from "../../data/store-adapter.ts";

/**
 * Category, subcategory, merchant and tag read a row as the spending breakdown groups it, so that
 * pressing a group there lists just its rows. `getRows` is asked for the accounts to choose from.
 */
export function transactionDims(getRows: () => readonly Transaction[]): FilterDims<Transaction> {
  return {
    cat: {
      label: "Category / Subcategory",
      type: "cat-tree",
      picker: "category",
      subDim: "sub",
      icon: "tag",
      accessor: categoryOf,
    },
    direction: {
      label: "Direction",
      type: "enum",
      picker: "enum",
      options: ["Debits", "Credits"],
      icon: "arrow-down-up",
      accessor: (row) => (isCredit(row) ? "Credits" : "Debits"),
    },
    amount: {
      label: "Amount",
      type: "number",
      picker: "amount",
      icon: "dollar-sign",
      accessor: (row) => Math.abs(amountOf(row)),
    },
    raw: { label: "Merchant", type: "string", picker: "text", icon: "store", excludesByPart: true },
    account: {
      label: "Account",
      type: "enum",
      picker: "enum",
      icon: "landmark",
      accessor: accountOf,
      options: () => alphabetical(new Set(getRows().map(accountOf)), String).filter(Boolean),
    },
    sub: {
      label: "Subcategory",
      type: "string",
      picker: "text",
      icon: "hash",
      hidden: true,
      accessor: subcategoryOf,
    },
    merchant: { label: "Merchant", type: "string", hidden: true, accessor: merchantOf },
    tag: {
      label: "Tag",
      type: "tag-list",
      hidden: true,
      test(row, { op, value }) {
        const hasOne = keysFor(row, "tag").some((tag) => [value].flat().includes(tag));
        return op === "ne" || op === "nin" ? !hasOne : hasOne;
      },
    },
  };
}

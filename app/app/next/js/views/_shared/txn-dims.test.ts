/*
 * Runs the transaction dimensions through a real filter state, to pin down that `ne` excludes by
 * partial text for the merchant but by the whole value for the account.
 */
import { expect, test } from "vitest";
import { sampleRow } from "#js/store/sample-rows.ts";
import { createFilterState, type FilterOp } from "#js/table/filter-state.ts";
import { transactionDims } from "./txn-dims.ts";

/**
 * "Visa Gold" contains "Visa" yet must survive `ne`, as must the row without raw text.
 */
const ROWS = [
  { id: 1, ...sampleRow({ raw: "NETFLIX.COM 866-579", account: "Visa" }) },
  { id: 2, ...sampleRow({ raw: "HILL BAKERY", account: "Visa Gold" }) },
  { id: 3, ...sampleRow({ raw: undefined, account: "Joint" }) },
];

test.each<[string, FilterOp, string, number[]]>([
  ["raw", "contains", "netflix", [1]],
  ["raw", "ne", "netflix", [2, 3]],
  ["account", "ne", "Visa", [2, 3]],
])("only the merchant is excluded by a part of its text: %s %s %s", (dim, op, value, ids) => {
  const filterState = createFilterState({ dims: transactionDims(() => ROWS) });
  filterState.add({ dim, op, value });
  expect(filterState.filter(ROWS).map(({ id }) => id)).toEqual(ids);
});

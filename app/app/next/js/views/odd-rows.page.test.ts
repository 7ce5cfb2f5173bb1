/*
 * Runs the Transactions and Review views, the filter dimensions and the account balances over one
 * set of rows whose fields hold values of unexpected types. Before each test the database is
 * deleted and the rows come in through the backup restore, so they reach the store the way a
 * user's file would. The view test then reads the page, clicks and searches as a user would, and
 * at the end compares the stored records with the rows that went in.
 */
import { beforeEach, expect, test } from "vitest";
import { restoreBackup } from "#js/import/restore.ts";
import { MARKUP, type Oddity, oddRow, oddRows } from "#js/odd-rows.ts";
import { deleteDatabase, recordsIn } from "#js/store/test-database.ts";
import { all, click, loggedErrors, one, texts } from "#js/ui/testing.ts";
import { getAccountSummaries } from "../data/store-adapter.ts";
import { transactionDims } from "./_shared/txn-dims.ts";
import * as review from "./review.ts";
import { mountOnStage, rowOf, search, shownIds } from "./testing.ts";
import * as transactions from "./transactions.ts";

const ROWS = oddRows();
const idOf = (oddity: Oddity) => oddRow(oddity).id;

beforeEach(async () => {
  await deleteDatabase();
  await restoreBackup({ transactions: ROWS });
});

test.each([
  ["Transactions", transactions, ["32", "−$130", "$0", "−$130"]],
  ["Review", review, ["32 pending", "32 flagged", "0 uncategorized"]],
])("%s lists, sorts, searches and opens every odd row", async (_, view, stats) => {
  // Collected from before the mount, so that an error logged while drawing counts as well as one
  // from a later click.
  const errors = loggedErrors();
  mountOnStage(view);
  await expect.poll(shownIds).toHaveLength(ROWS.length);
  expect(texts(".txn-stat")).toEqual(stats);
  // Only the Date and Amount cells show an unreadable value as it is stored.
  const garbled = shownIds().filter((id) =>
    /\[object|NaN|undefined|null/.test(rowOf(id).textContent ?? ""),
  );
  expect(garbled).toEqual([idOf("NaN amount"), idOf("date that is a record")]);

  // Sorting must keep the whole set of rows, and each header has to give an order other than the
  // one left by the click before it.
  for (const label of ["Category", "Description", "Account", "Amount"]) {
    const before = shownIds();
    await click(".tv-th", label);
    expect(shownIds()).toHaveLength(ROWS.length);
    expect(shownIds()).not.toEqual(before);
  }

  for (const { id } of ROWS) {
    rowOf(id).dispatchEvent(new MouseEvent("dblclick", { bubbles: true }));
    const fields = one(`.txn-expander[data-id="${id}"]`).querySelectorAll("input");
    expect([...fields].map(({ value }) => value).join()).not.toMatch(/\[object|NaN|Infinity/);
    // An element of this class would mean that a stored value had been parsed as markup.
    expect(all(".injected")).toEqual([]);
  }

  search("constructor");
  expect(shownIds()).toEqual([idOf("names of object properties")]);
  // A record turned into text reads "[object Object]", so a hit here would show that the search
  // looks at such text.
  search("object");
  expect(shownIds()).toEqual([]);
  expect(errors).toEqual([]);
  // Looking, sorting and opening must leave the odd values as stored, without tidying them up on
  // the way.
  expect(await recordsIn("transactions")).toEqual(ROWS);
});

test("the filters offer and match only text", () => {
  const { account, cat, merchant, tag } = transactionDims(() => ROWS);
  const options = account?.options;
  // The options may also be a plain list; the check narrows the type, and makes the test fail with
  // false if they are no function.
  expect(typeof options === "function" && options()).toEqual([MARKUP, "constructor", "Visa"]);
  expect(cat?.accessor?.(oddRow("names that are no text"))).toBe("Uncategorized");
  expect(merchant?.accessor?.(oddRow("descriptions that are no text"))).toBe("Unknown");
  const tagged = ROWS.filter((row) => tag?.test?.(row, { dim: "tag", op: "eq", value: "work" }));
  expect(tagged).toEqual([oddRow("tags that are no text")]);
});

// The four balances add up to −107, short of the −$130 that the Transactions view shows for the
// same rows, because that view also counts rows without a readable date.
test("the balances skip rows without a readable date and count an unreadable amount as 0", async () => {
  const summaries = await getAccountSummaries();
  expect(summaries.map(({ name, balance }) => [name, balance])).toEqual([
    // Sixteen payments of $4.50, and the one whose amount is numeric text.
    ["Visa", -84.5],
    ["Unknown", -13.5],
    ["constructor", -4.5],
    [MARKUP, -4.5],
  ]);
});

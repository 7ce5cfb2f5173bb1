/*
 * Drives the review queue in a browser, from the rows it admits to the ways they leave it. Each
 * test opens the view over a few rows, whose ids count up from 1 in the order given, then selects,
 * marks, categorizes or edits them and polls until the list has settled. A row stays while it is
 * flagged or lacks a category, so clearing the flag and setting a category are tested apart and
 * together. Selection, keyboard focus and the stored records are checked along with the list.
 */
import { expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { record } from "#js/filter-history.ts";
import { failWrites } from "#js/store/test-database.ts";
import { all, click, loggedErrors, one, texts } from "#js/ui/testing.ts";
import { state } from "../app-state.ts";
import { listTransactions } from "../data/store-adapter.ts";
import * as review from "./review.ts";
import { openList, pickCategory, rowOf, search, select, shownIds } from "./testing.ts";

const ROWS = [
  { raw: "BARE", cat: "" },
  { raw: "FLAGGED", needsReview: true },
  { raw: "BOTH", needsReview: true, cat: "" },
  { raw: "SORTED" },
];

const reasons = () => texts(".review-reason");

test("holds the flagged rows and those without a category, whatever the filter says", async () => {
  await openList(review, ROWS);
  // BOTH has two reasons but shows only "flagged", which is why the counts below are 2 and 1 for
  // three rows. The condition that makes the queue shows no filter chip.
  expect([reasons(), all(".tv-fb-chip")]).toEqual([["uncategorized", "flagged", "flagged"], []]);
  expect(texts(".txn-stat")).toEqual(["3 pending", "2 flagged", "1 uncategorized"]);
  await click(".tv-th", "Reason");
  // Sorted by the text of the reason, "flagged" (2 and 3) comes before "uncategorized" (1).
  expect(shownIds()).toEqual([2, 3, 1]);

  // The filter asks for SORTED or BARE, yet only BARE appears: the queue's own condition holds
  // beside an "or" filter and is not one of its alternatives.
  const predicates = ["SORTED", "BARE"].map((value) => ({ dim: "raw", op: "eq", value }));
  record(JSON.stringify({ mode: "or", predicates }));
  await click('[aria-label="Filter History"]');
  await click(".ui-ctx__item");
  search("a");
  expect([shownIds(), texts(".txn-stat")[0]]).toEqual([[1], "1 of 4 pending"]);
  search("sorted");
  expect(texts(".empty-state p")).toEqual(["No matches."]);
});

test("marking clears the flag, which leaves a row without a category in the queue", async () => {
  await openList(review, [...ROWS, { needsReview: true }]);
  const errors = loggedErrors();
  // Only the write of row 5 fails, so one action has both a success and a failure to deal with.
  onTestFinished(failWrites("transactions", ({ id }) => id === 5));
  await select(5, 3, 2);
  await click("[data-id=accept]");
  // Row 2 had a category and leaves. Row 3 loses its flag but has no category, so it stays for the
  // other reason. Row 5 keeps its flag because its write failed.
  await expect.poll(shownIds).toEqual([1, 3, 5]);
  expect(reasons()).toEqual(["uncategorized", "uncategorized", "flagged"]);
  // The selection is emptied even though one of the writes failed.
  expect([state.selection.size, errors]).toEqual([0, ["[review] accept failed"]]);
  expect(document.activeElement).toHaveClass("tv-tr");
});

async function chooseInMenu(id: number, label: string): Promise<void> {
  // A right click on a row that is part of the selection keeps the selection, hence the label
  // "Categorize 2…" in the case below.
  await userEvent.click(rowOf(id), { button: "right" });
  await click(".ui-ctx__item", label);
}

test.each<[string, number[], () => Promise<void>]>([
  ["the bar's Mark reviewed", [3], () => click("[data-id=accept]")],
  ["Mark reviewed on several rows", [2, 3], () => click("[data-id=accept]")],
  ["Mark reviewed on the last row", [5], () => click("[data-id=accept]")],
  [
    "the bar's Categorize",
    [3],
    () => click("[data-id=categorize]").then(() => pickCategory("pets")),
  ],
  [
    "the menu's Categorize",
    [2, 3],
    () => chooseInMenu(3, "Categorize 2…").then(() => pickCategory("pets")),
  ],
  [
    "the edit dialog",
    [3],
    async () => {
      await chooseInMenu(3, "Edit…");
      await click(".modal [type=checkbox]");
      await click(".modal button", "Save");
    },
  ],
])(
  "%s clears the flag, and the focus goes to the row that takes the place",
  async (_, ids, act) => {
    const queue = [1, 2, 3, 4, 5];
    await openList(
      review,
      queue.map(() => ({ needsReview: true })),
    );
    await select(...ids);
    await act();
    await expect.poll(shownIds).toEqual(queue.filter((id) => !ids.includes(id)));
    // Row 4 is right in each case: it follows 3, it follows the pair 2 and 3, and when the last
    // row 5 goes there is none after it, so the focus falls back to the one before.
    await expect.poll(() => document.activeElement).toBe(rowOf(4));
  },
);

test("a category takes rows out of the queue and of the selection, until all is reviewed", async () => {
  const { navigate } = await openList(review, ROWS);
  await select(2, 3);
  await click("[data-id=categorize]");
  // Both rows must get the category and lose the flag in one action; with the category alone they
  // would still be pending.
  await pickCategory("pets vet");
  await expect.poll(shownIds).toEqual([1]);
  expect(one(".bulk-bar").hidden).toBe(true);

  await select(1);
  await click("[data-id=categorize]");
  await pickCategory("taxes");
  await expect
    .poll(() => texts(".empty-state p"))
    .toEqual(["All transactions reviewed — nothing in the queue."]);
  expect((await listTransactions()).slice(0, 3)).toMatchObject([
    { cat: "Taxes" },
    { cat: "Pets", sub: "Veterinary", needsReview: false },
    { cat: "Pets", sub: "Veterinary", needsReview: false },
  ]);
  await click("button", "Show transactions");
  expect(navigate).toHaveBeenCalledWith("transactions");
});

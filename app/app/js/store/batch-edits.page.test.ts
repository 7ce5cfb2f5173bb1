/*
 * Tests batch edits through the public store and then inspects the raw records, including the
 * overrides that are kept beside the rows. Each test starts from two rows with ids 1 and 2, and
 * `before` holds them as stored, so an undo can be compared with the exact earlier state. Id 99
 * belongs to no row and must be skipped.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import * as store from "../store.ts";
import { sampleRow, sampleRows } from "./sample-rows.ts";
import { deleteDatabase, failWrites, recordsIn } from "./test-database.ts";

let before: Record<string, unknown>[];

beforeEach(async () => {
  await deleteDatabase();
  await store.importTransactions([
    sampleRow({ tags: ["work"], desc: "a", needsReview: true, parsed: { merchant: "Cafe" } }),
    sampleRow({ cat: "Pets", sub: "" }),
  ]);
  before = await recordsIn("transactions");
});

async function overrides(): Promise<unknown> {
  const stored = await recordsIn("overrides");
  return Object.fromEntries(stored.map(({ txId, changes }) => [txId, changes]));
}

test("tags and categories are set in the order they were asked for, without stamps or log", async () => {
  // None of the three edits is awaited. The read that follows must still see them all, applied in
  // the order of the calls: row 1 gains no second "work" tag and then loses the one it had.
  void store.batchUpdateCategory([99, 1], "Travel", "Hotels");
  void store.batchUpdateTag([1, 2], "work", "add");
  void store.batchUpdateTag([1], "work", "remove");
  expect(await store.getTransactions()).toEqual([
    { ...before[0], cat: "Travel", sub: "Hotels", needsReview: false, tags: [] },
    { ...before[1], tags: ["work"] },
  ]);
  expect(await overrides()).toEqual({ 1: { tags: [] }, 2: { tags: ["work"] } });
  // Both entries come from the import in the setup; the three batches add none.
  expect(await recordsIn("change_log")).toHaveLength(2);
});

test("a compound edit tells which rows it changed, and can be undone", async () => {
  // Row 2 already has category Pets with an empty `sub`, so it counts as unchanged, and 99 is
  // unknown. Only row 1 is reported.
  const { changed, oldValues } = await store.batchUpdate([2, 99, 1], { cat: "Pets" });
  expect(changed).toEqual([1]);
  expect(oldValues).toStrictEqual([
    {
      id: 1,
      cat: "Dining",
      sub: "Coffee",
      tags: ["work"],
      desc: "a",
      merchant: "Cafe",
      needsReview: true,
    },
  ]);
  expect(await overrides()).toEqual({ 1: { cat: "Pets", sub: "" } });
  await store.batchRestore(oldValues);
  // Strict equality also tells a field that is absent from one set to undefined, so the undo may
  // not leave extra keys behind.
  expect(await recordsIn("transactions")).toStrictEqual(before);
});

test("search and replace may move rows to another account, and back", async () => {
  // The default snapshot, as seen in the test above, holds no account. Undoing this move depends
  // on the wider `fields` option.
  const { oldValues } = await store.batchUpdate([1], { account: "Amex" }, { fields: "all" });
  expect(await store.getTransactions({ account: "Amex" })).toHaveLength(1);
  await store.batchRestore(oldValues);
  expect(await recordsIn("transactions")).toStrictEqual(before);
});

test("a snapshot restores only the fields that it holds", async () => {
  await store.batchRestore([{ id: 1, cat: "Travel" }]);
  expect(await recordsIn("transactions")).toEqual([{ ...before[0], cat: "Travel" }, before[1]]);
  expect(await overrides()).toEqual({ 1: { cat: "Travel" } });
});

test("a row that is named again is edited again, however far down the list", async () => {
  // Each mention must see the result of the one before: "a" becomes "ab", then "abb", then "abbb".
  // The 1200 unknown ids put the last mention far from the others, so a row read early must not be
  // reused in its old state.
  const ids = [1, 1, ...Array.from({ length: 1200 }, () => 99), 1];
  const { oldValues } = await store.batchUpdate(ids, { descReplace: { find: "a", replace: "ab" } });
  expect(oldValues.map(({ desc }) => desc)).toEqual(["a", "ab", "abb"]);
  expect((await store.getTransactions())[0]?.desc).toBe("abbb");
});

test("a batch that fails at its last row writes none", async () => {
  const { addedIds } = await store.importTransactions(sampleRows(1200));
  // Only the override of the last row fails, yet the category changes of the other 1199 rows must
  // be undone with it.
  onTestFinished(failWrites("overrides", ({ txId }) => txId === addedIds.at(-1)));
  await expect(store.batchUpdateCategory(addedIds, "Travel", "")).rejects.toThrow("disk is broken");
  expect((await store.getTransactions()).filter(({ cat }) => cat === "Travel")).toEqual([]);
  expect(await overrides()).toEqual({});
});

test("nothing to do is no failure", async () => {
  const nothing = { changed: [], oldValues: [] };
  // Ids that are undefined and changes that are null both turn into an empty list of edits.
  expect(await store.batchUpdate(undefined, { cat: "Pets" })).toEqual(nothing);
  expect(await store.batchUpdate([1], null as never)).toEqual(nothing);
});

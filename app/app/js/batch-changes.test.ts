/*
 * Checks how one edit changes a transaction row, and how a snapshot reverses it. Two tables run
 * the same kind of case, first with default options and then with every field allowed, and compare
 * only the `applied` part of the result. The last test takes one row through the edit and back,
 * and looks at the whole row.
 */
import { expect, test } from "vitest";
import {
  applyBatchChanges,
  applySnapshot,
  type BatchChanges,
  type BatchFields,
  snapshotOf,
} from "./batch-changes.ts";
import { sampleRow } from "./store/sample-rows.ts";
import type { Transaction } from "./store.ts";

const rowWith = (fields: Partial<Transaction> = {}): Transaction => ({
  ...sampleRow(fields),
  id: 1,
});

/**
 * Title, the row's own fields, the changes asked for, and the expected `applied`. Undefined there
 * means that no edit came back at all.
 */
type Case = [string, Partial<Transaction>, BatchChanges, BatchFields | undefined];

/**
 * Without `replace` the found text is deleted, as in "a.*(b axb", which becomes " axb".
 */
const replacing = (find: string, replace?: string, more = {}): BatchChanges => ({
  descReplace: { find, replace, ...more },
});

// The first two cases differ only in the row's subcategory: naming a category without one empties
// it, so a row that already has none stays as it is. In "$$$& $1", "$$" gives a dollar sign, "$&"
// the found "5", and "$1" stays literal because the expression has no group.
test.each<Case>([
  ["the category it has", { sub: "" }, { cat: "Dining" }, undefined],
  ["a category without a subcategory", {}, { cat: "Dining" }, { cat: "Dining", sub: "" }],
  ["only a subcategory or an account", {}, { sub: "Bars", account: "Amex" }, undefined],
  [
    "empty and malformed parts",
    {},
    { cat: "", tagsAdd: [""], tagsRemove: "x" as never },
    undefined,
  ],
  [
    "only what differs",
    { needsReview: true },
    { merchant: "Acme", needsReview: true },
    { merchant: "Acme" },
  ],
  ["every occurrence, in any case", { desc: "Coco" }, replacing("co", "Co"), { desc: "CoCo" }],
  ["a replacement that changes nothing", { desc: "CoCo" }, replacing("co", "Co"), undefined],
  [
    "the exact case",
    { desc: "Coco" },
    replacing("co", "a", { caseSensitive: true }),
    { desc: "Coa" },
  ],
  ["signs taken literally", { desc: "a.*(b axb" }, replacing("a.*(b"), { desc: " axb" }],
  [
    "patterns in the replacement",
    { desc: "fee 5" },
    replacing("5", "$$$& $1"),
    { desc: "fee $5 $1" },
  ],
  [
    "whole words, unasked",
    { desc: "ART MART" },
    replacing("art", "X", { wholeWord: true }),
    { desc: "X MX" },
  ],
  ["a row without a description", {}, replacing("a", "b"), undefined],
  ["a tag it has", { tags: ["a"] }, { tagsAdd: ["a"] }, undefined],
  ["a tag asked for twice", {}, { tagsAdd: ["a", "b", "a"] }, { tags: ["a", "b"] }],
  [
    "a tag added and removed",
    { tags: ["a"] },
    { tagsAdd: ["b"], tagsRemove: ["b"] },
    { tags: ["a"] },
  ],
  ["one of two equal tags", { tags: ["a", "b", "a"] }, { tagsRemove: ["a"] }, { tags: ["b", "a"] }],
])("applies %s", (_, fields, changes, applied) => {
  expect(applyBatchChanges(rowWith(fields), changes)?.applied).toStrictEqual(applied);
});

// `wholeWord` counts here, so "ART MART" becomes "X MART", where the table above expects "X MX".
test.each<Case>([
  ["a subcategory alone", {}, { sub: "Bars" }, { sub: "Bars" }],
  ["an account", {}, { account: "Amex", sub: "" }, { account: "Amex" }],
  [
    "whole words",
    { desc: "ART MART" },
    replacing("art", "X", { wholeWord: true }),
    { desc: "X MART" },
  ],
])("with all fields, applies %s", (_, fields, changes, applied) => {
  const edit = applyBatchChanges(rowWith(fields), changes, { fields: "all" });
  expect(edit?.applied).toStrictEqual(applied);
});

test("gives a changed copy, which a snapshot turns back", () => {
  const row = rowWith({ tags: ["a"], desc: "Cafe", parsed: { merchant: "Cafe", format: "pos" } });
  // Cloned before the edit, so that a change made in place, for instance to the tags array, would
  // show in the comparison below.
  const untouched = structuredClone(row);
  const changes = { merchant: "Acme", account: "Amex", tagsAdd: ["b"], needsReview: true };
  const edited = applyBatchChanges(row, changes, { fields: "all" })?.row ?? row;
  expect(edited).toMatchObject({ parsed: { merchant: "Acme", format: "pos" }, tags: ["a", "b"] });
  // The merchant belongs in `parsed`, and must not leak onto the row itself.
  expect(edited).not.toHaveProperty("merchant");
  expect(row).toStrictEqual(untouched);
  expect(applySnapshot(edited, snapshotOf(row, { fields: "all" })).row).toStrictEqual(row);
  // A snapshot taken without "all" holds no account, so the edited one survives the undo.
  expect(applySnapshot(edited, snapshotOf(row)).row.account).toBe("Amex");
});

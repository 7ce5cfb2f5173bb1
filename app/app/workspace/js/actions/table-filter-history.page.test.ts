/*
 * Checks the history of table filter sets, which is kept in localStorage: which sets count as
 * equal, how they are counted and labelled, and what a full storage, a damaged entry or an older
 * saved set leads to. Each test starts with an empty history. `setOf` gives fresh ids to the
 * conditions, so equal sets must be recognised without them.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { NewCondition, TableFilterSet } from "../model/conditions.ts";
import {
  canonicalKey,
  clear,
  getByFrequency,
  getRecent,
  record,
  seedFromLegacy,
} from "./table-filter-history.ts";

beforeEach(() => {
  clear();
  localStorage.removeItem("quib_table_filter_history_seeded");
});

const DINING: NewCondition = {
  field: "category",
  op: "is",
  values: [{ cat: "Dining", sub: "Pizza" }, { cat: "Dining" }],
};
const TAGS: NewCondition = { field: "tag", op: "is", values: ["b", "a", "B"] };
const RANGE: NewCondition = { field: "amount", op: "between", values: [100, 50] };

let lastId = 0;

function setOf(...conditions: NewCondition[]): TableFilterSet {
  return {
    logic: "and",
    conditions: conditions.map((condition) => ({ id: ++lastId, ...condition })),
  };
}

test("the key drops ids and sorts conditions and values, but not amounts", () => {
  // Dining without a subcategory gets a null one and comes first. Tags are sorted by character
  // code, so "B" precedes "a", while 100 and 50 stay as given.
  expect(canonicalKey(setOf(TAGS, DINING, RANGE))).toBe(
    '{"logic":"and","conditions":[' +
      '{"field":"amount","op":"between","values":[100,50]},' +
      '{"field":"category","op":"is","values":[{"cat":"Dining","sub":null},{"cat":"Dining","sub":"Pizza"}]},' +
      '{"field":"tag","op":"is","values":["B","a","b"]}]}',
  );
  expect(canonicalKey(undefined)).toBe("");
});

test("counts equal sets together, and keeps the newest label and copy", () => {
  record(setOf(DINING, TAGS), "first");
  record(setOf(TAGS, DINING), "");
  record(setOf(TAGS, DINING), "last");
  record({ ...setOf(TAGS, DINING), logic: "or" }, "");
  record(setOf(), "nothing");
  // The first three calls share a key and count 3. The "or" set has its own key, and the set
  // without conditions is not recorded.
  const entries = getRecent().toSorted((a, b) => b.count - a.count);
  expect(entries.map(({ label, count }) => [label, count])).toEqual([
    ["last", 3],
    ["", 1],
  ]);
  expect(entries[0]?.filters.conditions.map(({ field }) => field)).toEqual(["tag", "category"]);
});

test("a full storage leaves the history as it was", () => {
  record(setOf(TAGS), "tags");
  const write = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  record(setOf(DINING), "dining");
  write.mockRestore();
  expect(getRecent()).toMatchObject([{ label: "tags", count: 1 }]);
});

test("drops an entry that has an unreadable condition", () => {
  record(setOf(TAGS), "whole");
  record(setOf(DINING), "damaged");
  const key = "quib_table_filter_history";
  const text = localStorage.getItem(key) ?? "";
  // Only the value without a subcategory matches this text. One of two values becomes null, and
  // still the whole entry is dropped.
  localStorage.setItem(key, text.replaceAll('{"cat":"Dining"}', "null"));
  expect(getRecent()).toMatchObject([{ label: "whole" }]);
});

test("takes over the saved set once, and only into an empty history", () => {
  expect(seedFromLegacy(setOf(TAGS), "saved")).toBe(true);
  expect(seedFromLegacy(setOf(DINING), "again")).toBe(false);
  localStorage.removeItem("quib_table_filter_history_seeded");
  // The mark is gone, so this set is refused because the history is not empty.
  expect(seedFromLegacy(setOf(DINING), "late")).toBe(false);
  // The lengths must match too, so the entry stands in just one of the two lists.
  expect([...getRecent(), ...getByFrequency()]).toMatchObject([{ label: "saved" }]);
});

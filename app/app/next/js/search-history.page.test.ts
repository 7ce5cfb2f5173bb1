/*
 * Checks the order, the limit and the per-view memory of stored searches, with localStorage
 * emptied before each test because they share its keys.
 */
import { beforeEach, expect, test } from "vitest";
import { getLastForView, getRecentSearches, recordSearch } from "./search-history.ts";

beforeEach(() => localStorage.clear());

test("keeps each search once, the latest first, and the last one of each view", () => {
  recordSearch("transactions", " Coffee ");
  recordSearch("bills", "rent");
  // The recent list ignores case, so "coffee" ousts "Coffee" there, while Transactions keeps its
  // own spelling.
  recordSearch("home", "coffee");
  recordSearch("home", "  ");
  expect(getRecentSearches(10)).toEqual(["coffee", "rent"]);
  expect(getRecentSearches(1)).toEqual(["coffee"]);
  expect(["transactions", "home", "charts"].map(getLastForView)).toEqual([
    "Coffee",
    "coffee",
    undefined,
  ]);
});

test("remembers the latest twenty", () => {
  // Of 25 searches the oldest 5 drop out, which leaves 6 to 25.
  for (let count = 1; count <= 25; count++) recordSearch("home", `search ${count}`);
  const recent = getRecentSearches(100);
  expect([recent.length, recent[0], recent.at(-1)]).toEqual([20, "search 25", "search 6"]);
});

test.each([
  ['["rent", 5, null, "tea"]', ["rent", "tea"]],
  ['{"0": "rent"}', []],
  ['["rent"', []],
])("reads what it can of the stored list %s", (stored, readable) => {
  // Written past recordSearch, so that the reader meets entries it has to skip or a text it cannot
  // parse.
  localStorage.setItem("quib_next_search_recent", stored);
  expect(getRecentSearches(10)).toEqual(readable);
  recordSearch("home", "bus");
  expect(getRecentSearches(10)).toEqual(["bus", ...readable]);
});

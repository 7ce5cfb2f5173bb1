/*
 * Runs the filter history against the page's storage with a fake clock. Each test feeds it
 * expressions through `use` and reads them back as recent or frequent entries. The history
 * outlives a single test, so it is cleared after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clear, getByFrequency, getRecent, isFreeText, record } from "./filter-history.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  clear();
});

function use(...expressions: (string | undefined)[]): void {
  for (const expression of expressions) {
    // The fake clock stands still by itself. Without this step all uses would fall on one moment,
    // and their order could not be told by time.
    vi.advanceTimersByTime(1);
    record(expression);
  }
}

test("counts an expression again whatever blanks are around it, but not in another case", () => {
  use("rent", "  rent ", "Rent", " ", undefined);
  expect(getRecent()).toMatchObject([
    { expr: "Rent", count: 1 },
    { expr: "rent", count: 2 },
  ]);
});

test("the most used are those beside the most recent, and equally used ones stay newest first", () => {
  // The two newest, e and d, are taken out first, although d was used most. Of the rest, b leads
  // with two uses, and c comes before a because it is newer.
  use("a", "b", "b", "c", "d", "d", "d", "e");
  const both = [getRecent(2), getByFrequency(2)].map((part) => part.map(({ expr }) => expr));
  expect(both).toEqual([
    ["e", "d"],
    ["b", "c", "a"],
  ]);
});

test("free text can be had without the filters beside it, whatever JSON it spells", () => {
  // Only the JSON objects count as filters. "null", "[1]" and "2026" parse too, but to other
  // values, and "{rent" does not parse at all.
  use("2026", '{"mode":"and"}', "[rent]", "null", "[1]", "{}", "{rent");
  const texts = [getRecent(3, isFreeText), getByFrequency(3, isFreeText)];
  expect(texts.map((part) => part.map(({ expr }) => expr))).toEqual([
    ["{rent", "[1]", "null"],
    ["[rent]", "2026"],
  ]);
});

test("the fifty-first drives out the one that was not used for longest", () => {
  // Using f0 again leaves f1 as the oldest, so "new" pushes out f1.
  use(...Array.from({ length: 50 }, (_, index) => `f${index}`), "f0", "new");
  const kept = getRecent(100).map(({ expr }) => expr);
  expect([kept.length, kept.includes("f0"), kept.includes("f1")]).toEqual([50, true, false]);
});

test.each(["{", "{}", "[null, 3]"])("stored as %s it is empty, and begins anew", (stored) => {
  localStorage.setItem("quib_filter_history", stored);
  expect(getRecent()).toEqual([]);
  use("a");
  expect(getRecent()).toMatchObject([{ expr: "a" }]);
});

/*
 * Checks how typed filter text is split into tokens and how the tokens become conditions.
 * `tokenize` is tested alone for quotes and spaces. `parseExpression` runs against one fixed set
 * of dimensions, so the cases differ only in their text.
 */
import { expect, test } from "vitest";
import { parseExpression, tokenize } from "./filter-expression.ts";
import type { DimInfo } from "./predicates.ts";

/**
 * The number 404 among the texts shows that a match returns the option itself: typing `404` gives
 * the number. `_search` has no type, so its text is kept as typed.
 */
const DIMS: Record<string, DimInfo> = {
  _search: {},
  level: { type: "enum", options: ["INFO", "WARN", "ERROR", 404] },
  amount: { type: "number" },
  ts: { type: "date" },
};

test.each([
  ['a:"b c"d  e', ['a:"b c"', "d", "e"]],
  ['ab"cd ef"', ['ab"cd', 'ef"']],
  ['"x y"z "" "open', ["x y", "z", "", '"open']],
  ["a>=\u00A01", ["a>=", "1"]],
])("splits %s", (text, tokens) => expect(tokenize(text)).toEqual(tokens));

test.each<[string, ...[string, string, unknown][]]>([
  ["level:error", ["level", "eq", "ERROR"]],
  ["level:warn,404,x", ["level", "in", ["WARN", 404, "x"]]],
  ['level:"a,b"', ["level", "eq", "a,b"]],
  ['"level:INFO MSG"', ["level", "eq", "INFO MSG"]],
  ["level~a,b", ["level", "contains", "a,b"]],
  ["level: ERROR", ["_search", "contains", "ERROR"]],
  ["constructor:x", ["_search", "contains", "constructor:x"]],
  ['one "two words"', ["_search", "contains", "one"], ["_search", "contains", "two words"]],
  ["amount>=50 amount<abc", ["amount", "gte", 50], ["amount", "lt", "abc"]],
  ["amount:5, amount<=Infinity", ["amount", "in", [5, 0]], ["amount", "lte", "Infinity"]],
  ["ts>2026-04-17", ["ts", "gt", Date.UTC(2026, 3, 17)]],
  ["ts>2026-04-17T10:30", ["ts", "gt", new Date(2026, 3, 17, 10, 30).getTime()]],
  ["ts>2026-04-17T10:30:00+02:00", ["ts", "gt", Date.UTC(2026, 3, 17, 8, 30)]],
  ["ts>2026-02-31 ts>5", ["ts", "gt", "2026-02-31"], ["ts", "gt", "5"]],
  ["level:   "],
])("reads %s", (text, ...conditions) => {
  // A case without conditions, such as `level:` followed by spaces, expects an empty list. In
  // `level: ERROR` the named token is likewise dropped, and the word after it becomes a search.
  const expected = conditions.map(([dim, op, value]) => ({ dim, op, value }));
  expect(parseExpression(text, DIMS, "_search")).toEqual(expected);
});

test("plain words are dropped where there is no dimension for them", () => {
  // The default dimension is absent in the first call and unknown in the second.
  expect([parseExpression("word", DIMS), parseExpression("word", DIMS, "none")]).toEqual([[], []]);
});

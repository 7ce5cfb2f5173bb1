/*
 * Covers the two steps from a note's text to its shape: parsing the block between the fences, then
 * laying its values over what the path gave. Both are plain functions without stored state.
 */
import { expect, test } from "vitest";
import { applyFrontmatterOverride, parseFrontmatter } from "./front-matter.ts";

const read = (lines: string) => parseFrontmatter(`---\n${lines}\n---\n`).frontmatter;

// Only empty lines are cut from the start of a body, so the one holding a space survives. Without
// a closed block the text keeps even its \r\n.
test.each([
  ["\uFEFF\r\n \r\n--- \r\na: 1\r\n---\r\n\r\n \r\nOne\r\nTwo", { a: "1" }, " \nOne\nTwo", 2],
  ["---\n---\nText\n---\nMore", {}, "Text\n---\nMore", 0],
  ["\n---\r\na: 1\r\nText", {}, "\n---\r\na: 1\r\nText", undefined],
  ["Text\n---\na: 1\n---", {}, "Text\n---\na: 1\n---", undefined],
  [" ---\na: 1\n---", {}, " ---\na: 1\n---", undefined],
  [undefined, {}, "", undefined],
])("the block and the body of %j", (text, frontmatter, body, fenceStart) => {
  expect(parseFrontmatter(text)).toEqual({ frontmatter, body, fenceStart });
});

// Quotes count only as a matching pair, and they keep null as text. In "[it's, open]" the
// apostrophe opens a quote that swallows the comma, leaving one item.
test.each([
  ["'Plan'", "Plan"],
  [`"Plan'`, `"Plan'`],
  ["a: b # c  ", "a: b # c"],
  ["'null'", "null"],
  ["NULL", null],
  ["~", null],
  ["", null],
  ["[ ]", []],
  ["[a, 'b, c', #d]", ["a", "b, c", "#d"]],
  ["[a,, b, ]", ["a", "", "b"]],
  ["[it's, open]", ["it's, open"]],
])("the value %s", (text, value) => expect(read(`key : ${text}`)).toEqual({ key: value }));

test("only plain pairs count, and of two the later", () => {
  expect(read("a: 1\n# b: 2\n  c: 3\n- d: 4\ne-f: 5\n1g: 6\na: 7")).toEqual({ a: "7" });
});

// A null value leaves the path's own in place, but an empty list is a value and clears the intent.
test.each([
  ["tags: [#b, a, '', c]", { tags: ["a", "b", "c"] }],
  ["tags: #b", { tags: ["a", "b"] }],
  ["tags:\n  - b\nintent: ~\ntitle: null\nowner: me", {}],
  ["intent: []", { intent: [] }],
  ["intent: kb\nformat: [x, y]", { intent: ["kb"], format: "x,y" }],
  ["title: 'Plan'\ncode: anything", { title: "Plan", code: "anything" }],
])("what %j makes of a path's shape", (lines, changes) => {
  const shape = { intent: ["doc"], format: "markdown", tags: ["a"] };
  expect(applyFrontmatterOverride(shape, read(lines))).toEqual({ ...shape, ...changes });
  // Tags are added to a copy, so the shape passed in must come out unchanged.
  expect(shape.tags).toEqual(["a"]);
});

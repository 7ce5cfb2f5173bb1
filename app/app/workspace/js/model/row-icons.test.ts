/*
 * Checks which source wins when a payment's merchant, icon or glyph is looked up, and what is left
 * when none matches.
 */
import { expect, test } from "vitest";
import { _merchantIconSlug, _merchantName, categoryGlyph } from "./row-icons.ts";

test.each([
  ["the stored merchant", { parsed: { merchant: "Corner Shop" }, desc: "Netflix" }, "Corner Shop"],
  ["the description's", { parsed: { merchant: "" }, desc: "NETFLIX.COM 12" }, "Netflix"],
  ["not the bank text's", { raw: "NETFLIX.COM 12", desc: "Films" }, undefined],
  ["none for an odd row", { parsed: null, desc: { odd: true } }, undefined],
])("a row's merchant is %s", (_, row, name) => {
  expect(_merchantName(row)).toBe(name);
});

// A description that merely contains a known merchant gets no merchant icon, though the test above
// finds a name in the same text. "constructor" would hit an inherited property if a lookup used a
// plain object carelessly.
test.each([
  ["Netflix", "Dining", "Coffee", "netflix"],
  ["PayPal — Netflix", "", "", "netflix"],
  ["NETFLIX.COM 12", "Dining", "Coffee", "sub-coffee"],
  ["Corner Shop", "Kids & Family", "Summer Camp", "cat-kidsfamily"],
  ["", "Dining", "", "cat-dining"],
  ["constructor", "constructor", "constructor", undefined],
])("the icon of %j in %j, %j is %s", (desc, cat, sub, slug) => {
  expect(_merchantIconSlug(desc, cat, sub)).toBe(slug);
});

// The subcategory is looked up first and without regard to its category, so "Dining" under
// Vacation gives "utensils".
test.each([
  ["Vacation", "Dining", "utensils"],
  ["Vacation", "Other", "plane"],
  ["Vacation", "", "plane"],
  ["constructor", "constructor", undefined],
])("the glyph of %j, %j is %s", (cat, sub, glyph) => {
  expect(categoryGlyph(cat, sub)).toBe(glyph);
});

/*
 * Checks which icon a charge gets, using the icon names on disk instead of fetching them. All
 * cases share the category Insurance, so "cat-insurance" means that no merchant was recognised.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { _iconUrl } from "./bill-icons.ts";

const FILE = join(import.meta.dirname, "../../../data/icons/merchants.json");
const NAMES = Object.keys(JSON.parse(readFileSync(FILE, "utf8")));

test.each([
  ["Netflix.com Monthly", "netflix"],
  ["Northern Health Insurance", "cat-insurance"],
  ["EA *Play", "ea"],
  ["PG&E WEB ONLINE", "pge"],
  ["Hulu.com/bill", "hulu"],
  ["PayPal — Etsy", "etsy"],
  ["*** ***", "cat-insurance"],
  ["", undefined],
])("the icon of %j is %s", (desc, slug) => {
  const url = _iconUrl({ desc, cat: "Insurance", sub: "" }, NAMES);
  // For an undefined slug the `&&` yields undefined, so that case expects no address at all.
  expect(url).toBe(slug && `data/icons/merchants/${slug}.svg`);
});

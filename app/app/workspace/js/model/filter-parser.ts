/**
 * Reads a typed filter such as `@dining/coffee #trip $>20 "corner shop"` as conditions: "@" marks a
 * category, "#" a tag and "$" an amount, and all else is text. Quotes let a part hold blanks.
 */

import { leadingNumber } from "#js/lib/text.ts";
import type { AmountCondition, AmountOp, CategoryValue, NewCondition } from "./conditions.ts";

export interface Taxonomy {
  categories?: readonly {
    name: string;
    subcategories?: readonly { name: string }[];
  }[];
}

/** The categories by their names, and by both names with a slash between them. In lower case. */
export interface CategoryLookup {
  categories: ReadonlyMap<string, string>;
  pairs: ReadonlyMap<string, { cat: string; sub: string }>;
}

export type ClassifiedToken =
  | { field: "category"; value: CategoryValue }
  | { field: "tag" | "text"; value: string }
  | Omit<AmountCondition, "id">;

const OPS: Record<string, AmountOp> = { ">": "gt", "<": "lt" };

/** Values of one kind share a condition, but every amount has its own. */
export function parseFilterExpression(expr: unknown, taxonomy?: Taxonomy): NewCondition[] {
  if (typeof expr !== "string") return [];
  const lookup = buildCategoryLookup(taxonomy);
  const categories: CategoryValue[] = [];
  const texts = { tag: [] as string[], text: [] as string[] };
  const amounts: NewCondition[] = [];
  for (const token of tokenize(expr)) {
    const found = classifyToken(token, lookup);
    if (found?.field === "amount") amounts.push(found);
    else if (found?.field === "category") categories.push(found.value);
    else if (found) texts[found.field].push(found.value);
  }
  const all: NewCondition[] = [
    { field: "category", op: "is", values: categories },
    { field: "tag", op: "is", values: texts.tag },
    { field: "text", op: "is", values: texts.text },
    ...amounts,
  ];
  return all.filter(({ values }) => values.length > 0);
}

/** A quote inside a word, or one that is never closed, is an ordinary character. */
export function tokenize(expr: string): string[] {
  const matches = expr.matchAll(/"([^"]*)"|\S+/g);
  return Array.from(matches, ([word, quoted]) => quoted ?? word).filter(Boolean);
}

/** Returns undefined for an unknown category, and for a part that holds nothing but its mark. */
export function classifyToken(token: string, lookup: CategoryLookup): ClassifiedToken | undefined {
  const body = token.slice(1);
  switch (token[0]) {
    case "@": {
      const value = findCategory(body.toLowerCase(), lookup);
      return value && { field: "category", value };
    }
    case "#":
      return body ? { field: "tag", value: body } : undefined;
    case "$":
      return readAmount(body);
    default:
      return { field: "text", value: token };
  }
}

export function buildCategoryLookup(taxonomy?: Taxonomy): CategoryLookup {
  const categories = new Map<string, string>();
  const pairs = new Map<string, { cat: string; sub: string }>();
  for (const { name: cat, subcategories = [] } of taxonomy?.categories ?? []) {
    categories.set(cat.toLowerCase(), cat);
    for (const { name: sub } of subcategories) {
      pairs.set(`${cat}/${sub}`.toLowerCase(), { cat, sub });
    }
  }
  return { categories, pairs };
}

/** An unknown subcategory leaves the category. */
function findCategory(name: string, { categories, pairs }: CategoryLookup) {
  const pair = name.includes("/") ? pairs.get(name) : undefined;
  const cat = categories.get(name.replace(/\/.*/s, ""));
  return pair ?? (cat === undefined ? undefined : { cat });
}

function readAmount(body: string): Omit<AmountCondition, "id"> | undefined {
  const op = OPS[body.charAt(0)] ?? (body.indexOf("-") > 0 ? "between" : "eq");
  const isMarked = op === "gt" || op === "lt";
  const parts = op === "between" ? body.split("-", 2) : [isMarked ? body.slice(1) : body];
  const values = parts.flatMap((part) => leadingNumber(part) ?? []);
  return values.length === parts.length ? { field: "amount", op, values } : undefined;
}

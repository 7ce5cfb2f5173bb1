/** The condition bar's conditions, and how a row is tested against them. */

import { isRecord } from "@quibra/common";
import { textOf } from "#js/lib/records.ts";
import { rememberFor } from "#js/lib/remember.ts";
import { amountOf, catOf, rawOf, subOf, tagsOf } from "#js/row-fields.ts";
import type { WorkspaceRow } from "./rows.ts";

export interface CategoryValue {
  cat: string;
  /** Without a subcategory, the value stands for the whole category. */
  sub?: string | null;
}

/**
 * `field` decides which operators and which type of values are allowed, so checking it narrows the
 * other two.
 */
interface ConditionOf<Field extends string, Op extends string, Value> {
  id: number;
  field: Field;
  op: Op;
  values: Value[];
}

export type IsOp = "is" | "is_not";
export type AmountOp = "gt" | "lt" | "eq" | "between";

export type CategoryCondition = ConditionOf<"category", IsOp, CategoryValue>;
export type TagCondition = ConditionOf<"tag", IsOp, string>;
export type TextCondition = ConditionOf<"text", IsOp, string>;
export type AmountCondition = ConditionOf<"amount", AmountOp, number>;

export type TableFilterCondition =
  CategoryCondition | TagCondition | TextCondition | AmountCondition;

/** A condition that has not been added yet. */
export type NewCondition = WithoutId<TableFilterCondition>;

/**
 * The conditional type applies `Omit` to each member of the union separately. A plain `Omit` on
 * the union would merge the members and lose the tie between a field and its operators and values.
 */
type WithoutId<Condition> = Condition extends TableFilterCondition ? Omit<Condition, "id"> : never;

export interface TableFilterSet {
  logic: "and" | "or";
  conditions: TableFilterCondition[];
}

type RowTest = (row: WorkspaceRow) => boolean;

/**
 * Typed as unknown so that `includes` accepts a stored value that has not been checked yet.
 */
const IS_OPS: readonly unknown[] = ["is", "is_not"];
const AMOUNT_OPS: readonly unknown[] = ["gt", "lt", "eq", "between"];

/** Returns the test of the whole set. Build it once for a walk over many rows. */
export function testOf({ logic, conditions }: TableFilterSet): RowTest {
  const tests = conditions.map(conditionTest);
  // Needed for "or": `some` on an empty list is false, so a set without conditions would hide
  // every row.
  if (tests.length === 0) return () => true;
  return logic === "and"
    ? (row) => tests.every((test) => test(row))
    : (row) => tests.some((test) => test(row));
}

export function withoutCategories(set: TableFilterSet): TableFilterSet {
  return { ...set, conditions: set.conditions.filter(({ field }) => field !== "category") };
}

export function hasCategoryCondition({ conditions }: TableFilterSet): boolean {
  return conditions.some(({ field }) => field === "category");
}

/** Returns what a list of categories knows the value by: the category or, after a tab, both. */
export function categoryKey({ cat, sub }: CategoryValue): string {
  return sub ? `${cat}\t${sub}` : cat;
}

/**
 * Reverses `categoryKey`. Only the first tab separates, so a subcategory may hold tabs itself, but
 * a category name must not. A key without a tab gives a null `sub`, which stands for the whole
 * category.
 */
export function categoryOfKey(key: string): CategoryValue {
  const [cat = "", ...sub] = key.split("\t");
  return { cat, sub: sub.length > 0 ? sub.join("\t") : null };
}

/** Reads a stored set. Conditions of the wrong shape are dropped. */
export function parseFilterSet(stored: unknown): TableFilterSet | undefined {
  if (!isRecord(stored) || !Array.isArray(stored.conditions)) return undefined;
  return {
    logic: stored.logic === "or" ? "or" : "and",
    conditions: stored.conditions.flatMap((condition) => parseCondition(condition) ?? []),
  };
}

/**
 * Also decides for the undo history whether a stored filter entry is usable, so a stricter check
 * here drops such entries too. The result is a new object with just the four known fields.
 */
export function parseCondition(stored: unknown): TableFilterCondition | undefined {
  if (!isRecord(stored) || !Array.isArray(stored.values)) return undefined;
  const { id, field, op, values } = stored;
  if (typeof id !== "number" || !Number.isSafeInteger(id)) return undefined;
  // `every` is true for an empty list, so a condition without values is accepted as well.
  const isWhole = (isValue: (value: unknown) => boolean, ops: readonly unknown[]) =>
    ops.includes(op) && values.every(isValue);
  const isKnown =
    (field === "category" && isWhole(isCategoryValue, IS_OPS)) ||
    ((field === "tag" || field === "text") && isWhole(isText, IS_OPS)) ||
    (field === "amount" && isWhole(Number.isFinite, AMOUNT_OPS));
  // The cast is sound only because `isKnown` has checked the operator and the values against this
  // very field.
  return isKnown ? ({ id, field, op, values } as TableFilterCondition) : undefined;
}

function isText(value: unknown): boolean {
  return typeof value === "string";
}

function isCategoryValue(value: unknown): boolean {
  // A `sub` that is absent or null is valid; any other value must be text.
  return isRecord(value) && isText(value.cat) && isText(value.sub ?? "");
}

/** A condition without values passes every row. */
function conditionTest(condition: TableFilterCondition): RowTest {
  // This must come before the operator is looked at, or "is" without values would match no row. In
  // an "or" set, such a condition lets every row through.
  if (condition.values.length === 0) return () => true;
  if (condition.field === "amount") return amountTest(condition);
  const matches = matchOf(condition);
  // "Is not" negates the whole match, so a row passes only if none of the values fits it.
  return condition.op === "is" ? matches : (row) => !matches(row);
}

function matchOf(condition: CategoryCondition | TagCondition | TextCondition): RowTest {
  switch (condition.field) {
    case "category":
      return (row) => condition.values.some((value) => isInCategory(row, value));
    case "tag":
      return (row) => tagsOf(row).some((tag) => condition.values.includes(tag));
    case "text": {
      const wanted = condition.values.map((value) => value.toLowerCase());
      // The wanted texts are put in lower case once, outside the row test, because `describedText`
      // is in lower case too.
      return (row) => wanted.some((text) => describedText(row).includes(text));
    }
  }
}

/** Groups as the pivot does: a row without a category is "Uncategorized", one without a subcategory "Other". */
function isInCategory(row: WorkspaceRow, { cat, sub }: CategoryValue): boolean {
  if ((catOf(row) || "Uncategorized") !== cat) return false;
  // "Other" finds the rows without a subcategory as well as those whose subcategory has that name.
  return !sub || (subOf(row) || "Other") === sub;
}

/**
 * The description and the raw text are joined by a blank, so a search can run across both: "Corner
 * Shop" and "POS 1" are found by "shop pos".
 */
const describedText = rememberFor((row: WorkspaceRow) =>
  `${textOf(row.desc)} ${rawOf(row)}`.toLowerCase(),
);

function amountTest({ op, values }: AmountCondition): RowTest {
  // Comparisons with NaN are false, so a missing first value would match nothing.
  const [first = Number.NaN, second] = values;
  // The sign is ignored: -150 and 150 are both greater than 100.
  const size = (row: WorkspaceRow) => Math.abs(amountOf(row));
  switch (op) {
    case "gt":
      return (row) => size(row) > first;
    case "lt":
      return (row) => size(row) < first;
    case "eq":
      // Half a cent of leeway absorbs fractions of a cent and floating-point noise.
      return (row) => Math.abs(size(row) - first) < 0.005;
    case "between": {
      if (second === undefined) return () => false;
      // The ends may come in either order, so 50 and 20 mean 20 to 50, both included.
      const [least, most] = [Math.min(first, second), Math.max(first, second)];
      return (row) => size(row) >= least && size(row) <= most;
    }
  }
}

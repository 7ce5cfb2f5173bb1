/** Defines filter conditions and the dimensions they refer to, and evaluates them against rows. */

import { fieldOf, isPresent } from "../lib/records.ts";

const OPS = ["eq", "ne", "in", "nin", "contains", "gt", "gte", "lt", "lte", "between"] as const;

export type FilterOp = (typeof OPS)[number];

export const VALID_OPS: ReadonlySet<string> = new Set(OPS);

export interface Condition {
  /** The name of a dimension, or else of a field of the rows. */
  dim: string;
  op: FilterOp;
  /** The operand. It is a list for "in" and "nin", and `[low, high]` for "between". */
  value?: unknown;
}

export interface FilterPredicate extends Condition {
  id: string;
  /**
   * A locked condition belongs to the view. It always applies, and the user cannot see or remove
   * it.
   */
  locked?: boolean;
}

export type PickerKind = "category" | "tag" | "enum" | "amount" | "text";

/** What the category picker needs of a category. */
export interface CategoryBranch {
  label: string;
  color?: string;
  subs?: readonly { label: string }[];
}

/** What the widgets know of a dimension. */
export interface DimInfo {
  label?: string;
  type?: "enum" | "string" | "number" | "date" | "cat-tree" | "tag-list";
  /** The values to choose from. Only the add-filter menu supports the function form. */
  options?: readonly unknown[] | (() => readonly unknown[]);
  /** Overrides the picker that `type` implies. */
  picker?: PickerKind;
  /** The dimension that a category picker uses for conditions on subcategories. */
  subDim?: string;
  icon?: string;
  /** Hides the dimension from the add-filter menu. */
  hidden?: boolean;
  formatValue?(value: unknown, predicate: Condition): string;
  tree?: readonly CategoryBranch[];
}

export interface FilterDim<Row = unknown> extends DimInfo {
  /** Returns the row's value. Defaults to the field with the dimension's name. */
  accessor?(row: Row): unknown;
  /** Makes "ne" the opposite of "contains", for long texts of which users type only a part. */
  excludesByPart?: boolean;
  /** Replaces the built-in operators, for a dimension in which a row has several values. */
  test?(row: Row, predicate: Condition): boolean;
}

export type FilterDims<Row = unknown> = Readonly<Record<string, FilterDim<Row>>>;

/** Looks up own properties only, because users can type a name such as "constructor". */
export function dimOf<Dim>(dims: Readonly<Record<string, Dim>>, name: string): Dim | undefined {
  return Object.hasOwn(dims, name) ? dims[name] : undefined;
}

export function dimLabel(name: string, dim: DimInfo | null | undefined): string {
  return dim?.label || name;
}

export function evaluatePredicate<Row>(
  row: Row,
  predicate: Condition | null | undefined,
  dims: FilterDims<Row> = {},
): boolean {
  return !predicate?.dim || rowTest(predicate, dims)(row);
}

/** Compiles the condition into a row test, so that its setup runs once instead of once per row. */
export function rowTest<Row>(predicate: Condition, dims: FilterDims<Row>): (row: Row) => boolean {
  const { test, accessor, excludesByPart } = dimOf(dims, predicate.dim) ?? {};
  if (test) return (row) => test(row, predicate);
  const holds =
    excludesByPart && predicate.op === "ne"
      ? not(valueTest({ ...predicate, op: "contains" }))
      : valueTest(predicate);
  return (row) => holds(accessor ? accessor(row) : fieldOf(row, predicate.dim));
}

type ValueTest = (value: unknown) => boolean;

function valueTest({ op, value: operand }: Condition): ValueTest {
  const list: unknown[] | undefined = Array.isArray(operand) ? operand : undefined;
  const members = new Set(list);
  switch (op) {
    case "eq":
      return (value) => !list && value === operand;
    case "ne":
      return (value) => !!list || value !== operand;
    case "in":
      return (value) => members.has(value);
    case "nin":
      return (value) => !!list && !members.has(value);
    case "contains": {
      const piece = String(operand ?? "").toLowerCase();
      return (value) => isPresent(value) && String(value).toLowerCase().includes(piece);
    }
    case "gt":
      return ordering(operand, (value, bound) => value > bound);
    case "gte":
      return ordering(operand, (value, bound) => value >= bound);
    case "lt":
      return ordering(operand, (value, bound) => value < bound);
    case "lte":
      return ordering(operand, (value, bound) => value <= bound);
    case "between": {
      const reachesLow = ordering(list?.[0], (value, low) => value >= low);
      const staysUnderHigh = ordering(list?.[1], (value, high) => value <= high);
      return (value) => reachesLow(value) && staysUnderHigh(value);
    }
    default:
      return () => true;
  }
}

function not(holds: ValueTest): ValueTest {
  return (value) => !holds(value);
}

/** Uses JavaScript's own comparison: two strings compare by character, anything else as numbers. */
function ordering(bound: unknown, holds: (value: number, bound: number) => boolean): ValueTest {
  return (value) => isPresent(value) && holds(value as number, bound as number);
}

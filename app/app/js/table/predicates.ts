/** The conditions of a filter, the dimensions of a row that they ask about, and when one holds. */

import { fieldOf, isPresent } from "../lib/records.ts";

const OPS = ["eq", "ne", "in", "nin", "contains", "gt", "gte", "lt", "lte", "between"] as const;

export type FilterOp = (typeof OPS)[number];

export const VALID_OPS: ReadonlySet<string> = new Set(OPS);

export interface Condition {
  /** The name of a dimension, or else of a field of the rows. */
  dim: string;
  op: FilterOp;
  /** A list for "in" and "nin", the low and the high end for "between". */
  value?: unknown;
}

export interface FilterPredicate extends Condition {
  id: string;
  /** A view's own condition: it always holds, and the user neither sees nor removes it. */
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
  /** The values to choose from. Only the add-filter menu asks a function for them. */
  options?: readonly unknown[] | (() => readonly unknown[]);
  /** Where the type does not tell the picker that is wanted. */
  picker?: PickerKind;
  /** The dimension that takes the subcategories of a category picker. */
  subDim?: string;
  icon?: string;
  /** Left out of the add-filter menu. */
  hidden?: boolean;
  formatValue?(value: unknown, predicate: Condition): string;
  tree?: readonly CategoryBranch[];
}

export interface FilterDim<Row = unknown> extends DimInfo {
  /** The row's value, where it is not the field of the dimension's name. */
  accessor?(row: Row): unknown;
  /** Makes "ne" the opposite of "contains", for long texts of which users type only a part. */
  excludesByPart?: boolean;
  /** Decides in the operators' stead, for a dimension in which a row has several values. */
  test?(row: Row, predicate: Condition): boolean;
}

export type FilterDims<Row = unknown> = Readonly<Record<string, FilterDim<Row>>>;

/** Names come from typed text too, and "constructor" is no dimension. */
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

/** The condition as a test of rows, with all that is the same for each of them done once. */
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

/** The language's own order is meant: two texts by their characters, all else as numbers. */
function ordering(bound: unknown, holds: (value: number, bound: number) => boolean): ValueTest {
  return (value) => isPresent(value) && holds(value as number, bound as number);
}

/**
 * Evaluates the predicates of `findTransactions`. Unlike the table's filters they compare loosely,
 * because a model often sends a number as text.
 */

import { isRecord } from "@quibra/common";
import { fieldOf } from "../lib/records.ts";

type Operator = (field: unknown, value: unknown) => boolean;

// biome-ignore lint/suspicious/noDoubleEquals: the loose comparison is the purpose
const looselyEquals: Operator = (field, value) => field == value;

const lowerText = (value: unknown) => String(value || "").toLowerCase();

const OPERATORS = new Map<unknown, Operator>([
  ["eq", looselyEquals],
  ["ne", (field, value) => !looselyEquals(field, value)],
  ["in", (field, value) => Array.isArray(value) && value.includes(field)],
  ["nin", (field, value) => Array.isArray(value) && !value.includes(field)],
  ["contains", (field, value) => lowerText(field).includes(lowerText(value))],
  ["gt", (field, value) => Number(field) > Number(value)],
  ["gte", (field, value) => Number(field) >= Number(value)],
  ["lt", (field, value) => Number(field) < Number(value)],
  ["lte", (field, value) => Number(field) <= Number(value)],
  [
    "between",
    (field, value) =>
      Array.isArray(value) &&
      Number(field) >= Number(value[0]) &&
      Number(field) <= Number(value[1]),
  ],
]);

/** Returns the rows for which every predicate holds. Anything but a list matches no row. */
export function matchingRows<Row extends object>(rows: readonly Row[], predicates: unknown): Row[] {
  if (!Array.isArray(predicates)) return [];
  const tests = predicates.map(testFor);
  return rows.filter((row) => tests.every((test) => test(row)));
}

function testFor(predicate: unknown): (row: object) => boolean {
  const { dim, op, value } = isRecord(predicate) ? predicate : ({} as Record<string, unknown>);
  const holds = OPERATORS.get(op);
  if (!holds) return () => false;
  const read = (row: object) =>
    typeof dim === "string" && Object.hasOwn(row, dim) ? fieldOf(row, dim) : undefined;
  return (row) => holds(read(row), value);
}

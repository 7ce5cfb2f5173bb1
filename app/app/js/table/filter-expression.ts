/** Parses typed filter conditions: `level:warn,error scope~bank amount>=50 "two words"`. */

import { type Condition, type DimInfo, dimOf, type FilterOp } from "./predicates.ts";

type Dims = Readonly<Record<string, DimInfo>>;

const OPERATORS: Record<string, FilterOp> = {
  ":": "eq",
  "~": "contains",
  ">": "gt",
  ">=": "gte",
  "<": "lt",
  "<=": "lte",
};

/** Matches a name with an operator and a value, a quoted phrase (captured unquoted), or a word. */
const TOKEN = /[\w.-]+(?:[<>]=?|[~:])(?:"[^"]*"|\S*)|"([^"]*)"|\S+/g;
const NAMED = /^([\w.-]+)([<>]=?|[~:])(.*)$/s;
const ISO_DATE = /^(\d{4}(?:-\d\d){0,2})(?:T\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:?\d\d)?)?$/;

/** Parses the text, skipping unusable tokens. Plain words search `defaultDim`. */
export function parseExpression(text: string, dims: Dims = {}, defaultDim?: string): Condition[] {
  return tokenize(text).flatMap((token) => parseToken(token, dims, defaultDim) ?? []);
}

export function tokenize(text: string): string[] {
  return [...text.matchAll(TOKEN)].map(([token, quoted]) => quoted ?? token);
}

export function parseToken(token: string, dims: Dims = {}, defaultDim?: string): Condition | null {
  const [, name = "", operator = "", raw = ""] = NAMED.exec(token) ?? [];
  const dim = dimOf(dims, name);
  const op = OPERATORS[operator];
  if (!dim || !op) {
    if (!defaultDim || !dimOf(dims, defaultDim)) return null;
    return { dim: defaultDim, op: "contains", value: token };
  }
  if (raw === "") return null;
  const read = (text: string) => coerce(isQuoted(text) ? text.slice(1, -1) : text, dim);
  if (op === "eq" && !isQuoted(raw) && raw.includes(",")) {
    return { dim: name, op: "in", value: raw.split(",").map(read) };
  }
  return { dim: name, op, value: read(raw) };
}

/**
 * Converts the text to a number or a timestamp if the dimension's type needs one, and returns
 * undefined if that fails. For other types it returns the text.
 */
export function coerceForDim(text: string, { type }: DimInfo): number | string | undefined {
  if (type !== "number" && type !== "date") return text;
  const number = type === "number" ? Number(text) : readInstant(text);
  return Number.isFinite(number) ? number : undefined;
}

function coerce(text: string, dim: DimInfo): unknown {
  const options = dim.type === "enum" && Array.isArray(dim.options) ? dim.options : [];
  const index = options.findIndex((option) => String(option).toLowerCase() === text.toLowerCase());
  return index >= 0 ? options[index] : (coerceForDim(text, dim) ?? text);
}

/**
 * Parses an ISO date to epoch milliseconds, or NaN. A date without a time is midnight UTC; a time
 * without a zone is local.
 */
function readInstant(text: string): number {
  const [, day] = ISO_DATE.exec(text) ?? [];
  // The browser would read the 31st of February as a day in March.
  const exists = day && new Date(day).toJSON()?.startsWith(day);
  return exists ? Date.parse(text) : Number.NaN;
}

function isQuoted(text: string): boolean {
  return text.length >= 2 && text.startsWith('"') && text.endsWith('"');
}

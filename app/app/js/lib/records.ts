/** Returns a copy of the record with `fields` merged in. A field set to undefined is removed. */
export function withFields<T extends object>(record: T, fields: NoInfer<Partial<T>>): T {
  const merged = { ...record, ...fields };
  for (const name of Object.keys(fields) as (keyof T)[]) {
    if (fields[name] === undefined) delete merged[name];
  }
  return merged;
}

/** Reads a field of a value of unknown shape. Returns undefined for null or undefined. */
export function fieldOf(record: unknown, name: string): unknown {
  return (record as Record<string, unknown> | null | undefined)?.[name];
}

/** Returns false only for null and undefined, so 0, false and "" count as present. */
export function isPresent<T>(value: T): value is NonNullable<T> {
  return value !== null && value !== undefined;
}

/** Reads a stored value as text. A number gives its digits, and any other non-string gives "". */
export function textOf(value: unknown): string {
  if (typeof value === "string") return value;
  return Number.isFinite(value) ? String(value) : "";
}

/** Returns the strings in a stored list, or `[]` if the value is not a list. */
export function textsOf(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((item) => typeof item === "string") : [];
}

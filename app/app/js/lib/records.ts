/** A copy of the record with the fields laid over it; one that is named without a value goes. */
export function withFields<T extends object>(record: T, fields: NoInfer<Partial<T>>): T {
  const merged = { ...record, ...fields };
  for (const name of Object.keys(fields) as (keyof T)[]) {
    if (fields[name] === undefined) delete merged[name];
  }
  return merged;
}

/** A field of a record whose shape only the caller's caller knows; absent where the record is. */
export function fieldOf(record: unknown, name: string): unknown {
  return (record as Record<string, unknown> | null | undefined)?.[name];
}

/** Neither null nor absent. 0, false and the empty text are present. */
export function isPresent<T>(value: T): value is NonNullable<T> {
  return value !== null && value !== undefined;
}

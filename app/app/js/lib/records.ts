/** A copy of the record with the fields laid over it; one that is named without a value goes. */
export function withFields<T extends object>(record: T, fields: Partial<T>): T {
  const merged = { ...record, ...fields };
  for (const name of Object.keys(fields) as (keyof T)[]) {
    if (fields[name] === undefined) delete merged[name];
  }
  return merged;
}

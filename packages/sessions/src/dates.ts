/** A date or a date with a time. `Date.parse` alone would also accept texts such as "Cafe 12". */
const ISO_DATE = /^\d{4}-\d{2}-\d{2}(T|$)/;

/** Returns milliseconds since 1970, or NaN for text that is no ISO 8601 date and for null. */
export function timeOf(date: string | number | null): number {
  if (typeof date === "number") return date;
  return date !== null && ISO_DATE.test(date) ? Date.parse(date) : Number.NaN;
}

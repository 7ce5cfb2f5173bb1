/**
 * Helpers for calendar days. "YYYY-MM-DD" names the same day in every time zone, so it is parsed as
 * local midnight.
 */

export const DAY_MS = 86_400_000;

const DAY_TEXT = /^\d{4}-\d{2}-\d{2}$/;

/**
 * Parses "YYYY-MM-DD" as local midnight and passes any other value to `new Date`. Returns undefined
 * for an empty or invalid value.
 */
export function parseDate(value: unknown): Date | undefined {
  if (!value) return undefined;
  const isDay = typeof value === "string" && DAY_TEXT.test(value);
  const date = new Date(isDay ? `${value}T00:00:00` : (value as string));
  return Number.isNaN(date.getTime()) ? undefined : date;
}

/** Returns the "YYYY-MM-DD" that a stored date begins with. The value is not validated. */
export function dayPart(value: unknown): string {
  return String(value ?? "").slice(0, 10);
}

/** Returns the local calendar day of `date` as "YYYY-MM-DD". */
export function dayText(date: Date): string {
  return dayPart(new Date(dayNumber(date) * DAY_MS).toISOString());
}

/**
 * Returns a formatter for days in the user's locale. The formatter stays correct if the machine's
 * time zone changes.
 */
export function dayFormat(options: Intl.DateTimeFormatOptions): (date: Date) => string {
  const { format } = new Intl.DateTimeFormat(undefined, { ...options, timeZone: "UTC" });
  return (date) => format(dayNumber(date) * DAY_MS);
}

/** Returns a new date `days` later, at the same local time. */
export function addDays(date: Date, days: number): Date {
  const moved = new Date(date);
  moved.setDate(date.getDate() + days);
  return moved;
}

/** Counts calendar days, so a change to or from daylight saving time does not affect the result. */
export function daysBetween(from: Date, to: Date): number {
  return dayNumber(to) - dayNumber(from);
}

/** Counts month boundaries: from January 31 to February 1 is one month. */
export function monthsBetween(from: Date, to: Date): number {
  return 12 * (to.getFullYear() - from.getFullYear()) + to.getMonth() - from.getMonth();
}

function dayNumber(date: Date): number {
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS;
}

/**
 * Helpers for calendar days. "YYYY-MM-DD" names the same day in every time zone, so it is parsed as
 * local midnight.
 */

export const DAY_MS = 86_400_000;

const US_MONTHS = "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec".split(" ");

const DAY_TEXT = /^\d{4}-\d{2}-\d{2}$/;

/**
 * Parses "YYYY-MM-DD" as local midnight and passes any other value to `new Date`. Returns undefined
 * for an empty or invalid value, and for a year that "YYYY" cannot hold.
 */
export function parseDate(value: unknown): Date | undefined {
  if (!value) return undefined;
  const isDay = typeof value === "string" && DAY_TEXT.test(value);
  const date = new Date(isDay ? `${value}T00:00:00` : (value as string));
  const year = date.getFullYear();
  return year >= 0 && year <= 9999 ? date : undefined;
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
 * Returns a formatter for days, in the user's language unless another is given. The formatter stays
 * correct if the machine's time zone changes.
 */
export function dayFormat(
  options: Intl.DateTimeFormatOptions,
  language?: string,
): (date: Date) => string {
  const { format } = new Intl.DateTimeFormat(language, { ...options, timeZone: "UTC" });
  return (date) => format(dayNumber(date) * DAY_MS);
}

/** Returns "Mar 4", or "Mar 4, 2021" outside the year of `now`, or "" for an unreadable date. */
export function shortDate(value: unknown, now = new Date()): string {
  const date = parseDate(value);
  if (!date) return "";
  const day = `${US_MONTHS[date.getMonth()]} ${date.getDate()}`;
  return date.getFullYear() === now.getFullYear() ? day : `${day}, ${date.getFullYear()}`;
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

/** Returns 23:59:59 local time on the day of `date`. */
export function endOfDay(date: Date): Date {
  return new Date(new Date(date).setHours(23, 59, 59, 0));
}

/** Returns the ends of the `count` days that end with the day of `date`, oldest first. */
export function lastDayEnds(count: number, date: Date): Date[] {
  return Array.from({ length: count }, (_, index) => endOfDay(addDays(date, index + 1 - count)));
}

/** Returns local midnight on the first of the month of `date`, or of the month `offset` later. */
export function startOfMonth(date: Date, offset = 0): Date {
  return localDay(date.getFullYear(), date.getMonth() + offset, 1);
}

/** Returns 23:59:59 on the last day of the month of `date`, or of the month `offset` later. */
export function endOfMonth(date: Date, offset = 0): Date {
  return endOfDay(localDay(date.getFullYear(), date.getMonth() + offset + 1, 0));
}

/** Returns the local calendar month of `date` as "YYYY-MM". */
export function monthText(date: Date): string {
  return dayText(date).slice(0, 7);
}

/** Returns the starts of the `count` months that end with the month of `date`, oldest first. */
export function lastMonths(count: number, date: Date): Date[] {
  return Array.from({ length: count }, (_, index) => startOfMonth(date, index + 1 - count));
}

// `new Date(year, …)` and `Date.UTC` would turn the years 0 to 99 into 1900 to 1999, so the two
// functions below set the year afterwards.

function localDay(year: number, month: number, day: number): Date {
  const date = new Date(2000, 0, 1);
  date.setFullYear(year, month, day);
  return date;
}

function dayNumber(date: Date): number {
  return new Date(0).setUTCFullYear(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS;
}

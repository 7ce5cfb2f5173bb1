/** Calendar days. "YYYY-MM-DD" names a day wherever the user is, so it is read as local midnight. */

export const DAY_MS = 86_400_000;

const DAY_TEXT = /^\d{4}-\d{2}-\d{2}$/;

/** Whatever is not such a text is left to the platform. Nothing for what is empty or unreadable. */
export function parseDate(value: unknown): Date | undefined {
  if (!value) return undefined;
  const isDay = typeof value === "string" && DAY_TEXT.test(value);
  const date = new Date(isDay ? `${value}T00:00:00` : (value as string));
  return Number.isNaN(date.getTime()) ? undefined : date;
}

/** The "YYYY-MM-DD" that a stored date begins with. */
export function dayPart(value: unknown): string {
  return String(value ?? "").slice(0, 10);
}

/** The day of the moment, as "YYYY-MM-DD". */
export function dayText(date: Date): string {
  return dayPart(new Date(dayNumber(date) * DAY_MS).toISOString());
}

/** Writes days in the user's language. It stays right when the machine changes its time zone. */
export function dayFormat(options: Intl.DateTimeFormatOptions): (date: Date) => string {
  const { format } = new Intl.DateTimeFormat(undefined, { ...options, timeZone: "UTC" });
  return (date) => format(dayNumber(date) * DAY_MS);
}

/** The same time of day, so many days later. */
export function addDays(date: Date, days: number): Date {
  const moved = new Date(date);
  moved.setDate(date.getDate() + days);
  return moved;
}

/** By the calendar: a day on which the clocks change counts as one like any other. */
export function daysBetween(from: Date, to: Date): number {
  return dayNumber(to) - dayNumber(from);
}

/** How often the month has changed. */
export function monthsBetween(from: Date, to: Date): number {
  return 12 * (to.getFullYear() - from.getFullYear()) + to.getMonth() - from.getMonth();
}

function dayNumber(date: Date): number {
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS;
}

/** Says how long ago a calendar day was. Days are "YYYY-MM-DD" texts and count from local noon. */

import { parseDate, shortDate } from "./days.ts";

const HOUR_MS = 3_600_000;

/** Returns "just now", "5 hours ago", "1 day ago" or "6 days ago", and after that "Mar 5". */
export function relativeTime(day: string, now: Date): string {
  return describeAge(day, now, (hours, days) => {
    if (hours < 1) return "just now";
    if (hours < 24) return `${hours} hours ago`;
    if (days === 1) return "1 day ago";
    return days < 7 ? `${days} days ago` : undefined;
  });
}

/** Returns "today", "yesterday" or up to "29d ago", and after that "Mar 5". */
export function shortRelativeTime(day: string, now: Date): string {
  return describeAge(day, now, (hours, days) => {
    if (hours < 24) return "today";
    if (days === 1) return "yesterday";
    return days < 30 ? `${days}d ago` : undefined;
  });
}

/** Returns "" for an unreadable day, and the date itself if `words` has nothing for its age. */
function describeAge(
  day: string,
  now: Date,
  words: (hours: number, days: number) => string | undefined,
): string {
  const noon = parseDate(day);
  if (!noon) return "";
  noon.setHours(12, 0, 0, 0);
  const hours = Math.round((now.getTime() - noon.getTime()) / HOUR_MS);
  // `shortDate` leaves out the year when it is given a moment of the same year.
  return words(hours, Math.round(hours / 24)) ?? shortDate(day, noon);
}

/** How many examples the user can still send one by one today. The day is that of UTC. */

import { readPref, writePref } from "#js/lib/prefs.ts";
import { leadingNumber, plural } from "#js/lib/text.ts";

export const DAILY_LIMIT = 50;

const COUNT_KEY = "quib_training_submitted_count";
const DATE_KEY = "quib_training_submitted_date";

/** Returns how many were sent today, including those that failed. A new day starts at 0. */
export function getDailyCount(): number {
  const today = new Date().toISOString().slice(0, 10);
  if (readPref(DATE_KEY) !== today) {
    writePref(DATE_KEY, today);
    writePref(COUNT_KEY, "0");
  }
  return leadingNumber(readPref(COUNT_KEY) ?? "") ?? 0;
}

export function countSubmission(): void {
  writePref(COUNT_KEY, String(getDailyCount() + 1));
}

/** Returns "3 submissions left today". */
export function allowanceText(): string {
  return `${plural(DAILY_LIMIT - getDailyCount(), "submission")} left today`;
}

/** How the workspace writes dates and amounts: in English, whatever the user's language is. */

import { dayFormat, parseDate } from "#js/lib/days.ts";
import { formatMoney } from "#js/lib/money.ts";

export const LANGUAGE = "en-US";

const formatDay = dayFormat({ month: "short", day: "numeric", year: "2-digit" }, LANGUAGE);

/** Returns "Jan 5". */
export const fmtDay = dayFormat({ month: "short", day: "numeric" }, LANGUAGE);

/** Returns "Jan 5, 24" for "2024-01-05", and "Invalid Date" for text that is no date. */
export function fmtDate(dateStr: string): string {
  const date = parseDate(dateStr);
  return date ? formatDay(date) : "Invalid Date";
}

/** Returns "+$42.00" or "−$1,234.50". The sign is that of the exact amount, also for "−$0.00". */
export function fmtAmt(a: number): string {
  return `${a < 0 ? "−" : "+"}${formatMoney(a, { sign: "none", language: LANGUAGE })}`;
}

/** Returns "$950", "$1K", "$2M" or "$3B", without a sign. */
export function fmtCompact(v: number): string {
  return formatMoney(v, { sign: "none", form: "compact" });
}

/** Returns "$1,235" or "−$1,235". */
export function fmtWhole(amount: number): string {
  const whole = Math.sign(amount) * Math.round(Math.abs(amount));
  return formatMoney(whole, { form: "whole", language: LANGUAGE });
}

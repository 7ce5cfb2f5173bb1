/** Dates and amounts as the list's cells show them. */

import { dayFormat, daysBetween, parseDate } from "#js/lib/days.ts";
import { h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";

const WEEKDAY = dayFormat({ weekday: "short" });
const DAY = dayFormat({ month: "short", day: "numeric" });
const DAY_OF_YEAR = dayFormat({ month: "short", day: "numeric", year: "numeric" });

/** Further from today, a day needs its year. */
const HALF_A_YEAR = 180;

/** The nearer the day, the less is said of it. What is no date is shown as it is. */
export function formatDate(value: unknown): string {
  const date = parseDate(value);
  if (!date) return String(value || "");
  const days = daysBetween(new Date(), date);
  if (days === 0) return "Today";
  if (days === -1) return "Yesterday";
  if (days < 0 && days > -7) return WEEKDAY(date);
  return (Math.abs(days) > HALF_A_YEAR ? DAY_OF_YEAR : DAY)(date);
}

/** What is no number is shown as it is. */
export function formatAmount(value: unknown): HTMLElement | string {
  const text = String(value ?? "");
  const amount = Number(text);
  if (text === "" || Number.isNaN(amount)) return text;
  return h("span", { class: `txn-amount ${toneOf(amount)}` }, formatMoney(amount));
}

/** The class that colours money going out, or coming in. */
export function toneOf(amount: number): string {
  return amount < 0 ? "txn-amount--debit" : "txn-amount--credit";
}

export function mutedDash(): HTMLElement {
  return h("span", { class: "txn-muted" }, "—");
}

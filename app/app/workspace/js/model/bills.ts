/** The recurring charges among the rows: what they cost in a month, and when the next one is due. */

import { findBills } from "#js/bill-figures.ts";
import type { PriceChange, RecurringInfo } from "#js/classify/recurring.ts";
import { addDays, daysBetween, parseDate } from "#js/lib/days.ts";
import { textOf } from "#js/lib/records.ts";
import { amountOf, catOf, subOf } from "#js/row-fields.ts";
import type { Transaction } from "#js/store.ts";
import { fmtDay } from "./formats.ts";

export interface BillEntry extends Pick<RecurringInfo, "frequency" | "lastSeen" | "intervalDays"> {
  desc: string;
  /** Of one charge, without a sign. */
  amount: number;
  monthlyAmount: number;
  cat: string;
  sub: string;
  priceChange: PriceChange | undefined;
}

export interface BillGroup {
  title: string;
  bills: BillEntry[];
}

/** How many charges of each frequency fall in a month. Irregular charges are no bills. */
const FREQ_MONTHLY: Readonly<Record<RecurringInfo["frequency"], number>> = {
  weekly: 4.33,
  biweekly: 2.17,
  monthly: 1,
  bimonthly: 0.5,
  quarterly: 0.333,
  semiannual: 0.167,
  annual: 0.0833,
  irregular: 0,
};

const OTHER = "Other Recurring";

const GROUP_CATS: readonly [title: string, cats: readonly string[]][] = [
  ["Subscriptions", ["Entertainment", "Subscriptions", "Shopping", "Software", "Streaming"]],
  ["Utilities", ["Utilities", "Phone", "Internet", "Insurance"]],
  [OTHER, []],
];

/** Returns the bills, most expensive first. Pass the rows newest first, as the store lists them. */
export function _buildBills(
  data: readonly Transaction[],
  priceChanges: readonly PriceChange[],
): BillEntry[] {
  return findBills(data, ({ frequency }) => frequency !== "irregular")
    .map(({ info: { frequency, lastSeen, intervalDays }, charges }) => {
      const oldest: Partial<Transaction> = charges.at(-1) ?? {};
      const desc = textOf(oldest.desc);
      const amount = Math.abs(amountOf(oldest));
      const isSame = (change: PriceChange) => change.desc.toLowerCase() === desc.toLowerCase();
      return {
        desc,
        amount,
        monthlyAmount: amount * FREQ_MONTHLY[frequency],
        frequency,
        cat: catOf(oldest) || "Other",
        sub: subOf(oldest),
        lastSeen,
        intervalDays,
        priceChange: priceChanges.find(isSame),
      };
    })
    .sort((a, b) => b.monthlyAmount - a.monthlyAmount);
}

/** Returns the groups that hold a bill, in the order in which they are shown. */
export function _groupBills(bills: readonly BillEntry[]): BillGroup[] {
  const titleOf = ({ cat }: BillEntry) =>
    GROUP_CATS.find(([, cats]) => cats.includes(cat))?.[0] ?? OTHER;
  return GROUP_CATS.map(([title]) => ({
    title,
    bills: bills.filter((bill) => titleOf(bill) === title),
  })).filter((group) => group.bills.length > 0);
}

/**
 * Returns "Today", "Tomorrow", "In 3 days" or "Jan 5". A charge that is overdue is expected at the
 * next of its intervals, or "Due now" if that is today.
 */
export function _nextChargeLabel(lastSeen: string, intervalDays: number, now: Date): string {
  const last = parseDate(lastSeen);
  if (!last || !intervalDays) return "";
  const due = intervalDays - daysBetween(last, now);
  const missed = Math.max(Math.ceil(-due / intervalDays), 0);
  const days = due + missed * intervalDays;
  if (days === 0) return missed > 0 ? "Due now" : "Today";
  if (days === 1) return "Tomorrow";
  return days < 7 ? `In ${days} days` : fmtDay(addDays(now, days));
}

/** The recurring charges among the rows, and what they cost in a month. */

import type { RecurringInfo } from "./classify/recurring.ts";
import { groupBy } from "./lib/lists.ts";
import { remember } from "./lib/remember.ts";
import { descending } from "./lib/text.ts";
import { matchMerchant } from "./merchants.ts";
import { findRecurring } from "./repeats.ts";
import { amountOf, catOf, dayOf, descriptionOf, tagsOf } from "./row-fields.ts";
import type { Transaction } from "./store.ts";

export type BillGroupId = (typeof GROUP_DEFS)[number]["id"];

/** The charges of one description and amount. */
export interface Bill {
  info: RecurringInfo;
  /** The charges, newest first. */
  charges: Transaction[];
}

export interface BillRow extends Bill {
  merchant: string;
  cat: string | undefined;
  perMonth: number;
  groupId: BillGroupId;
}

export interface BillGroup {
  id: BillGroupId;
  label: string;
  rows: BillRow[];
}

const GROUP_DEFS = [
  { id: "monthly", label: "Monthly" },
  { id: "weekly", label: "Weekly" },
  { id: "yearly", label: "Yearly" },
  { id: "other", label: "Other" },
] as const;

/** How many charges of each frequency fall in a month, and the group that lists them. */
const FREQUENCIES: Readonly<
  Record<RecurringInfo["frequency"], { monthlyFactor: number; groupId: BillGroupId }>
> = {
  weekly: { monthlyFactor: 4.33, groupId: "weekly" },
  biweekly: { monthlyFactor: 2.17, groupId: "weekly" },
  monthly: { monthlyFactor: 1, groupId: "monthly" },
  bimonthly: { monthlyFactor: 0.5, groupId: "monthly" },
  quarterly: { monthlyFactor: 1 / 3, groupId: "other" },
  semiannual: { monthlyFactor: 1 / 6, groupId: "yearly" },
  annual: { monthlyFactor: 1 / 12, groupId: "yearly" },
  irregular: { monthlyFactor: 1, groupId: "other" },
};

/** Returns the bills, most expensive first. Pass the rows newest first, as the store lists them. */
export function buildRows(transactions: readonly Transaction[]): BillRow[] {
  return findBills(transactions)
    .map(describe)
    .sort((a, b) => b.perMonth - a.perMonth);
}

/** Returns the bills in the order of their latest charges. Those that `isListed` refuses count as none. */
export function findBills(
  transactions: readonly Transaction[],
  isListed: (info: RecurringInfo) => boolean = () => true,
): Bill[] {
  const recurring = findRecurring(transactions, "bills");
  const bills: Bill[] = [];
  for (const [info, members] of groupBy(transactions, ({ id }) => recurring.get(id))) {
    if (!info || !isListed(info)) continue;
    bills.push({ info, charges: members.toSorted((a, b) => descending(dayOf(a), dayOf(b))) });
  }
  return withoutOldPrices(bills);
}

/** Returns the groups that hold a bill, in the order in which they are shown. */
export function groupBills(bills: readonly BillRow[]): BillGroup[] {
  return GROUP_DEFS.map((group) => ({
    ...group,
    rows: bills.filter(({ groupId }) => groupId === group.id),
  })).filter(({ rows }) => rows.length > 0);
}

export function monthlyCost(bills: readonly BillRow[]): number {
  return bills.reduce((sum, { perMonth }) => sum + perMonth, 0);
}

/**
 * Returns the test `isSubscription`. It also consults the merchant table, because a row may have been
 * stored before its merchant got the tag. The test caches that answer for each text.
 */
export function createSubscriptionTest(): (row: Transaction) => boolean {
  const hasTag = (tags?: readonly string[]) => tags?.includes("subscription") ?? false;
  const namesSubscription = remember((text: string) => hasTag(matchMerchant(text)?.tags));
  return function isSubscription(row) {
    return hasTag(tagsOf(row)) || namesSubscription(descriptionOf(row));
  };
}

function describe(bill: Bill): BillRow {
  const [newest] = bill.charges;
  const { monthlyFactor, groupId } = FREQUENCIES[bill.info.frequency];
  return {
    ...bill,
    merchant: newest?.desc ?? "",
    cat: bill.charges.map(catOf).find(Boolean),
    perMonth: Math.abs(amountOf(newest ?? {})) * monthlyFactor,
    groupId,
  };
}

/**
 * A new price starts a new group of charges, and the old group would count a second time. So a bill
 * is dropped if another of the same description began after its last charge. Bills that overlap in
 * time, such as two plans with one provider, all stay.
 */
function withoutOldPrices(bills: readonly Bill[]): Bill[] {
  const nameOf = ({ charges }: Bill) => charges[0]?.desc?.toLowerCase();
  const namesakes = groupBy(bills, nameOf);
  return bills.filter(
    (bill) => !namesakes.get(nameOf(bill))?.some(({ info }) => info.firstSeen > bill.info.lastSeen),
  );
}

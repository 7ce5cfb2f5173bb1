/** Finds charges that come back, and subscriptions whose price changed. */

import { DAY_MS } from "../lib/days.ts";
import { groupBy } from "../lib/lists.ts";
import { numberOf } from "../lib/money.ts";

export interface Payment {
  id: number;
  /** Negative is money out; only such payments are looked at. */
  amount: number;
  /** "YYYY-MM-DD"; payments without a day or a description are passed over. */
  date?: string;
  desc?: string;
}

type Cadence =
  "weekly" | "biweekly" | "monthly" | "bimonthly" | "quarterly" | "semiannual" | "annual";

export interface RecurringInfo {
  /** The description in lower case, a bar and the amount. */
  groupKey: string;
  frequency: Cadence | "irregular";
  /** Of monthly charges, the day on which most of them fell. */
  dayOfMonth?: number;
  intervalDays: number;
  occurrences: number;
  firstSeen: string;
  lastSeen: string;
  totalSpent: number;
}

export interface PriceChange {
  desc: string;
  oldAmount: number;
  newAmount: number;
  /** The day of the latest charge. */
  changedAt: string;
  frequency: Cadence;
}

const MIN_OCCURRENCES = 3;
/** The last two charges show the new price, at least two before them the old one. */
const MIN_PRICE_HISTORY = 4;

const FREQ_RANGES: readonly [frequency: Cadence, minDays: number, maxDays: number][] = [
  ["weekly", 5, 9],
  ["biweekly", 12, 16],
  ["monthly", 25, 35],
  ["bimonthly", 55, 65],
  ["quarterly", 85, 95],
  ["semiannual", 170, 195],
  ["annual", 350, 380],
];

interface Charge {
  id: number;
  desc: string;
  date: string;
  /** Days since 1970. */
  day: number;
  /** Without its sign. */
  cents: number;
}

/** Charges of one description and amount, by the id of each; those of a group share one record. */
export function detectRecurring(txns: readonly Payment[] = []): Map<number, RecurringInfo> {
  const recurring = new Map<number, RecurringInfo>();
  const groups = groupCharges(
    txns,
    ({ desc, cents }) => `${desc.toLowerCase()}|-${(cents / 100).toFixed(2)}`,
  );
  for (const [groupKey, charges] of groups) {
    const interval = medianInterval(charges);
    const first = charges[0];
    const last = charges.at(-1);
    if (charges.length < MIN_OCCURRENCES || !interval || !first || !last) continue;
    const frequency = cadence(interval) ?? "irregular";
    const info: RecurringInfo = {
      groupKey,
      frequency,
      ...(frequency === "monthly" && { dayOfMonth: usualDayOfMonth(charges) }),
      intervalDays: Math.round(interval),
      occurrences: charges.length,
      firstSeen: first.date,
      lastSeen: last.date,
      totalSpent: (charges.length * first.cents) / 100,
    };
    for (const { id } of charges) recurring.set(id, info);
  }
  return recurring;
}

/** Subscriptions whose last two charges agree on a price that differs from a stable earlier one. */
export function detectAmountChanges(txns: readonly Payment[] = []): PriceChange[] {
  const groups = groupCharges(txns, ({ desc }) => desc.trim().toLowerCase());
  return [...groups.values()].flatMap((charges) => priceChange(charges) ?? []);
}

function priceChange(charges: readonly Charge[]): PriceChange | undefined {
  const [previous, latest] = charges.slice(-2);
  const frequency = cadence(medianInterval(charges));
  if (charges.length < MIN_PRICE_HISTORY || !previous || !latest || !frequency) return undefined;

  const difference = Math.abs(latest.cents - previous.cents);
  if (difference > Math.max(2, latest.cents * 0.01)) return undefined;
  const newPrice = (latest.cents + previous.cents) / 2;

  const history = charges.slice(0, -2).map(({ cents }) => cents);
  const oldPrice = median(history);
  if (Math.max(...history) - Math.min(...history) > oldPrice * 0.05 + 50) return undefined;
  if (Math.abs(newPrice - oldPrice) < Math.max(50, oldPrice * 0.02)) return undefined;

  return {
    desc: latest.desc,
    oldAmount: Math.round(oldPrice) / 100,
    newAmount: Math.round(newPrice) / 100,
    changedAt: latest.date,
    frequency,
  };
}

/** The charges of each key in the order of their days; keys in the order of the list. */
function groupCharges(
  txns: readonly Payment[],
  keyOf: (charge: Charge) => string,
): Map<string, Charge[]> {
  const charges = txns.flatMap(({ id, amount: stored, date, desc }) => {
    const amount = numberOf(stored);
    if (amount >= 0 || typeof desc !== "string" || typeof date !== "string") return [];
    // Without the zone, days on which the clock changes would be longer or shorter than others.
    const day = Date.parse(`${date}T00:00:00Z`) / DAY_MS;
    if (Number.isNaN(day)) return [];
    return { id, desc, date, day, cents: Math.round(-amount * 100) };
  });
  const groups = groupBy(charges, keyOf);
  for (const group of groups.values()) group.sort((a, b) => a.day - b.day);
  return groups;
}

/** The usual number of days from one charge to the next; 0 when all fell on one day. */
function medianInterval(charges: readonly Charge[]): number {
  const gaps = charges.slice(1).map(({ day }, index) => day - (charges[index]?.day ?? day));
  return median(gaps.filter((gap) => gap > 0));
}

function cadence(interval: number): Cadence | undefined {
  return FREQ_RANGES.find(([, min, max]) => interval >= min && interval <= max)?.[0];
}

/** The smallest one on a tie. */
function usualDayOfMonth(charges: readonly Charge[]): number {
  const counts = new Array<number>(32).fill(0);
  for (const { date } of charges) {
    const day = Number(date.slice(8));
    counts[day] = (counts[day] ?? 0) + 1;
  }
  return counts.indexOf(Math.max(...counts));
}

/** 0 for no values. */
function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const upper = sorted[Math.floor(sorted.length / 2)] ?? 0;
  const lower = sorted[Math.floor((sorted.length - 1) / 2)] ?? upper;
  return (lower + upper) / 2;
}

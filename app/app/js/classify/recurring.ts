/** Finds charges that come back, and subscriptions whose price changed. */

import { DAY_MS } from "../lib/days.ts";
import { groupBy } from "../lib/lists.ts";
import { numberOf } from "../lib/money.ts";
import { remember } from "../lib/remember.ts";

export interface Payment {
  id: number;
  /** A negative amount is money out. Only such payments can be charges. */
  amount: number;
  /** The day as "YYYY-MM-DD". A payment without a day or a description is skipped. */
  date?: string;
  desc?: string;
}

type Cadence =
  "weekly" | "biweekly" | "monthly" | "bimonthly" | "quarterly" | "semiannual" | "annual";

export interface RecurringInfo {
  /** The description in lower case, a bar and the amount. */
  groupKey: string;
  frequency: Cadence | "irregular";
  /** The day on which most of the charges fell. Only monthly charges have one. */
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
  /** The amount without its sign. */
  cents: number;
  /** Its position among the charges, in the order of the list. */
  index: number;
}

/**
 * Finds charges that repeat with the same description and amount. Returns a map from the id of each
 * such charge to a record that its whole group shares.
 */
export function detectRecurring(txns: readonly Payment[] = []): Map<number, RecurringInfo> {
  const recurring = new Map<number, RecurringInfo>();
  for (const charges of repeatedCharges(chargesOf(txns))) {
    const interval = medianInterval(charges);
    const first = charges[0];
    const last = charges.at(-1);
    if (!interval || !first || !last) continue;
    const frequency = cadence(interval) ?? "irregular";
    const info: RecurringInfo = {
      groupKey: `${first.desc.toLowerCase()}|-${(first.cents / 100).toFixed(2)}`,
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

/** Finds subscriptions whose last two charges agree on a new price, after a stable earlier one. */
export function detectAmountChanges(txns: readonly Payment[] = []): PriceChange[] {
  const groups = groupBy(chargesOf(txns), ({ desc }) => desc.trim().toLowerCase());
  return [...groups.values()].flatMap((charges) => priceChange(charges.sort(byDay)) ?? []);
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

/** Returns the debits that have a description and a readable date, in the order of the list. */
function chargesOf(txns: readonly Payment[]): Charge[] {
  // Without the zone, days on which the clock changes would be longer or shorter than others.
  const dayOf = remember((date: string) => Date.parse(`${date}T00:00:00Z`) / DAY_MS);
  const charges: Charge[] = [];
  for (const { id, amount: stored, date, desc } of txns) {
    const amount = numberOf(stored);
    if (amount >= 0 || typeof desc !== "string" || typeof date !== "string") continue;
    const day = dayOf(date);
    if (Number.isNaN(day)) continue;
    charges.push({ id, desc, date, day, cents: Math.round(-amount * 100), index: charges.length });
  }
  return charges;
}

/**
 * Returns the groups of one description and amount that are large enough, in order of first
 * appearance, each oldest first. Most charges never repeat, so this avoids building a key for each.
 */
function repeatedCharges(charges: readonly Charge[]): Charge[][] {
  const repeated = (groups: Map<unknown, Charge[]>) =>
    [...groups.values()].filter(({ length }) => length >= MIN_OCCURRENCES);
  return repeated(groupBy(charges, ({ cents }) => cents))
    .flatMap((ofAmount) => repeated(groupBy(ofAmount, ({ desc }) => desc.toLowerCase())))
    .sort(([a], [b]) => (a?.index ?? 0) - (b?.index ?? 0))
    .map((group) => group.sort(byDay));
}

function byDay(a: Charge, b: Charge): number {
  return a.day - b.day;
}

/** Returns the usual number of days between charges, or 0 if all fell on one day. */
function medianInterval(charges: readonly Charge[]): number {
  const gaps = charges.slice(1).map(({ day }, index) => day - (charges[index]?.day ?? day));
  return median(gaps.filter((gap) => gap > 0));
}

function cadence(interval: number): Cadence | undefined {
  return FREQ_RANGES.find(([, min, max]) => interval >= min && interval <= max)?.[0];
}

/** Returns the earliest day on a tie. */
function usualDayOfMonth(charges: readonly Charge[]): number {
  const counts = new Array<number>(32).fill(0);
  for (const { date } of charges) {
    const day = Number(date.slice(8));
    counts[day] = (counts[day] ?? 0) + 1;
  }
  return counts.indexOf(Math.max(...counts));
}

/** Returns 0 for an empty list. */
function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const upper = sorted[Math.floor(sorted.length / 2)] ?? 0;
  const lower = sorted[Math.floor((sorted.length - 1) / 2)] ?? upper;
  return (lower + upper) / 2;
}

/** What payments are grouped by, and what is said about a group. */

import { timeOf } from "./dates.ts";
import type { SessionTransaction } from "./records.ts";

export type Cadence = "none" | "weekly" | "monthly" | "irregular";

const DAY_MS = 86_400_000;

/** An amount belongs to the first bucket whose limit it is below. */
const BUCKETS = [
  { key: "lt_5", limit: 5, label: "< $5" },
  { key: "5_to_20", limit: 20, label: "$5–20" },
  { key: "20_to_100", limit: 100, label: "$20–100" },
  { key: "100_to_500", limit: 500, label: "$100–500" },
  { key: "500_to_2k", limit: 2000, label: "$500–2k" },
] as const;
const TOP_BUCKET = { key: "gt_2k", label: "> $2k" } as const;

/** Removes what differs between the branches of one merchant, as in "TRADER JOE'S #552". */
export function normalizeMerchant(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^a-z0-9 ]/g, "")
    .replace(/ +/g, " ")
    .trim()
    .replace(/ \d{3,}$/, "")
    .replace(/ [a-z]{2}$/, "")
    .trim();
}

export function merchantKey({ desc, raw }: SessionTransaction): string {
  return normalizeMerchant(desc || raw || "");
}

export function amountBucket(amount: number): string {
  const size = Math.abs(amount);
  return (BUCKETS.find(({ limit }) => size < limit) ?? TOP_BUCKET).key;
}

/** Returns the label of a bucket, or the text itself if it names none. */
export function prettyBucket(bucket: string): string {
  return [...BUCKETS, TOP_BUCKET].find(({ key }) => key === bucket)?.label ?? bucket;
}

/** Says how regularly the dates follow each other. */
export function cadenceHint(dates: readonly SessionTransaction["date"][]): Cadence {
  const times = dates.map(timeOf).filter((time) => !Number.isNaN(time));
  if (times.length < 3) return "none";
  times.sort((a, b) => a - b);
  const gaps = times.slice(1).map((time, index) => (time - (times[index] ?? time)) / DAY_MS);
  const median = gaps.toSorted((a, b) => a - b)[Math.floor(gaps.length / 2)] ?? 0;
  if (median === 0) return "none";
  if (deviation(gaps) / median >= 0.3) return "irregular";
  if (median >= 28 && median <= 32) return "monthly";
  if (median >= 6 && median <= 8) return "weekly";
  return "irregular";
}

/** Returns the category and subcategory that most of the payments have, and the share that has them. */
export function suggestedCategory(transactions: readonly SessionTransaction[]): {
  cat: string | null;
  sub: string | null;
  confidence: number;
} {
  const pairs = new Map<string, { cat: string; sub: string; count: number }>();
  for (const { cat = "", sub = "" } of transactions) {
    const key = `${cat}\u001F${sub}`;
    const pair = pairs.get(key);
    if (pair) pair.count += 1;
    else pairs.set(key, { cat, sub, count: 1 });
  }
  // The sort is stable, so among equal counts the pair that was met first wins.
  const [winner] = [...pairs.values()].sort((a, b) => b.count - a.count);
  if (!winner) return { cat: null, sub: null, confidence: 0 };
  const { cat, sub, count } = winner;
  return { cat: cat || null, sub: sub || null, confidence: count / transactions.length };
}

export function totalAbs(transactions: readonly SessionTransaction[]): number {
  return transactions.reduce((total, { amount }) => total + Math.abs(amount), 0);
}

/** Returns the population standard deviation. */
function deviation(values: readonly number[]): number {
  const mean = sum(values) / values.length;
  return Math.sqrt(sum(values.map((value) => (value - mean) ** 2)) / values.length);
}

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}

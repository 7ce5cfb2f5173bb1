/** Generates made-up payments for the store's tests and benchmarks. */

import { below, seeded } from "../lib/random.ts";
import type { TransactionFields } from "./transactions.ts";

const ROWS_A_DAY = 50;
const CATEGORIES = [
  ["Dining", "Restaurants"],
  ["Groceries", "Supermarket"],
  ["Shopping", "Clothing"],
] as const;

/** Returns an ordinary payment, with `fields` overriding the defaults. */
export function sampleRow(fields: Partial<TransactionFields> = {}): TransactionFields {
  const labels = { cat: "Dining", sub: "Coffee" };
  return { date: "2026-03-02", raw: "CAFE", amount: -4.5, account: "Visa", ...labels, ...fields };
}

/** Returns classified rows, oldest first. The same seed always produces the same rows. */
export function sampleRows(count: number, seed = 1): TransactionFields[] {
  const random = seeded(seed);
  return Array.from({ length: count }, (_, index) => {
    const day = new Date(Date.UTC(2020, 0, 1 + Math.floor(index / ROWS_A_DAY)));
    const merchant = `Merchant ${below(random, 5000)}`;
    const [cat, sub] = CATEGORIES[below(random, CATEGORIES.length)] ?? CATEGORIES[0];
    return {
      date: day.toISOString().slice(0, 10),
      raw: `SQ *${merchant.toUpperCase()} OAKLAND CA`,
      amount: -(below(random, 9000) + 100) / 100,
      balance: 0,
      account: index % 4 === 0 ? "Checking" : "Visa",
      type: "MERCHANT_PURCHASE",
      cat,
      sub,
      tags: [],
      desc: merchant,
      needsReview: index % 7 === 0,
      parsed: { merchant, format: "pos" },
    };
  });
}

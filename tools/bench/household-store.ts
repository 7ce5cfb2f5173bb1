/**
 * The store that all figures with `store: "household"` read: 100,000 rows over the ten years up to
 * today, in eight accounts, with a hundred monthly charges of which half are subscriptions.
 */

import { CATEGORY_TREE } from "#js/classify/categories.ts";
import { addDays, dayText } from "#js/lib/days.ts";
import { toCents } from "#js/lib/money.ts";
import { below, seeded } from "#js/lib/random.ts";
import { importTransactions, type TransactionFields } from "#js/store.ts";
import { ROWS } from "./statement.ts";

export const RECURRING_CHARGES = 100;

const DAYS = 3653;

/** The statements of the first four have a balance column. */
export const ACCOUNTS = [
  "Chase Checking",
  "Joint Checking",
  "High Yield Savings",
  "Brokerage",
  "Chase Sapphire",
  "Amex Gold",
  "Costco Citi Visa",
  "Discover Card",
];

/** Runs once in a bench run, before the first figure that needs the store. */
export async function seedHousehold(): Promise<void> {
  await importTransactions(householdRows(await descriptions(ROWS)));
}

function householdRows(texts: readonly string[]): TransactionFields[] {
  const random = seeded(19);
  const rows: TransactionFields[] = [];
  const balances = new Map(ACCOUNTS.slice(0, 4).map((account) => [account, 5000]));

  /** The `payee` number decides the account and the category. */
  function add(date: string, raw: string, amount: number, payee: number, tags: string[] = []) {
    const account = pick(ACCOUNTS, payee);
    const { label: cat, subs } = pick(CATEGORY_TREE, payee);
    const before = balances.get(account);
    const balance = before === undefined ? 0 : toCents(before + amount);
    if (before !== undefined) balances.set(account, balance);
    const sub = pick(subs, payee).label;
    const parsed = { merchant: raw, format: "pos" } as const;
    rows.push({ date, raw, desc: raw, amount, balance, account, cat, sub, tags, parsed });
  }

  for (let day = 1; day <= DAYS; day += 1) {
    const today = addDays(new Date(), day - DAYS);
    const date = dayText(today);
    for (let charge = 0; charge < RECURRING_CHARGES; charge += 1) {
      if (today.getDate() !== 1 + (charge % 28)) continue;
      const tags = charge % 2 === 0 ? ["subscription"] : [];
      add(date, `Monthly Plan ${charge + 1}`, -(4.99 + charge), charge, tags);
    }
    while (rows.length < Math.round((ROWS * day) / DAYS)) {
      const isIncome = below(random, 20) === 0;
      const cents = isIncome ? 50_000 + below(random, 100_000) : -100 - below(random, 9000);
      add(date, pick(texts, rows.length), cents / 100, below(random, 10_000));
    }
  }
  return rows;
}

function pick<T>(items: readonly T[], index: number): T {
  return items[index % items.length] as T;
}

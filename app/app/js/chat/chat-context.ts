/** Builds the `context` field of a request to the relay. */

import { groupBy } from "../lib/lists.ts";
import { toCents } from "../lib/money.ts";
import type { TransactionFields } from "../store.ts";
import { MODE_AGGREGATES, MODE_PROMPT_ONLY, MODE_RAW_LINES } from "./chat-types.ts";
import { cashFlow, categoryName } from "./tool-answers.ts";

/**
 * Categories beyond these are missing from the list, but still count in the totals.
 */
export const TOP_N_CATEGORIES = 8;

/**
 * The summary needs no more of a row than this, so callers need not pass whole transactions.
 */
type Row = Pick<TransactionFields, "amount" | "cat">;

interface Range {
  from: string;
  to: string;
}

/** All amounts are rounded to cents. */
export interface ChatContextSummary {
  count: number;
  totalSpent: number;
  totalIncome: number;
  netCashFlow: number;
  /** `total` is the spending alone, but `count` includes the category's credits. */
  topCategories: { cat: string; total: number; count: number }[];
  /**
   * Passed on as the caller gave it. It does not filter the rows, so they must already match it.
   */
  range: Range | undefined;
}

/**
 * The mode tells whether there is a payload: a prompt-only context has none.
 */
export type ChatContext =
  | { mode: typeof MODE_PROMPT_ONLY }
  | { mode: typeof MODE_AGGREGATES | typeof MODE_RAW_LINES; payload: ChatContextSummary };

export interface ContextSource {
  mode?: string;
  txns?: readonly Row[];
  range?: Range;
}

/** An unknown mode shares nothing. */
export function buildContext({ mode, txns = [], range }: ContextSource): ChatContext {
  // A missing mode ends here too, before any row is read.
  if (mode !== MODE_AGGREGATES && mode !== MODE_RAW_LINES) return { mode: MODE_PROMPT_ONLY };
  const { spent, income, net } = cashFlow(txns);
  const payload = {
    count: txns.length,
    totalSpent: toCents(spent),
    totalIncome: toCents(income),
    netCashFlow: toCents(net),
    topCategories: topCategories(txns),
    range,
  };
  return { mode, payload };
}

function topCategories(txns: readonly Row[]): ChatContextSummary["topCategories"] {
  // Categories without spending are dropped, so one that holds only refunds never takes a place.
  // Sorting and cutting use the exact sums, and rounding comes last, so two categories that differ
  // by less than a cent still stand in their true order.
  return [...groupBy(txns, categoryName)]
    .map(([cat, rows]) => ({ cat, total: cashFlow(rows).spent, count: rows.length }))
    .filter(({ total }) => total > 0)
    .sort((a, b) => b.total - a.total)
    .slice(0, TOP_N_CATEGORIES)
    .map((category) => ({ ...category, total: toCents(category.total) }));
}

/** The filters that were used lately, and how often: one history for all lists of the page. */

import { isRecord } from "@quibra/common";
import { attempt } from "./lib/attempt.ts";
import { createUsageHistory, hasUsage, type Usage } from "./usage-history.ts";

export interface FilterHistoryEntry extends Usage {
  /** A filter as JSON, or the free text of a search. */
  expr: string;
}

const history = createUsageHistory<FilterHistoryEntry>({
  key: "quib_filter_history",
  identityOf: ({ expr }) => expr,
  parse: (stored) => (isEntry(stored) ? stored : undefined),
});

export const { getRecent, getByFrequency, clear } = history;

/** Throws where the storage takes no more. */
export function record(text?: string): void {
  const expr = text?.trim();
  if (expr) history.record(expr, () => ({ expr }));
}

/** Returns the filter that an entry holds as JSON, or undefined if the entry is free text. */
export function filterIn(expr: string): Record<string, unknown> | undefined {
  const value: unknown = attempt(() => JSON.parse(expr));
  return isRecord(value) ? value : undefined;
}

export function isFreeText(expr: string): boolean {
  return !filterIn(expr);
}

function isEntry(stored: unknown): stored is FilterHistoryEntry {
  return isRecord(stored) && typeof stored.expr === "string" && hasUsage(stored);
}

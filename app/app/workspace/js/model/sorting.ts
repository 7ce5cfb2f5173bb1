/** The orders in which the category tree and the tag cloud can be listed. */

import type { Total } from "./totals.ts";

export const SORT_OPTIONS = [
  { mode: "count_desc", label: "#↓", title: "Count: most first" },
  { mode: "count_asc", label: "#↑", title: "Count: fewest first" },
  { mode: "amt_desc", label: "$↓", title: "Amount: highest first" },
  { mode: "amt_asc", label: "$↑", title: "Amount: lowest first" },
  { mode: "alpha_asc", label: "A→Z", title: "Name: A to Z" },
  { mode: "alpha_desc", label: "Z→A", title: "Name: Z to A" },
] as const;

export type SortMode = (typeof SORT_OPTIONS)[number]["mode"];

export const SORT_DEFAULT: SortMode = "amt_desc";

export interface NamedTotal extends Total {
  label: string;
}

type Comparison = (a: NamedTotal, b: NamedTotal) => number;

const { compare } = new Intl.Collator();

const byName: Comparison = (a, b) => compare(a.label, b.label);

const COMPARISONS: Record<SortMode, Comparison> = {
  count_desc: (a, b) => b.count - a.count,
  count_asc: (a, b) => a.count - b.count,
  amt_desc: (a, b) => Math.abs(b.total) - Math.abs(a.total),
  amt_asc: (a, b) => Math.abs(a.total) - Math.abs(b.total),
  alpha_asc: byName,
  alpha_desc: (a, b) => byName(b, a),
};

/** Items that are equal by the mode are listed by name, or else keep their order. */
export function sortTotals<Item extends NamedTotal>(
  items: readonly Item[],
  mode: SortMode,
  ties: "by name" | "as given",
): Item[] {
  const compared = COMPARISONS[mode] ?? COMPARISONS.count_desc;
  return ties === "as given"
    ? items.toSorted(compared)
    : items.toSorted((a, b) => compared(a, b) || byName(a, b));
}

/** Whether a transaction lies in a stretch of time, and in the categories that are selected. */

import { DAY_MS, parseDate } from "./lib/days.ts";
import type { DateFilter, DatePreset } from "./ui/date-picker.ts";

/** A category of the tree. One without subcategories counts as selected unless it says otherwise. */
export interface SelectableCategory {
  label: string;
  sel?: boolean;
  subs: readonly { label: string; sel?: boolean }[];
}

/** They count back from this very moment, and days to come are inside. */
const ROLLING_DAYS = new Map<DatePreset, number>([
  ["30d", 30],
  ["6m", 180],
  ["1y", 365],
]);

/** A filter of an unknown kind admits every date, and "all" even one that cannot be read. */
export function inRange(dateStr: string, filter: DateFilter, now = new Date()): boolean {
  const date = parseDate(dateStr) ?? new Date(Number.NaN);
  switch (filter.type) {
    case "preset": {
      if (filter.value === "ytd") return date.getFullYear() === now.getFullYear();
      const days = ROLLING_DAYS.get(filter.value);
      return !days || now.getTime() - date.getTime() <= days * DAY_MS;
    }
    case "year":
      return date.getFullYear() === filter.year;
    case "range": {
      const month = date.getMonth();
      return date.getFullYear() === filter.year && month >= filter.from && month <= filter.to;
    }
    default:
      return true;
  }
}

export function isAllDates(filter: DateFilter): boolean {
  return filter.type === "preset" && filter.value === "all";
}

/** A category that the tree does not know passes only while nothing is left out. */
export function catFilterPass(
  tx: { cat?: string; sub?: string },
  catTree: readonly SelectableCategory[],
): boolean {
  const node = catTree.find(({ label }) => label === tx.cat);
  if (!node) return catTree.every(isWhollySelected);
  if (node.subs.length === 0) return isWhollySelected(node);
  const sub = node.subs.find(({ label }) => label === tx.sub);
  return sub ? Boolean(sub.sel) : !tx.sub && node.subs.some(({ sel }) => sel);
}

function isWhollySelected({ sel, subs }: SelectableCategory): boolean {
  return subs.length === 0 ? sel !== false : subs.every((sub) => sub.sel);
}

/** What the filter bar says about the filters that have their controls elsewhere. */

import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import { isAllDates } from "#js/filters.ts";
import type { DateFilter } from "#js/ui/date-picker.ts";
import { isInActiveFilter, isSelected, unitsOf } from "./category-units.ts";
import type { AccountEntry, PipelineState } from "./pipeline.ts";
import { TYPE_GROUPS } from "./type-groups.ts";

/**
 * Indexed from 0, as the months of a date range are.
 */
export const MONTHS = "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec".split(" ");

export function isDefaultSelection(tree: readonly CategoryTreeNode[]): boolean {
  return !tree.some(isInActiveFilter);
}

/** Returns nothing for the default selection, and for one in which nothing is selected. */
export function categoryChips(tree: readonly CategoryTreeNode[]): string[] {
  // Without this exit, a default selection could reach the fallback below and be listed as if it
  // were a filter.
  if (isDefaultSelection(tree)) return [];
  const chips = tree.flatMap(chipsOf);
  if (chips.length > 0) return chips;
  // Whole categories were switched off, and what is left of the others is their default.
  const selected = tree.filter((node) => unitsOf(node).some(isSelected));
  // With Food at its default and all of Moves off, no category gives a chip, so this names "Food".
  return selected.length > 0 ? [namesOrCount(selected, tree, "categories")] : [];
}

/** Returns a text for each of the other filters, in the order of the bar. */
export function quickFilterChips(state: PipelineState): string[] {
  const { filterState, dateFilter } = state;
  const { types, tags, debits, credits } = filterState;
  const accounts = accountsText(state.ACCOUNTS);
  // Debits and credits give a text only if exactly one of them is on, since both or neither single
  // out no direction.
  return [
    ...(accounts ? [`🏦 ${accounts}`] : []),
    ...(isAllDates(dateFilter) ? [] : [`📅 ${dateText(dateFilter)}`]),
    ...(debits && !credits ? ["↓ Debits only"] : []),
    ...(credits && !debits ? ["↑ Credits only"] : []),
    ...(types.size > 0 ? [typesText(types)] : []),
    ...[...tags].map((tag) => `#${tag}`),
  ];
}

function chipsOf(node: CategoryTreeNode): string[] {
  const { label, subs } = node;
  const selected = unitsOf(node).filter(isSelected);
  // Here the category is its own unit, so the list holds it or is empty. It is named whenever it
  // is selected, even if that is its default.
  if (subs.length === 0) return selected.map(() => label);
  if (!isInActiveFilter(node)) return [];
  // Everything is selected and yet differs from the default, so some subcategory is off by
  // default. The category's name alone says enough.
  if (selected.length === subs.length) return [label];
  return selected.map((sub) => `${label} · ${sub.label}`);
}

function accountsText(accounts: readonly AccountEntry[]): string {
  const selected = accounts.filter((account) => account.selected);
  // No selected account and all of them selected both count as no filter.
  if (selected.length === 0 || selected.length === accounts.length) return "";
  return namesOrCount(selected, accounts, "accounts");
}

interface Named {
  label: string;
}

function namesOrCount(selected: readonly Named[], all: readonly Named[], noun: string): string {
  // Up to three names are written out; from four on a count such as "4 of 5 categories" keeps the
  // chip short.
  if (selected.length > 3) return `${selected.length} of ${all.length} ${noun}`;
  return selected.map(({ label }) => label).join(", ");
}

function dateText(filter: DateFilter): string {
  switch (filter.type) {
    case "preset":
      return filter.value.toUpperCase();
    case "year":
      return String(filter.year);
    case "range": {
      // The set merges equal ends: 2 to 2 in 2026 reads "Mar 2026", and 0 to 2 reads "Jan–Mar
      // 2026".
      const months = [...new Set([MONTHS[filter.from], MONTHS[filter.to]])];
      return `${months.join("–")} ${filter.year}`;
    }
  }
}

function typesText(types: ReadonlySet<string>): string {
  // A type that belongs to no group is shown as it is.
  const labelOf = (type: string) =>
    TYPE_GROUPS.find((group) => group.types.includes(type))?.label ?? type;
  // Several types of one group share a label, which the set reduces to one.
  return [...new Set([...types].map(labelOf))].join(", ");
}

/** The line above the transactions: figures, date scope, spending breakdowns, filter and pager. */

import { isRecord } from "@quibra/common";
import { isAllDates } from "#js/filters.ts";
import { drawIcons } from "#js/lib/icons.ts";
import { readJsonPref, writeJsonPref } from "#js/lib/prefs.ts";
import { ICON_BASE, resolveCategoryIconSlug, resolveMerchantIconSlug } from "#js/merchant-icons.ts";
import type { FilterState } from "#js/table/filter-state.ts";
import type { CategoryBranch, Condition } from "#js/table/predicates.ts";
import { createDateRangePicker, type DateFilter } from "#js/ui/date-picker.ts";
import { createPager } from "#js/ui/pager.ts";
import {
  createPivotChart,
  type FilterRequest,
  type PivotChartOptions,
} from "#js/ui/pivot-chart.ts";
import type { Transaction } from "../../../data/store-adapter.ts";
import { createFilterIsland } from "../filter-island.ts";
import type { ListPage } from "./pipeline.ts";

export interface ListToolbarOptions {
  filterState: FilterState<Transaction>;
  catTree: readonly CategoryBranch[];
  /** Where the date scope is kept. */
  storageKey: string;
  /** All that are loaded. */
  getRows(): readonly Transaction[];
  /**
   * Runs after the new scope has been stored.
   */
  onDateChange(): void;
  onTurn(pages: 1 | -1): void;
}

export interface ListToolbar {
  /** For further controls. */
  trailingEl: HTMLElement;
  getDateFilter(): DateFilter;
  /** Back to all dates, without a word to `onDateChange`. */
  clearDateFilter(): void;
  show(page: ListPage, stats: string | Node): void;
  destroy(): void;
}

/**
 * Puts the date picker and both charts into the filter island's trailing area and the pager into
 * its own place. Nothing here filters rows: the caller computes a page and hands it to `show`,
 * which passes it on to the parts.
 */
export function createListToolbar(host: Element, options: ListToolbarOptions): ListToolbar {
  const { filterState, catTree, storageKey } = options;
  // The rows of the latest `show`, which both charts read through `getTxns`. Empty until the first
  // call.
  let matching: readonly Transaction[] = [];

  const toolbar = createFilterIsland(host, { filterState, catTree, textDim: "raw" });
  const stored = readJsonPref(storageKey);
  const dates = createDateRangePicker(toolbar.trailingEl, {
    initial: isRecord(stored) ? (stored as DateFilter) : null,
    // The years come from all loaded rows and not from the matching ones, so narrowing the scope
    // does not take away the other years.
    getYears: () => yearsOf(options.getRows()),
    onChange(filter) {
      writeJsonPref(storageKey, filter);
      options.onDateChange();
    },
  });

  const breakdown: PivotChartOptions = {
    getTxns: () => matching,
    // Only top-level categories have a colour here; every other dimension gets undefined.
    colorFor: (key, dim) =>
      dim === "category" ? catTree.find(({ label }) => label === key)?.color : undefined,
    iconBaseUrl: `${ICON_BASE}/`,
    iconSlugFor,
    onFilterAdd(request) {
      // A slice of a subcategory adds two conditions, one call each.
      for (const condition of conditionsOf(request)) filterState.add(condition);
    },
  };
  const charts = [
    createPivotChart(toolbar.trailingEl, { ...breakdown, title: "Spending Breakdown — Bar" }),
    createPivotChart(toolbar.trailingEl, {
      ...breakdown,
      title: "Spending Breakdown — Pie",
      icon: "chart-pie",
      testid: "pivot-chart-pie-trigger",
      variant: "pie",
    }),
  ];
  const pager = createPager(toolbar.pagerEl, {
    onPrev: () => options.onTurn(-1),
    onNext: () => options.onTurn(1),
  });

  return {
    trailingEl: toolbar.trailingEl,
    getDateFilter: dates.getValue,
    clearDateFilter() {
      dates.setValue();
      // `onChange` is not relied on here, so the cleared scope is written to the preference by
      // hand.
      writeJsonPref(storageKey, dates.getValue());
    },
    show({ matching: rows, page, totalPages, info }, stats) {
      // This must precede the charts' `refresh`, or they would draw the rows of the previous page
      // state.
      matching = rows;
      toolbar.setStats(stats);
      drawIcons(toolbar.statsEl);
      dates.refreshYears();
      // The scope is kept from day to day, and rows would seem to be missing.
      dates.trigger.classList.toggle("is-active", !isAllDates(dates.getValue()));
      for (const chart of charts) chart.refresh();
      pager.setState({ page, totalPages, info });
    },
    destroy() {
      // The toolbar goes last, because its elements hold the other widgets.
      for (const widget of [dates, ...charts, pager, toolbar]) widget.destroy();
    },
  };
}

function yearsOf(rows: readonly Transaction[]): number[] {
  // Many rows share a date, so duplicates go before the text is parsed. "2024-03-05" and
  // "2024-07-01" both give 2024, which the second set reduces to one. A missing date becomes NaN,
  // and `filter(Boolean)` drops it. The years keep the order in which they first occur.
  const dates = new Set(rows.map(({ date }) => date));
  return [...new Set([...dates].map((date) => Number(String(date).slice(0, 4))))].filter(Boolean);
}

function iconSlugFor(key: string, dim: string): string | undefined {
  if (dim === "category") return resolveCategoryIconSlug(key);
  // A subcategory is looked up by the second argument, without its category's name.
  if (dim === "sub") return resolveCategoryIconSlug("", key);
  return dim === "merchant" ? resolveMerchantIconSlug(key) : undefined;
}

/** The list's dimensions "merchant" and "tag" read a row just as the breakdown groups it. */
function conditionsOf({ dim, key, sub }: FilterRequest): Condition[] {
  // The breakdown says "category" where the filter says "cat"; other names pass unchanged. For
  // category "Food" with sub "Coffee" the result is cat = Food and sub = Coffee, and without a sub
  // only the first.
  const group: Condition = { dim: dim === "category" ? "cat" : dim, op: "eq", value: key };
  return sub ? [group, { dim: "sub", op: "eq", value: sub }] : [group];
}

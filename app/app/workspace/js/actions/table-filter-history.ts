/** The sets of conditions that were in force lately, and how often. */

import { isRecord } from "@quibra/common";
import { attempt } from "#js/lib/attempt.ts";
import { listOf } from "#js/lib/lists.ts";
import { readPref, writePref } from "#js/lib/prefs.ts";
import { textOf } from "#js/lib/records.ts";
import { createUsageHistory, hasUsage, type Usage } from "#js/usage-history.ts";
import { _labelForTblFilters } from "../model/condition-texts.ts";
import {
  parseFilterSet,
  type TableFilterCondition,
  type TableFilterSet,
} from "../model/conditions.ts";
import { state } from "../state/state.ts";

export interface TableFilterHistoryEntry extends Usage {
  /** What `canonicalKey` returns for the set. */
  key: string;
  filters: TableFilterSet;
  label: string;
}

const SEEDED = "quib_table_filter_history_seeded";

/** A set counts as used once no further pass has followed for this long. */
const SETTLED_AFTER_MS = 1500;

const history = createUsageHistory<TableFilterHistoryEntry>({
  key: "quib_table_filter_history",
  identityOf: ({ key }) => key,
  parse: parseEntry,
});

export const { getRecent, getByFrequency } = history;

/** Counts one more use of the set, unless it has no conditions or the storage is full. */
export function record(set: TableFilterSet, label: string): void {
  if (set.conditions.length === 0) return;
  const key = canonicalKey(set);
  attempt(() =>
    history.record(key, (known) => ({ key, filters: set, label: label || known?.label || "" })),
  );
}

/**
 * Returns the same text for sets that differ only in their conditions' ids and order, or in the
 * order of their categories, tags or texts.
 */
export function canonicalKey(set: TableFilterSet | null | undefined): string {
  if (!Array.isArray(set?.conditions)) return "";
  const conditions = set.conditions
    .map((condition) => {
      const { field, op } = condition;
      return { field, op, values: canonicalValues(condition) };
    })
    .sort(
      (a, b) =>
        `${a.field}:${a.op}`.localeCompare(`${b.field}:${b.op}`) ||
        JSON.stringify(a.values).localeCompare(JSON.stringify(b.values)),
    );
  return JSON.stringify({ logic: set.logic || "and", conditions });
}

/** Takes over the one set that was saved before there was a history. Works only once. */
export function seedFromLegacy(set: TableFilterSet, label: string): boolean {
  if (readPref(SEEDED) !== undefined) return false;
  writePref(SEEDED, "1");
  if (set.conditions.length === 0 || getRecent(1).length > 0) return false;
  record(set, label);
  return true;
}

let timer: ReturnType<typeof setTimeout> | undefined;

/** Also drops the set that was about to be recorded. */
export function clear(): void {
  clearTimeout(timer);
  history.clear();
}

/** Records the conditions in force once they have settled. Every filter pass calls it. */
export function _tfhRecordSoon(): void {
  clearTimeout(timer);
  timer = setTimeout(recordActiveSet, SETTLED_AFTER_MS);
}

export function recordActiveSet(): void {
  record(state.tableFilters, _labelForTblFilters(state.tableFilters));
}

/** The order of two amounts has a meaning, and so they keep it. */
function canonicalValues({ field, values }: TableFilterCondition): unknown[] {
  if (field === "amount") return listOf(values);
  if (field !== "category") return listOf<string>(values).sort();
  const text = ({ cat, sub }: { cat: string; sub: string | null }) => `${cat}/${sub ?? ""}`;
  return listOf(values)
    .map(({ cat, sub }) => ({ cat: cat || "", sub: sub || null }))
    .sort((a, b) => text(a).localeCompare(text(b)));
}

/** An entry is dropped whole if a condition of it is unreadable: the rest would find other rows. */
function parseEntry(stored: unknown): TableFilterHistoryEntry | undefined {
  if (!isRecord(stored) || !hasUsage(stored) || typeof stored.key !== "string") return undefined;
  const filters = parseFilterSet(stored.filters);
  const { conditions } = Object(stored.filters);
  if (!filters || filters.conditions.length < conditions.length) return undefined;
  const { key, count, lastUsed } = stored;
  return { key, filters, label: textOf(stored.label), count, lastUsed };
}

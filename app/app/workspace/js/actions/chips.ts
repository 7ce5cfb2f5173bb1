/** "Find like this": filters that are made from one row, or from one of its fields. */

import { textOf } from "#js/lib/records.ts";
import { amountOf, catOf, subOf } from "#js/row-fields.ts";
import type { FilterChip } from "../model/chips.ts";
import { fmtAmt } from "../model/formats.ts";
import type { WorkspaceRow } from "../model/rows.ts";
import { state } from "../state/state.ts";
import { setDatePreset } from "./date-scope.ts";
import { applyFilters } from "./filters.ts";

/** The fields of a row's details, by the names that `_txFieldValue` reads. */
export const _dfFieldLabels: ReadonlyMap<string, string> = new Map([
  ["account", "Account"],
  ["merchant", "Merchant"],
  ["purpose", "Memo"],
  ["method", "Channel"],
  ["type", "Source"],
  ["balance", "Balance"],
  ["referenceId", "Reference"],
  ["companyId", "Provider"],
]);

/** Keeps the rows of the same amount or, with a tolerance such as 0.05, of a similar one. */
export function _filterSimilar(id: number, tolerance = 0): void {
  const row = rowOf(id);
  if (!row) return;
  const refAmount = Math.abs(amountOf(row));
  const percent = Math.round(tolerance * 100);
  const amount = fmtAmt(refAmount);
  putChip({
    type: "amount_range",
    value: `${refAmount.toFixed(2)}|${percent}`,
    refAmount,
    tolerance,
    label: tolerance === 0 ? `Amount = ${amount}` : `Amount ≈ ${amount} (±${percent}%)`,
  });
}

export function _filterByMerchant(id: number): void {
  const row = rowOf(id);
  if (!row) return;
  const value = textOf(row.desc);
  putChip({ type: "merchant", value, label: `Merchant: ${value}` });
}

export function _filterByCategory(id: number): void {
  const row = rowOf(id);
  if (!row || !catOf(row)) return;
  const [cat, sub] = [catOf(row), subOf(row)];
  const label = `Category: ${sub ? `${cat} · ${sub}` : cat}`;
  putChip({ type: "category_match", value: `${cat}|${sub}`, cat, sub: sub || null, label });
}

export function _dfFind(field: string, value: string): void {
  if (!value) return;
  const label = `${_dfFieldLabels.get(field) ?? field}: ${value}`;
  putChip({ type: "field_match", field, value, label });
}

export function _removeFilterChip(index: number): void {
  state._activeFilters = state._activeFilters.filter((_, place) => place !== index);
  applyFilters();
}

function rowOf(id: number): WorkspaceRow | undefined {
  return state.ALL_DATA.find((row) => row.id === id);
}

/** The chip takes the place of the one of its type. Without search and dates, it finds them all. */
function putChip(chip: FilterChip): void {
  state.search = "";
  state._activeFilters = [...state._activeFilters.filter(({ type }) => type !== chip.type), chip];
  setDatePreset("all");
}

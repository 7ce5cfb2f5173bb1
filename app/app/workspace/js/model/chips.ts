/** Filters that were made from a row with "Find like this", and how other rows are tested. */

import { fieldOf, textOf } from "#js/lib/records.ts";
import { amountOf, catOf, subOf } from "#js/row-fields.ts";
import type { WorkspaceRow } from "./rows.ts";

interface ChipOf<Type extends string> {
  type: Type;
  value: string;
  label: string;
}

export interface AmountChip extends ChipOf<"amount_range"> {
  refAmount: number;
  tolerance: number;
}

export interface CategoryChip extends ChipOf<"category_match"> {
  cat: string;
  sub: string | null;
}

export interface FieldChip extends ChipOf<"field_match"> {
  field: string;
}

export type FilterChip = AmountChip | ChipOf<"merchant"> | CategoryChip | FieldChip;

const IN_PARSED = ["merchant", "purpose", "method", "referenceId", "companyId"];

/** Both limits of a tolerance count as inside, although their products can miss them by a hair. */
const HAIR = 1e-6;

/** Returns a detail field's value as text, or "" if the row has none. */
export function _txFieldValue(row: WorkspaceRow, field: string): string {
  return textOf(fieldOf(IN_PARSED.includes(field) ? row.parsed : row, field));
}

/** Returns the chip's test. Build it once for a walk over many rows. */
export function chipTest(chip: FilterChip): (row: WorkspaceRow) => boolean {
  switch (chip.type) {
    case "amount_range":
      return isSimilarAmount(chip.refAmount, chip.tolerance);
    case "merchant":
      return (row) => textOf(row.desc) === chip.value;
    case "category_match":
      return isSameCategory(chip.cat, chip.sub);
    case "field_match":
      return (row) => _txFieldValue(row, chip.field) === chip.value;
  }
}

/** Without a tolerance, the amounts must agree to the cent. */
export function isSimilarAmount(
  refAmount: number,
  tolerance: number,
): (row: WorkspaceRow) => boolean {
  const cents = refAmount.toFixed(2);
  if (tolerance === 0) return (row) => Math.abs(amountOf(row)).toFixed(2) === cents;
  const least = refAmount * (1 - tolerance) - HAIR;
  const most = refAmount * (1 + tolerance) + HAIR;
  return (row) => {
    const size = Math.abs(amountOf(row));
    return size >= least && size <= most;
  };
}

export function isSameCategory(cat: string, sub: string | null): (row: WorkspaceRow) => boolean {
  return (row) => catOf(row) === cat && (!sub || subOf(row) === sub);
}

/** What search and replace is about to change in the rows that it has found. */

import { type BatchChanges, type TextReplacement, textFinder } from "#js/batch-changes.ts";
import { groupBy } from "#js/lib/lists.ts";
import { accountOf, catOf, parsedMerchantOf, subOf } from "#js/row-fields.ts";
import type { WorkspaceRow } from "../model/rows.ts";
import type { Labels } from "./picker.ts";

type Rows = readonly WorkspaceRow[];

/** The fields whose values can be replaced, in the order in which they are offered. */
export const ADDABLE_FIELDS = {
  merchant: { label: "Merchant", read: parsedMerchantOf },
  cat: { label: "Category", read: catOf },
  sub: { label: "Subcategory", read: subOf },
  account: { label: "Account", read: accountOf },
} as const;

export type FieldKey = keyof typeof ADDABLE_FIELDS;

/** A description's text is replaced, and the values of the other fields. */
export type ReplacedField = FieldKey | "desc";

/** "" for none. A category is replaced together with its subcategory. */
export type Replacement = string | Labels;

/** The replacement for each value that the found rows have in a field. A row without one has "". */
export type Mappings = ReadonlyMap<string, Replacement>;

export type FieldMappings = ReadonlyMap<FieldKey, Mappings>;

export interface Group {
  value: string;
  rows: Rows;
}

/** Returns the rows by their value of the field, the largest group first. */
export function groupsOf(rows: Rows, field: FieldKey): Group[] {
  const groups = groupBy(rows, ADDABLE_FIELDS[field].read);
  return [...groups]
    .map(([value, ofValue]) => ({ value, rows: ofValue }))
    .sort((a, b) => b.rows.length - a.rows.length);
}

/** Returns what the mappings change in the rows with this value, or undefined if nothing. */
export function mappingChanges(
  field: FieldKey,
  mappings: Mappings,
  value: string,
): BatchChanges | undefined {
  const replacement = mappings.get(value) ?? "";
  const text = typeof replacement === "string" ? replacement : replacement.cat;
  if (text === "" || text === value) return undefined;
  return typeof replacement === "string" ? { [field]: replacement } : replacement;
}

export function changesText({ find, replace }: TextReplacement): boolean {
  return find !== "" && find !== replace;
}

/** Returns how many of the rows the replacement and the mappings change. */
export function countChanges(
  rows: Rows,
  replacement: TextReplacement,
  fieldMappings: FieldMappings,
  isWritten: (row: WorkspaceRow, field: ReplacedField) => boolean,
): number {
  const tests = [...fieldMappings].flatMap(([field, mappings]) => {
    const changing = [...mappings.keys()].filter((value) => mappingChanges(field, mappings, value));
    const values = new Set(changing);
    const { read } = ADDABLE_FIELDS[field];
    const isMapped = (row: WorkspaceRow) => values.has(read(row)) && !isWritten(row, field);
    return values.size > 0 ? [isMapped] : [];
  });
  if (changesText(replacement)) {
    const finds = textFinder(replacement);
    tests.push((row) => finds(row.desc) && !isWritten(row, "desc"));
  }
  return tests.length > 0 ? rows.filter((row) => tests.some((test) => test(row))).length : 0;
}

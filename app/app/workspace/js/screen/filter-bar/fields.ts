/** The fields that a condition can look at, as the filter bar and the add-condition menu show them. */

import type { TableFilterCondition } from "../../model/conditions.ts";

export type ConditionField = TableFilterCondition["field"];

interface FieldLook {
  title: string;
  glyph: string;
  /** Of the menu while it shows the field's picker, in pixels. */
  menuWidth: number;
}

export const FIELDS: Record<ConditionField, FieldLook> = {
  category: { title: "Category", glyph: "tag", menuWidth: 240 },
  tag: { title: "Tags", glyph: "hash", menuWidth: 200 },
  text: { title: "Text", glyph: "type", menuWidth: 240 },
  amount: { title: "Amount", glyph: "dollar-sign", menuWidth: 200 },
};

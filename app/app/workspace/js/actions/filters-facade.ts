/** Narrows the list to one value, or takes that back if it is narrowed to it already. */

import { dropSecondClick } from "../kit/second-click.ts";
import { categoryText } from "../model/condition-texts.ts";
import type { NewCondition, TableFilterCondition } from "../model/conditions.ts";
import { state } from "../state/state.ts";
import { _showActionToast } from "./action-toast.ts";
import { addCondition, removeTblCondition, withNewId } from "./conditions.ts";
import { recordAction } from "./history.ts";

/** What the pivot calls the rows without tags. There is no condition that finds them. */
const UNTAGGED = "Untagged";

export const Filters = {
  addCategory(cat: string, sub?: string): void {
    const value = sub ? { cat, sub } : { cat };
    toggle(
      { field: "category", op: "is", values: [value] },
      (condition) =>
        condition.field === "category" &&
        condition.values.some((each) => each.cat === cat && (each.sub || "") === (sub ?? "")),
      `Category = ${categoryText(value, " › ")}`,
    );
  },

  addTag(tag: string): void {
    if (!tag || tag === UNTAGGED) return;
    toggle(
      { field: "tag", op: "is", values: [tag] },
      (condition) => condition.field === "tag" && condition.values.includes(tag),
      `Tag = ${tag}`,
    );
  },

  addText(text: string): void {
    if (!text) return;
    toggle(
      { field: "text", op: "is", values: [text] },
      (condition) => condition.field === "text" && condition.values.includes(text),
      `Description = ${text}`,
    );
  },
};

/** A condition that holds the value is removed whole, even if it holds others or says "is not". */
function toggle(
  wanted: NewCondition,
  holdsValue: (condition: TableFilterCondition) => boolean,
  text: string,
): void {
  // Otherwise a double click on a chart would narrow the list and at once take that back.
  dropSecondClick();
  const existing = state.tableFilters.conditions.find(holdsValue);
  if (existing) {
    removeTblCondition(existing.id);
    recordAction("REMOVE_FILTER", `Remove filter: ${text}`, { condition: existing });
    _showActionToast(`Filter removed: ${text}`);
    return;
  }
  const condition = withNewId(wanted);
  addCondition(condition);
  recordAction("ADD_FILTER", `Add filter: ${text}`, { condition });
  _showActionToast(`Filter added: ${text}`);
}

/** Fills the values of a condition in the picker panel that is shared with the tools. */

import { addEmptyCondition, setCondValues } from "../../actions/conditions.ts";
import { applyFilters } from "../../actions/filters.ts";
import { onNextFrame } from "../../kit/frames.ts";
import { categoryKey, categoryOfKey } from "../../model/conditions.ts";
import { state } from "../../state/state.ts";
import { picker } from "../../tools/picker.ts";
import { _closeTblPicker, _closeTblTypeMenu } from "./add-menu.ts";
import { type ConditionField, FIELDS } from "./fields.ts";
import { allTags } from "./list-picker.ts";

/** Opens the panel at the "+" of a condition, to replace the condition's values. */
export function _openTblPicker(id: number, trigger: HTMLElement): void {
  const condition = state.tableFilters.conditions.find((each) => each.id === id);
  if (!condition) return;
  _closeTblTypeMenu();
  switch (condition.field) {
    case "category":
      picker.open({
        mode: "category",
        multi: true,
        trigger,
        tree: state.CAT_TREE,
        selected: condition.values.map(categoryKey),
        onApply: (keys) => setCondValues(id, [...keys].map(categoryOfKey)),
      });
      break;
    case "tag":
      picker.open({
        mode: "list",
        multi: true,
        trigger,
        title: FIELDS.tag.title,
        items: allTags(),
        selected: condition.values,
        emptyLabel: "No tags found",
        onApply: (tags) => setCondValues(id, [...tags]),
      });
      break;
    default:
      picker.open({
        mode: "text",
        trigger,
        title: condition.field,
        textValues: condition.values.map(String),
        onApply: (texts) => setCondValues(id, [...texts]),
      });
  }
}

/** Adds a condition without values, which passes every row, and opens the panel on it. */
export function _startTblFilter(field: ConditionField): void {
  _closeTblTypeMenu();
  const id = addEmptyCondition(field);
  onNextFrame(() => {
    const trigger = document.querySelector<HTMLElement>(`[data-tbl-add="${id}"]`);
    if (trigger) _openTblPicker(id, trigger);
  });
}

/** Closes the panel and runs a pass. Nothing of our own calls this. */
export function _applyTblPicker(): void {
  _closeTblPicker();
  applyFilters();
}

/** The panel does this by itself now. The names stay for whoever still calls them. */
export function _tblPickerItemClick(): void {}
export function _filterTblPickerList(): void {}
export function _tblTextAdd(): void {}
export function _tblTextRemove(): void {}

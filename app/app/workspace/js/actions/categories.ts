/** The category tree of the sidebar: what is selected in it, and how it is shown. */

import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import { dropSecondClick } from "../kit/second-click.ts";
import {
  type CategoryUnit,
  isSelected,
  isSelectedByDefault,
  unitsOf,
} from "../model/category-units.ts";
import type { SortMode } from "../model/sorting.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";
import { applyFilters } from "./filters.ts";

/** Selects the whole category, or nothing of it if it is selected already. */
export function toggleCatParent(label: string): void {
  const units = state.CAT_TREE.filter((node) => node.label === label).flatMap(unitsOf);
  const wanted = !units.every(isSelected);
  for (const unit of units) unit.sel = wanted;
  finishToggle(wanted);
}

export function toggleCatSub(catLabel: string, subLabel: string): void {
  const sub = nodeOf(catLabel)?.subs.find(({ label }) => label === subLabel);
  if (!sub) return;
  sub.sel = !sub.sel;
  finishToggle(sub.sel);
}

/** Selects this category and nothing else. */
export function isolateCat(label: string): void {
  dropSecondClick();
  selectWhere((_, node) => node.label === label);
  showUnused();
  applyFilters();
}

/** Selects this subcategory and nothing else. */
export function isolateSub(parentLabel: string, subLabel: string): void {
  dropSecondClick();
  selectWhere((unit, node) => node.label === parentLabel && unit.label === subLabel);
  showUnused();
  applyFilters();
}

/** The result may be that nothing is selected. */
export function invertCatSelection(): void {
  selectWhere((unit) => !isSelected(unit));
  applyFilters();
}

export function resetCatFilter(): void {
  selectWhere(isSelectedByDefault);
  applyFilters();
}

export function _noCatsSelected(): boolean {
  return !state.CAT_TREE.flatMap(unitsOf).some(isSelected);
}

export function toggleCatUsed(): void {
  state.catShowUsedOnly = !state.catShowUsedOnly;
  events.emit("categories");
}

export function setCatSort(mode: SortMode): void {
  state.catSortMode = mode;
  events.emit("categories");
}

/** When a search ends, the categories fold that were unfolded during it. */
export function setCatSearch(text: string): void {
  if (state.catSearch !== "" && text === "") setExpanded(false);
  state.catSearch = text;
  events.emit("categories");
}

export function toggleCatExpand(label: string): void {
  const node = nodeOf(label);
  if (node) node.expanded = !node.expanded;
  events.emit("categories");
}

export function expandAllCats(): void {
  setExpanded(true);
  events.emit("categories");
}

export function collapseAllCats(): void {
  setExpanded(false);
  events.emit("categories");
}

export function toggleCatExpandAll(): void {
  if (isAnyCatExpanded()) collapseAllCats();
  else expandAllCats();
}

export function isAnyCatExpanded(): boolean {
  return state.CAT_TREE.some(({ expanded, subs }) => expanded && subs.length > 0);
}

function nodeOf(label: string): CategoryTreeNode | undefined {
  return state.CAT_TREE.find((node) => node.label === label);
}

function setExpanded(expanded: boolean): void {
  for (const node of state.CAT_TREE) node.expanded = expanded && node.subs.length > 0;
}

function selectWhere(isWanted: (unit: CategoryUnit, node: CategoryTreeNode) => boolean): void {
  for (const node of state.CAT_TREE) {
    for (const unit of unitsOf(node)) unit.sel = isWanted(unit, node);
  }
}

/** An empty selection would show nothing, so the last deselection restores the defaults. */
function finishToggle(isSelecting: boolean): void {
  // The list is sorted anew, and a double click would also press whatever has moved up.
  dropSecondClick();
  if (!isSelecting) showUnused();
  if (_noCatsSelected()) resetCatFilter();
  else applyFilters();
}

/** Keeps what has just been deselected in view. */
function showUnused(): void {
  state.catShowUsedOnly = false;
}

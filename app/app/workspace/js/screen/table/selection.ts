/** Shows which rows of the table are selected, and takes the presses on their check marks. */

import {
  clearSelection,
  selectAll,
  selectRange,
  toggleSelection,
} from "../../actions/selection.ts";
import { state } from "../../state/state.ts";
import { mainTable, tbody } from "./elements.ts";

/** Listens in the table, so that no press on a check mark opens its row. */
export function wireSelection(): void {
  mainTable.addEventListener("click", (event) => {
    const mark = event.target instanceof Element && event.target.closest(CHECK_MARKS);
    if (!(mark instanceof HTMLElement)) return;
    event.stopPropagation();
    if (mark.matches(".header-check")) toggleAll();
    else pressCheck(Number(mark.dataset.id), event.shiftKey);
  });
}

const CHECK_MARKS = ".row-check, .header-check";

function toggleAll(): void {
  if (shownSelection() === "all") clearSelection();
  else selectAll();
}

function pressCheck(id: number, extendsRange: boolean): void {
  const anchor = state._lastClickedId;
  if (extendsRange && anchor !== undefined) {
    selectRange(anchor, id);
    state._lastClickedId = id;
  } else toggleSelection(id);
}

/** Marks one row, or all of them, and tells the page how many rows are selected. */
export function showSelection(id?: number): void {
  if (id === undefined) updateSelectionUI();
  else {
    _updateSingleRowUI(id, state.selectedIds.has(id));
    showWholeSelection();
  }
}

export function updateSelectionUI(): void {
  for (const row of topRows()) markRow(row, state.selectedIds.has(Number(row.dataset.id)));
  showWholeSelection();
}

export function _updateSingleRowUI(id: number, selected: boolean): void {
  const row = topRowOf(id);
  if (row) markRow(row, selected);
}

export function _updateHeaderCheck(): void {
  const check = mainTable.querySelector(".header-check");
  if (!check) return;
  const shown = shownSelection();
  check.classList.toggle("checked", shown === "all");
  check.classList.toggle("indeterminate", shown === "some");
  check.ariaChecked = { all: "true", some: "mixed", none: "false" }[shown];
}

/** Returns the rows of the body that stand for a transaction, without details and sentinel. */
export function topRows(): HTMLElement[] {
  return [...tbody.querySelectorAll<HTMLElement>(":scope > tr[data-id]")];
}

/** Returns undefined for a row that is not drawn. */
export function topRowOf(id: number): HTMLElement | null {
  return tbody.querySelector(`:scope > tr[data-id="${id}"]`);
}

function markRow(row: HTMLElement, isSelected: boolean): void {
  row.classList.toggle("row-selected", isSelected);
  row.classList.toggle("kb-checked", isSelected);
  const check = row.querySelector(".row-check");
  check?.classList.toggle("checked", isSelected);
  if (check) check.ariaChecked = String(isSelected);
}

function showWholeSelection(): void {
  const count = state.selectedIds.size;
  document.body.classList.toggle("has-selection", count > 0);
  _updateHeaderCheck();
  document.dispatchEvent(new CustomEvent("selectionchange", { detail: { count } }));
}

function shownSelection(): "all" | "some" | "none" {
  const { filtered, selectedIds } = state;
  const count = filtered.reduce((total, { id }) => total + Number(selectedIds.has(id)), 0);
  if (count === 0) return "none";
  return count === filtered.length ? "all" : "some";
}

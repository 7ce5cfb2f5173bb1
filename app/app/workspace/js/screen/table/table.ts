/**
 * The table of the shown rows. It either has pages, or it is one list that grows by a batch whenever
 * the user comes near its end.
 */

import { h } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { textOf } from "#js/lib/records.ts";
import { accountOf, catOf, subOf } from "#js/row-fields.ts";
import { _visibleColCount } from "../../actions/columns.ts";
import { Filters } from "../../actions/filters-facade.ts";
import { state } from "../../state/state.ts";
import { showWhetherNoMatches } from "../no-matches.ts";
import { _dfCopy } from "./detail-fields.ts";
import { mainTable, tableWrap, tbody } from "./elements.ts";
import { _buildRowHtml, addRowActions, merchantContent } from "./row.ts";
import { markDrawnRows } from "./row-keys.ts";
import { topRowOf, topRows } from "./selection.ts";

export { mainTable, tableSkeleton, tableWrap, tbody } from "./elements.ts";

const _VS_BATCH = 50;

/** How many pixels below the visible part the list may end before the next batch is added. */
const LOAD_AHEAD = 200;

/** The empty row at the end of a list that has more rows than are drawn. */
const sentinelCell = h("td");
const sentinel = h("tr", { class: "vs-sentinel", "aria-hidden": "true" }, sentinelCell);

let _vsRenderedCount = 0;
let _vsObserver: IntersectionObserver | undefined;

/** Called once. */
export function wireTable(): void {
  tbody.addEventListener("dblclick", ({ target }) => {
    const cell = target instanceof Element ? target.closest(".is-filterable") : null;
    const id = Number(cell?.parentElement?.dataset.id);
    const tx = state.filtered.find((row) => row.id === id);
    if (tx) Filters.addCategory(catOf(tx), subOf(tx));
  });
  tbody.addEventListener("click", (event) => {
    const { target, detail } = event;
    const pressed = target instanceof Element ? target.closest("[data-action]") : null;
    // The second half of a double click would close the row that the first has opened.
    if (detail > 1 && pressed?.matches("tr")) event.stopPropagation();
  });
  tableWrap.addEventListener("scroll", loadAhead, { passive: true });
  for (const reached of ["pointerover", "focusin"]) {
    tbody.addEventListener(reached, ({ target }) => {
      const row = target instanceof Element && target.closest<HTMLElement>("tr[data-id]");
      if (row) addRowActions(row);
    });
  }
}

/**
 * Replaces all rows. An edit gives a new list of the same rows, which stays as long as it had grown,
 * so that the user keeps their place. Any other list is shown from its top.
 */
export function renderTable(): void {
  _vsObserver?.disconnect();
  const { filtered, virtualScroll, page, pageSize, viewMode } = state;
  mainTable.dataset.view = String(viewMode);
  const first = virtualScroll ? 0 : page * pageSize;
  const isSameList = topRows().every(
    ({ dataset }, index) => Number(dataset.id) === filtered[first + index]?.id,
  );
  const length = isSameList ? Math.max(_vsRenderedCount, _VS_BATCH) : _VS_BATCH;
  const end = first + (virtualScroll ? length : pageSize);
  _vsRenderedCount = 0;
  keepingFocus(tbody, () => tbody.replaceChildren(...rowsBetween(first, end)));
  if (virtualScroll) continueAfter(end);
  showWhetherNoMatches(tableWrap);
  markDrawnRows();
  if (!isSameList) tableWrap.scrollTop = 0;
}

/** Shows a field that the detail editor has stored, without disturbing the editor below the row. */
export function refreshRowFromEdit(txId: number, field: string): void {
  const top = topRowOf(txId);
  const tx = state.ALL_DATA.find(({ id }) => id === txId);
  if (!top || !tx) return;
  if (field === "merchant") {
    top.querySelector(".merchant-cell")?.replaceChildren(merchantContent(tx));
  } else if (field === "account") {
    const chip = top.nextElementSibling?.querySelector(".detail-account");
    for (const el of [top.querySelector(".account-cell"), chip]) el?.replaceChildren(accountOf(tx));
  }
}

/** Copies the row's description. */
export function _raCopyDesc(id: number): void {
  const tx = state.ALL_DATA.find((row) => row.id === id);
  if (tx) void _dfCopy(textOf(tx.desc));
}

function rowsBetween(start: number, end: number): HTMLTableRowElement[] {
  return state.filtered.slice(start, end).flatMap(_buildRowHtml);
}

function continueAfter(count: number): void {
  _vsRenderedCount = Math.min(count, state.filtered.length);
  if (_vsRenderedCount === state.filtered.length) return;
  sentinelCell.colSpan = _visibleColCount();
  tbody.append(sentinel);
  _vsSetupObserver();
  // Building the next rows in advance fills the caches that they are built from.
  requestIdleCallback(() => rowsBetween(_vsRenderedCount, _vsRenderedCount + _VS_BATCH));
}

/** Adds the next rows as soon as the end of the list is nearly in sight. */
function _vsSetupObserver(): void {
  _vsObserver = new IntersectionObserver(
    (entries) => entries.some(({ isIntersecting }) => isIntersecting) && addBatch(),
    { root: tableWrap, rootMargin: `${LOAD_AHEAD}px` },
  );
  _vsObserver.observe(sentinel);
}

/** The observer would notice a scroll one frame later, when the end may be in sight already. */
function loadAhead(): void {
  const { scrollHeight, scrollTop, clientHeight } = tableWrap;
  if (scrollHeight - scrollTop - clientHeight < LOAD_AHEAD) addBatch();
}

function addBatch(): void {
  if (!sentinel.isConnected) return;
  _vsObserver?.disconnect();
  const end = _vsRenderedCount + _VS_BATCH;
  sentinel.replaceWith(...rowsBetween(_vsRenderedCount, end));
  continueAfter(end);
}

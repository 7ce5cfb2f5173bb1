/** The list of all payments with the same description and amount. */

import { button, classes, h, setChildren } from "#js/lib/dom.ts";
import { textOf } from "#js/lib/records.ts";
import { descending } from "#js/lib/text.ts";
import { accountOf, amountOf, dayOf } from "#js/row-fields.ts";
import type { Transaction } from "#js/store.ts";
import { createOverlay } from "../../kit/overlay.ts";
import { press } from "../../kit/press.ts";
import { fmtAmt, fmtDate } from "../../model/formats.ts";
import { _fmtDurationLong, groupOf, statsOf } from "../../model/insights.ts";
import { state } from "../../state/state.ts";
import { expandRow } from "../table/detail.ts";
import { topRowOf } from "../table/selection.ts";

const similarPopupTitle = h("h2", { id: "similarPopupTitle" });
const similarPopupSummary = h("p", { id: "similarPopupSummary" });
const similarPopupBody = h("div", { id: "similarPopupBody" });
const panel = h(
  "div",
  { class: "similar-popup", "aria-labelledby": "similarPopupTitle" },
  h(
    "header",
    {},
    similarPopupTitle,
    button({ class: "quib-clear", "aria-label": "Close", ...press("_closeSimilarPopup") }, "×"),
  ),
  similarPopupSummary,
  similarPopupBody,
);

export const similarPopupOverlay = h("div", { id: "similarPopupOverlay" }, panel);

const popup = createOverlay(similarPopupOverlay, panel);

/**
 * Does nothing if no loaded row has this id. The title, summary and body elements are reused, so
 * each opening overwrites what the last one showed.
 */
export function _openSimilarPopup(id: number): void {
  const row = state.ALL_DATA.find((each) => each.id === id);
  if (!row) return;
  // The group is taken from all loaded rows, not from the filtered ones, so payments that the
  // filters hide are counted and listed too.
  const group = groupOf(row, state.ALL_DATA);
  const { count, total, first, last } = statsOf(group);
  const figures = [
    `${count} transactions`,
    _fmtDurationLong(first, last),
    `total ${fmtAmt(total)}`,
  ];
  similarPopupTitle.textContent = textOf(row.desc);
  // Figures that come out empty are dropped first, so no separator is left standing beside a gap.
  similarPopupSummary.textContent = figures.filter(Boolean).join(" · ");
  // toSorted makes a copy, so the array that groupOf returned keeps its order.
  const newestFirst = group.toSorted((a, b) => descending(dayOf(a), dayOf(b)));
  setChildren(similarPopupBody, ...newestFirst.map(lineOf));
  similarPopupBody.scrollTop = 0;
  popup.open();
}

export function _closeSimilarPopup(): void {
  popup.close();
}

/**
 * A zero amount gets the "pos" class, since only amounts below zero count as negative. A row
 * without a day shows an empty date instead of passing nothing to fmtDate.
 */
function lineOf(row: Transaction): HTMLElement {
  const amount = amountOf(row);
  return button(
    { class: "quib-menu-row", onclick: () => showInTable(row.id) },
    h("span", { class: "similar-popup__date" }, dayOf(row) && fmtDate(dayOf(row))),
    h("span", { class: "similar-popup__account quib-cut" }, accountOf(row)),
    h("span", { class: classes("amount-cell", amount < 0 ? "neg" : "pos") }, fmtAmt(amount)),
  );
}

/**
 * The popup goes first, so that it no longer covers the table. The row is expanded before it is
 * looked up, because the lookup needs what expandRow has drawn; if there is still no such row, the
 * scrolling is skipped.
 */
function showInTable(id: number): void {
  _closeSimilarPopup();
  expandRow(id);
  topRowOf(id)?.scrollIntoView({ block: "center" });
}

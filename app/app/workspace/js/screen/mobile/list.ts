/** The rows as cards, for a narrow browser window. Cards always have pages. */

import { button, classes, h } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { textOf } from "#js/lib/records.ts";
import { amountOf, dayOf } from "#js/row-fields.ts";
import { press } from "../../kit/press.ts";
import { fmtAmt, fmtDate } from "../../model/formats.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { state } from "../../state/state.ts";
import { showWhetherNoMatches } from "../no-matches.ts";
import { cardDetail } from "../table/card-detail.ts";
import { categoryLabel } from "../table/row.ts";

export const mobileList = h("div", { id: "mobileList" });

export function renderMobileList(): void {
  // Pages count from 0: with 25 to a page, page 1 starts at index 25 and ends before 50. On the
  // last page slice simply stops at the end of the rows.
  const first = state.page * state.pageSize;
  const rows = state.filtered.slice(first, first + state.pageSize);
  // The cards are all built anew, which would drop the focus from a pressed card; keepingFocus
  // wraps the swap for that reason.
  keepingFocus(mobileList, () => mobileList.replaceChildren(...rows.map(card)));
  // Has to come after the swap, since replaceChildren would also remove the note.
  showWhetherNoMatches(mobileList);
}

function card(tx: WorkspaceRow): HTMLElement {
  // state.expandedRow holds a single id, so at most the card with that id shows its details.
  const isExpanded = tx.id === state.expandedRow;
  const amount = amountOf(tx);
  const sign = amount < 0 ? "neg" : "pos";
  // Without a day the value itself is rendered, and fmtDate is not called.
  const date = dayOf(tx);
  return h(
    "div",
    {
      class: classes("tx-card", isExpanded && "expanded"),
      "data-id": tx.id,
      "data-key": tx.id,
      ...press("toggleExpand", tx.id),
    },
    h(
      "div",
      { class: "tx-card-top" },
      // The whole card can be pressed, and the keyboard reaches it here.
      button({ class: "tx-card-desc quib-cut", "aria-expanded": isExpanded }, textOf(tx.desc)),
      h("div", { class: `tx-card-amt ${sign}` }, fmtAmt(amount)),
    ),
    h(
      "div",
      { class: "tx-card-bottom" },
      h("div", { class: "tx-card-date" }, date && fmtDate(date)),
      h("div", { class: "tx-card-cat" }, ...categoryLabel(tx)),
    ),
    isExpanded && cardDetail(tx),
  );
}

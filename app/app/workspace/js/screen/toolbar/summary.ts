/** The totals of the shown rows. */

import { classes, h } from "#js/lib/dom.ts";
import { toCents } from "#js/lib/money.ts";
import { totalsOf } from "../../model/totals.ts";
import { state } from "../../state/state.ts";

/**
 * These elements are made once and placed in `summary`; `renderSummary` only changes their text,
 * class and visibility.
 */
const hStatCount = figure("hStatCount");
const hStatSpent = figure("hStatSpent", "debit");
const hStatDebitCnt = h("span", { id: "hStatDebitCnt" });
const hStatIn = figure("hStatIn", "credit");
const hStatCreditCnt = h("span", { id: "hStatCreditCnt" });
const hStatNet = figure("hStatNet");
const hStatTrue = figure("hStatTrue", "debit");
/**
 * Kept in a variable because the figure is hidden together with its caption.
 */
const hStatTrueWrap = stat(hStatTrue, "true spend");
hStatTrueWrap.id = "hStatTrueWrap";
hStatTrueWrap.title = "Money out without transfers and card payments";

/** For the toolbar, at its left. */
export const summary = h(
  "div",
  { class: "ws-summary", role: "group", "aria-label": "Totals of the shown transactions" },
  stat(hStatCount, "transactions"),
  stat(hStatSpent, hStatDebitCnt),
  stat(hStatIn, hStatCreditCnt),
  stat(hStatNet, "net"),
  hStatTrueWrap,
);

/**
 * `format` is bound to its formatter, so it works when taken out. It rounds to whole dollars:
 * 1234.56 gives "1,235".
 */
const { format } = new Intl.NumberFormat("en-US", { maximumFractionDigits: 0 });

export function renderSummary(): void {
  const { count, spent, debits, received, credits, trueSpend } = totalsOf(state.filtered).summary;
  // Subtracting fractions can leave a tiny remainder, as 0.3 - 0.1 gives 0.19999999999999998. The
  // difference goes through `toCents` before its sign is used below.
  const net = toCents(received - spent);
  hStatCount.textContent = count.toLocaleString();
  hStatSpent.textContent = `-$${format(spent)}`;
  hStatDebitCnt.textContent = `${debits} debits`;
  hStatIn.textContent = `+$${format(received)}`;
  hStatCreditCnt.textContent = `${credits} credits`;
  // The sign is written before the dollar sign, so the amount is formatted without its own: -1234
  // gives "-$1,234". Zero counts as positive.
  hStatNet.textContent = `${net >= 0 ? "+" : "-"}$${format(Math.abs(net))}`;
  // This overwrites the whole class, so the base class from `figure` has to be repeated here.
  hStatNet.className = `hdr-stat-n ${net >= 0 ? "credit" : "debit"}`;
  hStatTrue.textContent = `-$${format(trueSpend)}`;
  // Shown only when it is lower than the money out; otherwise it would repeat that figure.
  hStatTrueWrap.hidden = trueSpend >= spent;
}

function figure(id: string, tone?: "credit" | "debit"): HTMLElement {
  return h("span", { id, class: classes("hdr-stat-n", tone) });
}

function stat(value: HTMLElement, caption: HTMLElement | string): HTMLElement {
  return h("div", { class: "hdr-stat" }, value, h("span", { class: "hdr-stat-l" }, caption));
}

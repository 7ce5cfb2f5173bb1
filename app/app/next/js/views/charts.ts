/** Where the money goes: all spending by category, and the last twelve months as bars. */

import { aggregateMonthly } from "#js/chart-figures.ts";
import { h } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { listTransactions, type Transaction } from "../data/store-adapter.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import { showNothingYet } from "./_shared/nothing-yet.ts";
import { loadView } from "./_shared/view-load.ts";
import style from "./charts/charts.css?inline";
import { renderMonthlyChart, renderSpendChart } from "./charts/month-charts.ts";
import { createPivotStrip } from "./charts/pivot-strip.ts";

const EMPTY = { title: "No data yet", text: "Import transactions to see charts." };

export function mount(host: HTMLElement, ctx: ViewContext): ViewHandle {
  addStyleOnce("quib-charts-view-styles-v1", style);
  const body = host.appendChild(h("div", { class: "charts" }));
  const strip = createPivotStrip((filters) => ctx.navigate("transactions", filters));
  const monthCards = h("div", { class: "charts-months" });
  // The page and the strip are built once and outlive each reload. Only the month cards get new
  // content, and the strip updates itself.
  const page = h("div", { class: "charts-page" }, strip.el, monthCards);
  const load = loadView(body, { name: "charts", read: () => listTransactions(), show });

  function show(rows: readonly Transaction[]): void {
    // An empty store shows the message in place of the page, which stays detached until rows
    // arrive.
    if (rows.length === 0) {
      showNothingYet(body, ctx, EMPTY);
      return;
    }
    const months = aggregateMonthly(rows, new Date());
    // Replacing the cards removes a focused month from the document, so the focus has to be
    // restored on its successor.
    keepingFocus(monthCards, () =>
      monthCards.replaceChildren(renderMonthlyChart(months), renderSpendChart(months)),
    );
    strip.show(rows);
    // The page goes in on the first rows or after the empty message. Inserting it again on each
    // reload would take the focus from whatever holds it.
    if (!page.isConnected) body.replaceChildren(page);
  }

  // The strip is torn down separately, because it does not belong to `load`.
  function unmount(): void {
    load.unmount();
    strip.destroy();
    host.replaceChildren();
  }

  return { reload: () => void load.reload(), unmount };
}

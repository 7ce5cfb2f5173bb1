/** The first screen: net worth, the month's spending and the latest payments, as of any day. */

import { readHistory } from "#js/home-figures.ts";
import { h } from "#js/lib/dom.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { listTransactions, type Transaction } from "../data/store-adapter.ts";
import { openEditTxnModal } from "../ui/edit-txn-modal.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import { showNothingYet } from "./_shared/nothing-yet.ts";
import { loadView } from "./_shared/view-load.ts";
import { createDashboard } from "./home/dashboard.ts";
import style from "./home/home.css?inline";

const EMPTY = {
  title: "No transactions yet",
  text: "Import a CSV or connect a bank to get started.",
};

export function mount(host: HTMLElement, ctx: ViewContext): ViewHandle {
  addStyleOnce("quib-home-view-styles-v1", style);
  const body = host.appendChild(h("div", { class: "home" }));
  const dashboard = createDashboard({ navigate: (view) => ctx.navigate(view), edit });
  const load = loadView(body, { name: "home", read: () => listTransactions(), show });
  const reload = () => void load.reload();

  function show(rows: readonly Transaction[]): void {
    const history = readHistory(rows);
    if (!history) {
      showNothingYet(body, ctx, EMPTY);
      return;
    }
    if (!body.contains(dashboard.el)) body.replaceChildren(dashboard.el);
    dashboard.show(history);
  }

  function edit(row: Transaction): void {
    // The dialog does not wait for the reload, so it returns the focus to a row that still exists.
    openEditTxnModal(row, { onSaved: () => (load.signal.aborted ? ctx.refresh?.() : reload()) });
  }

  function unmount(): void {
    load.unmount();
    dashboard.destroy();
    host.replaceChildren();
  }

  return { reload, unmount };
}

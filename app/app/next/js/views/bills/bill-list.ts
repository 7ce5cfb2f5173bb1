/** The view behind Bills and Subscriptions: recurring charges in cards, grouped by cadence. */

import {
  type BillGroup,
  type BillRow,
  buildRows,
  groupBills,
  monthlyCost,
} from "#js/bill-figures.ts";
import { h } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { formatMoney } from "#js/lib/money.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { plural } from "#js/lib/text.ts";
import { createCardList, type HeaderFigures } from "#js/ui/card-list.ts";
import { listTransactions, type Transaction } from "../../data/store-adapter.ts";
import type { ViewContext, ViewHandle } from "../../view.ts";
import { nextStep } from "../_shared/stored-list.ts";
import { loadView } from "../_shared/view-load.ts";
import style from "./bills.css?inline";
import { rowBinding } from "./row.ts";

export interface BillListOptions {
  /** Names the view in the log. */
  name: string;
  /** Only the transactions that pass are searched for recurring charges. By default all are. */
  rowTest?(row: Transaction): boolean;
  collapsedStorageKey: string;
  emptyText: string;
}

export function mountBillList(
  host: HTMLElement,
  ctx: ViewContext,
  { name, rowTest, collapsedStorageKey, emptyText }: BillListOptions,
): ViewHandle {
  addStyleOnce("quib-bills-view-styles-v1", style);
  const body = host.appendChild(h("div", { class: "view-cards" }));
  const load = loadView(body, { name, failureLead: "", read: () => listTransactions(), show });

  // The list keeps its only state, the collapsed groups, in storage, so a reload can build it anew.
  function show(rows: readonly Transaction[]): void {
    const groups = groupBills(buildRows(rowTest ? rows.filter(rowTest) : rows));
    const now = new Date();
    const emptyStep = nextStep(ctx, rows.length > 0);
    emptyStep.dataset.key = "next-step";
    keepingFocus(body, () =>
      createCardList<BillRow, BillGroup>(body, {
        groups,
        renderRow: (bill) => rowBinding(bill, now),
        formatGroupHeader,
        collapsedStorageKey,
        density: "compact",
        emptyText,
        emptyStep,
      }),
    );
  }

  function unmount(): void {
    load.unmount();
    host.replaceChildren();
  }

  return { reload: () => void load.reload(), unmount };
}

function formatGroupHeader({ rows }: BillGroup): HeaderFigures {
  return {
    delta: plural(rows.length, "merchant"),
    deltaKind: "flat",
    total: `${formatMoney(monthlyCost(rows), { form: "whole" })}/mo`,
  };
}

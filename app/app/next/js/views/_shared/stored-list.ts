/** A view that is a transaction list over all that is stored. */

import { messageOf } from "@quibra/common";
import { h } from "../../../../js/lib/dom.ts";
import {
  deleteTransactionsByIds,
  listTransactions,
  updateTransaction,
} from "../../data/store-adapter.ts";
import { textButton } from "../../ui/controls.ts";
import type { ViewContext } from "../../view.ts";
import { createTxnListView, type TxnList, type TxnListOptions } from "./txn-list.ts";

export interface StoredListOptions extends TxnListOptions {
  /** Names the view in the log. */
  name: string;
  /** Stands before the message where the rows cannot be read. */
  failureLead?: string;
}

export function mountStoredList(
  host: HTMLElement,
  ctx: ViewContext,
  { name, failureLead = "", ...options }: StoredListOptions,
): TxnList {
  let isMounted = true;
  const list = createTxnListView(host, {
    onUpdateTransaction: updateTransaction,
    onDeleteTransactions: deleteTransactionsByIds,
    onLateChange: ctx.refresh,
    renderNextStep: (loadedCount) => nextStep(ctx, loadedCount > 0),
    ...options,
  });

  async function load(): Promise<void> {
    try {
      const rows = await listTransactions();
      if (isMounted) list.setRows(rows);
    } catch (error) {
      console.error(`[${name}] load failed`, error);
      if (!isMounted) return;
      list.destroy();
      host.append(h("p", { class: "view-error", role: "alert" }, failureLead + messageOf(error)));
    }
  }

  void load();
  return {
    ...list,
    destroy() {
      isMounted = false;
      list.destroy();
    },
  };
}

/** On to the transactions where there are some, else to bringing some in. */
export function nextStep({ navigate }: ViewContext, hasRows: boolean): HTMLElement {
  return hasRows
    ? textButton("Show transactions", undefined, { onclick: () => navigate("transactions") })
    : textButton("Import transactions", "primary", { onclick: () => navigate("import") });
}

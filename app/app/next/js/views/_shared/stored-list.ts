/** A view that is a transaction list over all that is stored. */

import { messageOf } from "@quibra/common";
import { h } from "#js/lib/dom.ts";
import { textButton } from "#js/ui/controls.ts";
import { showToast } from "#js/ui/toast.ts";
import {
  deleteTransactionsByIds,
  listTransactions,
  updateTransaction,
} from "../../data/store-adapter.ts";
import type { ViewContext, ViewHandle } from "../../view.ts";
import { createTxnListView, type TxnList, type TxnListOptions } from "./txn-list.ts";

export interface StoredListOptions extends TxnListOptions {
  /** Names the view in the log. */
  name: string;
  /** Stands before the message where the rows cannot be read. */
  failureLead?: string;
}

export interface StoredList extends TxnList {
  /** The handle that the view returns to the shell. */
  handle: ViewHandle;
}

export function mountStoredList(
  host: HTMLElement,
  ctx: ViewContext,
  { name, failureLead = "", ...options }: StoredListOptions,
): StoredList {
  let isMounted = true;
  const list = createTxnListView(host, {
    onUpdateTransaction: updateTransaction,
    onDeleteTransactions: deleteTransactionsByIds,
    onLateChange: ctx.refresh,
    renderNextStep: (loadedCount) => nextStep(ctx, loadedCount > 0),
    ...options,
  });

  const handle: ViewHandle = { unmount: destroy, reload: () => void load(warnOfStaleRows) };

  // The store answers reads and writes in order, so a load never undoes an edit made meanwhile.
  async function load(onFailure: (reason: string) => void): Promise<void> {
    try {
      const rows = await listTransactions();
      if (isMounted) list.setRows(rows);
    } catch (error) {
      console.error(`[${name}] load failed`, error);
      if (isMounted) onFailure(messageOf(error));
    }
  }

  function replaceWithError(reason: string): void {
    destroy();
    // There is no list left to reload, so the next refresh has to remount the view.
    handle.reload = undefined;
    host.append(h("p", { class: "view-error", role: "alert" }, failureLead + reason));
  }

  function destroy(): void {
    isMounted = false;
    list.destroy();
  }

  void load(replaceWithError);
  return { ...list, destroy, handle };
}

/** A failed reload leaves the list as it is, because it may hold an unsaved edit. */
function warnOfStaleRows(reason: string): void {
  showToast(`Failed to load transactions: ${reason}`, { type: "error" });
}

/** On to the transactions where there are some, else to bringing some in. */
export function nextStep({ navigate }: ViewContext, hasRows: boolean): HTMLElement {
  return hasRows
    ? textButton("Show transactions", undefined, { onclick: () => navigate("transactions") })
    : textButton("Import transactions", "primary", { onclick: () => navigate("import") });
}

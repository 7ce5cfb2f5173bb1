/** Every recurring charge, with what it costs in a month. */

import type { ViewContext, ViewHandle } from "../view.ts";
import { mountBillList } from "./bills/bill-list.ts";

export function mount(host: HTMLElement, ctx: ViewContext): ViewHandle {
  return mountBillList(host, ctx, {
    name: "bills",
    collapsedStorageKey: "bills.collapsedGroups",
    emptyText: "Bills appear here once a merchant has 3+ recurring charges.",
  });
}

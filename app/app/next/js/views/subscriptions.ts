/** The Bills view over the charges that count as subscriptions. */

import { createSubscriptionTest } from "#js/bill-figures.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import { mountBillList } from "./bills/bill-list.ts";

/**
 * Leaves all the work to `mountBillList` and supplies only what sets this list apart. The storage
 * key is its own, and the row test is created anew for each mount.
 */
export function mount(host: HTMLElement, ctx: ViewContext): ViewHandle {
  return mountBillList(host, ctx, {
    name: "subscriptions",
    rowTest: createSubscriptionTest(),
    collapsedStorageKey: "subscriptions.collapsedGroups",
    emptyText: "Subscriptions appear here once a tagged merchant has 3+ recurring charges.",
  });
}

/** All of the user's transactions. Other screens open it on one category or subcategory. */

import { createFilterState } from "#js/table/filter-state.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import { mountStoredList, type StoredList } from "./_shared/stored-list.ts";
import { transactionDims } from "./_shared/txn-dims.ts";

export function mount(host: HTMLElement, ctx: ViewContext): ViewHandle {
  // `list` is declared further down, so this callback must not run before `mountStoredList` has
  // returned: an earlier call would throw a ReferenceError.
  const filterState = createFilterState({ dims: transactionDims(() => list.getRawRows()) });
  for (const dim of ["cat", "sub"]) {
    const value = ctx.params[dim];
    // A missing or empty parameter adds no filter; with both present, both filters are set before
    // the list mounts.
    if (value) filterState.add({ dim, op: "eq", value });
  }
  const list: StoredList = mountStoredList(host, ctx, {
    name: "transactions",
    failureLead: "Failed to load transactions: ",
    filterState,
  });
  return list.handle;
}

/** The review queue: the transactions that are flagged, or have no category. */

import { h } from "#js/lib/dom.ts";
import { catOf } from "#js/row-fields.ts";
import { createFilterState } from "#js/table/filter-state.ts";
import type { Transaction } from "../data/store-adapter.ts";
import type { BulkAction } from "../ui/bulk-action-bar.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import { mountStoredList, type StoredList } from "./_shared/stored-list.ts";
import { transactionDims } from "./_shared/txn-dims.ts";
import { countText, type ExtraColumn } from "./_shared/txn-list/columns.ts";
import { mutedDash, type TxnList } from "./_shared/txn-list.ts";

/**
 * The order here is that of the figures in the stats line. The filter's options and the locked
 * condition use the same list.
 */
const REASONS = ["flagged", "uncategorized"] as const;
/**
 * Shared by both bulk actions and the menu's Categorize. Without it a flagged row would stay in
 * the queue after getting a category.
 */
const REVIEWED = { needsReview: false };

const REASON_COLUMN: ExtraColumn = {
  key: "reason",
  label: "Reason",
  width: "130px",
  icon: "flag",
  insertAt: "after:raw",
  sortValue: reasonOf,
  format(_, row) {
    const reason = reasonOf(row);
    if (!reason) return mutedDash();
    return h("span", { class: `review-reason review-reason--${reason}` }, reason);
  },
};

/**
 * The filter state and the list need each other, so the state is made first and reaches the list
 * through a callback. That callback must not run before `list` is assigned, or it throws.
 */
export function mount(host: HTMLElement, ctx: ViewContext): ViewHandle {
  const filterState = createFilterState<Transaction>({
    dims: {
      ...transactionDims(() => list.getRawRows()),
      reason: { label: "Reason", type: "enum", options: REASONS, hidden: true, accessor: reasonOf },
    },
  });
  // Locked, so the user's own filter can narrow the queue but not widen it: a row without a reason
  // stays out.
  filterState.addLocked({ dim: "reason", op: "in", value: REASONS });
  const list: StoredList = mountStoredList(host, ctx, {
    name: "review",
    filterState,
    storageKeyPrefix: "quib-next-review",
    emptyTextEmpty: "All transactions reviewed — nothing in the queue.",
    emptyTextFiltered: "No matches.",
    extraColumns: [REASON_COLUMN],
    renderStats,
    bulkActions: reviewActions(() => list),
    menuCategorizePatch: REVIEWED,
  });
  return list.handle;
}

/**
 * The flag wins over a missing category, so a row has at most one reason and is counted once.
 * Marking a row without a category as reviewed therefore changes its reason to "uncategorized" and
 * leaves it in the queue.
 */
function reasonOf(row: Transaction): (typeof REASONS)[number] | undefined {
  if (row.needsReview) return "flagged";
  return catOf(row) ? undefined : "uncategorized";
}

function reviewActions(getList: () => TxnList): BulkAction<number>[] {
  return [
    {
      id: "categorize",
      label: "Categorize…",
      variant: "primary",
      onClick: (ids, button) => getList().bulk.bulkCategorize(ids, button, REVIEWED),
    },
    {
      id: "accept",
      label: "Mark reviewed",
      async onClick(ids) {
        // Handles its own failures under this label; the selection is released afterwards even if
        // some rows could not be written.
        await getList().bulk.bulkPatch(ids, REVIEWED, "[review] accept failed");
        // It takes a moment, in which the next rows may have been selected.
        getList().deselect(ids);
      },
    },
    { id: "clear", label: "Clear", variant: "ghost", onClick: () => getList().clearSelection() },
  ];
}

function renderStats(rows: readonly Transaction[], loadedCount: number, search: string): Node {
  const stat = (figure: string | number, word: string) =>
    h("span", { class: "txn-stat" }, h("b", {}, figure), ` ${word}`);
  // Counts the rows that are shown, so the figures follow the search and the filter.
  const countOf = (reason: string) => rows.filter((row) => reasonOf(row) === reason).length;
  return h(
    "div",
    { class: "txn-stats" },
    stat(countText(rows.length, loadedCount, search), "pending"),
    ...REASONS.map((reason) => stat(countOf(reason), reason)),
  );
}

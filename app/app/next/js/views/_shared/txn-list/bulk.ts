/** What can be done to many transactions at once. */

import { failureText } from "#js/import/failure-text.ts";
import type { Anchor } from "#js/lib/popover.ts";
import { plural } from "#js/lib/text.ts";
import type { CategoryBranch } from "#js/table/predicates.ts";
import { copyText } from "#js/ui/clipboard.ts";
import { showToast } from "#js/ui/toast.ts";
import type { Transaction } from "../../../data/store-adapter.ts";
import type { BulkAction } from "../../../ui/bulk-action-bar.ts";
import { openCatPicker } from "../../../ui/cat-picker.ts";
import type { TxnPatch } from "../../../ui/txn-form.ts";
import type { TxnDiagnostics } from "./diagnostics.ts";

type Ids = readonly number[];

/** A row that cannot be written stays as it is, and the others are written all the same. */
export interface BulkOperations {
  /** Asks for the category. `extraPatch` is written with it. */
  bulkCategorize(ids: Ids, anchor: Anchor, extraPatch?: TxnPatch): void;
  bulkFlag(ids: Ids, needsReview: boolean): Promise<void>;
  /** One row after another in the order of the ids; each failure is logged under `report`. */
  bulkPatch(ids: Ids, patch: TxnPatch, report: string): Promise<void>;
  bulkCopyAsJson(ids: Ids): Promise<void>;
  /** Asks first. */
  bulkDelete(ids: Ids): Promise<void>;
}

/** What the operations need of their list. */
export interface BulkTarget {
  catTree: readonly CategoryBranch[];
  getRows(): readonly Transaction[];
  getDiagnostics(row: Transaction): TxnDiagnostics | undefined;
  /** Both change the store and then the loaded rows. They throw, and draw nothing. */
  write(id: number, patch: TxnPatch): Promise<void>;
  remove(ids: Ids): Promise<void>;
  /** Shows that the work is under way, and draws the list when it has ended. */
  whileBusy(work: () => Promise<void>): Promise<void>;
}

export function createBulkOperations(list: BulkTarget): BulkOperations {
  function rowsOf(ids: Ids): Transaction[] {
    const wanted = new Set(ids);
    return list.getRows().filter(({ id }) => wanted.has(id));
  }

  const inLoadOrder = (ids: Ids) => rowsOf(ids).map(({ id }) => id);

  function bulkPatch(ids: Ids, patch: TxnPatch, report: string): Promise<void> {
    return list.whileBusy(async () => {
      const failures: unknown[] = [];
      for (const id of ids) {
        await list.write(id, patch).catch((error) => {
          console.error(report, id, error);
          failures.push(error);
        });
      }
      if (failures.length === 0) return;
      const share = `${failures.length} of ${plural(ids.length, "transaction")}`;
      showToast(`Save failed: ${failureText(failures[0])} (${share})`, { type: "error" });
    });
  }

  return {
    bulkPatch,
    bulkCategorize(ids, anchor, extraPatch) {
      openCatPicker({
        tree: list.catTree,
        anchor,
        onSelect: (choice) =>
          bulkPatch(inLoadOrder(ids), { ...choice, ...extraPatch }, "[txn-list] bulk categorize"),
      });
    },
    bulkFlag: (ids, needsReview) =>
      bulkPatch(inLoadOrder(ids), { needsReview }, "[txn-list] bulk flag"),
    async bulkCopyAsJson(ids) {
      const rows = rowsOf(ids).map((row) => ({ ...row, diagnostics: list.getDiagnostics(row) }));
      if (rows.length === 0) return;
      if (!(await copyText(JSON.stringify(rows.length > 1 ? rows : rows[0], null, 2)))) return;
      showToast(`Copied ${subjectOf(rows.length)} as JSON`, { type: "success" });
    },
    async bulkDelete(ids) {
      if (!confirm(`Delete ${subjectOf(ids.length)}? This cannot be undone.`)) return;
      try {
        await list.whileBusy(() => list.remove(ids));
      } catch (error) {
        console.error("[txn-list] delete failed", error);
        showToast(`Delete failed: ${failureText(error)}`, { type: "error" });
      }
    },
  };
}

export function defaultBulkActions(bulk: BulkOperations, clear: () => void): BulkAction<number>[] {
  return [
    { id: "categorize", label: "Categorize…", variant: "primary", onClick: bulk.bulkCategorize },
    { id: "flag", label: "Flag for review", onClick: (ids) => bulk.bulkFlag(ids, true) },
    { id: "copy-json", label: "Copy as JSON", onClick: bulk.bulkCopyAsJson },
    { id: "clear", label: "Clear", variant: "ghost", onClick: clear },
  ];
}

function subjectOf(count: number): string {
  return count > 1 ? `${count} transactions` : "transaction";
}

/** The menu of a transaction's row. It acts on all selected rows, where that makes sense. */

import { pointAnchor } from "#js/lib/popover.ts";
import { rawOf } from "#js/row-fields.ts";
import { copyText } from "#js/ui/clipboard.ts";
import type { ContextMenuItem } from "#js/ui/context-menu.ts";
import type { Transaction } from "../../../data/store-adapter.ts";
import { openEditTxnModal } from "../../../ui/edit-txn-modal.ts";
import type { TxnPatch } from "../../../ui/txn-form.ts";
import type { BulkOperations } from "./bulk.ts";

export interface RowMenuOptions {
  row: Transaction;
  /** The selected rows, this one among them. */
  ids: readonly number[];
  /** Where the pointer is. */
  x: number;
  y: number;
  bulk: BulkOperations;
  /** Further fields to write with a chosen category. */
  categorizePatch?: TxnPatch;
  onSaved(row: Transaction): void;
}

export function rowMenuItems(options: RowMenuOptions): ContextMenuItem[] {
  const { row, ids, x, y, bulk, categorizePatch, onSaved } = options;
  const several = ids.length > 1;
  const count = several ? ` ${ids.length}` : "";
  const pointer = pointAnchor(x, y);
  const copy = (value: unknown) => () => copyText(String(value ?? ""));
  return [
    {
      label: `Edit${count}…`,
      disabled: several,
      onClick: () => openEditTxnModal(row, { onSaved }),
    },
    {
      label: `Categorize${count}…`,
      onClick: () => bulk.bulkCategorize(ids, pointer, categorizePatch),
    },
    { label: `Flag${count} for review`, onClick: () => bulk.bulkFlag(ids, true) },
    { divider: true },
    { label: "Copy merchant", disabled: several, onClick: copy(rawOf(row)) },
    { label: "Copy amount", disabled: several, onClick: copy(row.amount) },
    { label: `Copy${count} as JSON`, onClick: () => bulk.bulkCopyAsJson(ids) },
    { divider: true },
    { label: `Delete${count}`, destructive: true, onClick: () => bulk.bulkDelete(ids) },
  ];
}

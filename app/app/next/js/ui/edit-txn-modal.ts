/** The dialog in which one transaction is edited. It stores the change itself. */

import { CAT_TREE } from "#js/classify/category-tree.ts";
import { failureText } from "#js/import/failure-text.ts";
import { h } from "#js/lib/dom.ts";
import { withFields } from "#js/lib/records.ts";
import { labelled } from "#js/ui/controls.ts";
import { type Transaction, updateTransaction } from "../data/store-adapter.ts";
import { closeCatPicker } from "./cat-picker.ts";
import { type ModalHandle, openModal } from "./modal.ts";
import { createTxnForm } from "./txn-form.ts";

export interface EditTxnOptions {
  /** Gets the transaction as it is now, but for the store's new stamps. */
  onSaved?(saved: Transaction): unknown;
}

/**
 * The form holds the input and `save` carries it on: read, store, report, close. The transaction
 * passed in is not changed; `onSaved` gets it with the patch laid over it.
 */
export function openEditTxnModal(txn: Transaction, options: EditTxnOptions = {}): ModalHandle {
  const form = createTxnForm(txn, { tree: CAT_TREE, notesLines: 2 });

  async function save(close: () => void): Promise<void> {
    const patch = form.read();
    // The form gives no patch for input that it refuses, such as an amount of "31.50-". The dialog
    // then stays open for a correction.
    if (!patch) return;
    try {
      await updateTransaction(txn.id, patch);
      await options.onSaved?.(withFields(txn, patch));
      // Reached only when nothing above has thrown, so after a failure the dialog stays and keeps
      // what was typed.
      close();
    } catch (error) {
      console.error("[edit-txn] save failed", error);
      alert(`Save failed: ${failureText(error)}`);
    }
  }

  // However the dialog is closed, `onClose` also closes a category picker that is still open.
  return openModal({
    title: "Edit transaction",
    size: "md",
    content: h(
      "div",
      { class: "txn-form txn-form--dialog" },
      labelled("Merchant", form.raw, "txn-form__wide"),
      labelled("Date", form.date),
      labelled("Amount", form.amount),
      form.amountMessage,
      labelled("Account", form.account),
      labelled("Category", form.category),
      labelled("Notes", form.notes, "txn-form__wide"),
      form.needsReview,
    ),
    actions: [
      { label: "Cancel", variant: "ghost", onClick: (close) => close() },
      { label: "Save", variant: "primary", onClick: save },
    ],
    onClose: closeCatPicker,
  });
}

/** The editor that opens under a transaction's row. It hands the change to its caller to store. */

import { CAT_TREE } from "#js/classify/category-tree.ts";
import { attempt } from "#js/lib/attempt.ts";
import { h } from "#js/lib/dom.ts";
import { fieldOf } from "#js/lib/records.ts";
import { amountOf, tagsOf } from "#js/row-fields.ts";
import type { CategoryBranch } from "#js/table/predicates.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import type { Transaction } from "../data/store-adapter.ts";
import { createTxnForm, type TxnPatch } from "./txn-form.ts";

export interface RowExpanderOptions {
  /**
   * Gets every form field, changed or not, and is not called while the amount is unreadable. The
   * editor stays open until the caller removes it.
   */
  onSave?(patch: TxnPatch): void;
  onCancel?(): void;
  /** How the row came to its category, or an `error`. Asked once. */
  getDiagnostics?(row: Transaction): object | undefined;
  catTree?: readonly CategoryBranch[];
}

const RAW_FIELDS = "raw desc merchant account amount date id importedAt source balance tags";

/** The caller puts it on the page, and takes it away again. */
export function buildTxnRowExpander(row: Transaction, options: RowExpanderOptions = {}) {
  // One line makes the notes an `input` rather than a `textarea`, and `takeKey` relies on that:
  // Escape in a textarea would cancel at once.
  const form = createTxnForm(row, { tree: options.catTree ?? CAT_TREE, notesLines: 1 });
  // Taken from the stored row when the editor is built, so typing another amount does not change
  // it. An amount of -12.5 gives "Debit"; zero gives "Credit".
  const direction = amountOf(row) < 0 ? "Debit" : "Credit";
  const cancel = () => options.onCancel?.();

  const el: HTMLFormElement = h(
    "form",
    {
      class: "txn-form txn-expander",
      "data-id": row.id,
      "aria-label": "Edit transaction",
      novalidate: true,
      tabindex: -1,
      onsubmit: save,
      onkeydown: takeKey,
    },
    labelled("Date", form.date),
    labelled("Amount", form.amount),
    labelled("Account", form.account),
    labelled("Direction", h("span", { class: "quib-chip txn-expander__direction" }, direction)),
    form.amountMessage,
    labelled("Merchant / Description", form.raw, "txn-form__wide"),
    labelled("Category", form.category),
    labelled("Subcategory", form.sub),
    labelled("Notes", form.notes),
    form.needsReview,
    block("Diagnostics", diagnosticsText(options.getDiagnostics?.(row))),
    block("Raw transaction", rawText(row)),
    h(
      "div",
      { class: "txn-expander__actions txn-form__wide" },
      textButton("Cancel", "ghost", { onclick: cancel }),
      textButton("Save", "primary", { type: "submit" }),
    ),
  );
  // The caller attaches the form only after this function returns, and an element that is not on
  // the page cannot take focus.
  setTimeout(() => {
    form.raw.focus({ preventScroll: true });
    form.raw.select();
  });

  // Serves both the submit event and the key shortcut. Preventing the default keeps the browser
  // from loading a new page, and from submitting a second time after Ctrl+Enter in a field.
  function save(event: Event): void {
    event.preventDefault();
    const patch = form.read();
    if (patch) options.onSave?.(patch);
  }

  function takeKey(event: KeyboardEvent): void {
    // While an input method is composing text, Enter and Escape belong to it.
    if (event.defaultPrevented || event.isComposing) return;
    if (event.key === "Enter" && (event.metaKey || event.ctrlKey)) save(event);
    if (event.key !== "Escape") return;
    // Keeps handlers further up the page from also acting on this Escape.
    event.stopPropagation();
    // The first Escape only leaves the field, so that a slip does not cost what was typed.
    if (event.target instanceof HTMLInputElement) el.focus({ preventScroll: true });
    else cancel();
  }

  return el;
}

function block(label: string, text: string): HTMLElement {
  return labelled(label, h("pre", { tabindex: 0 }, text), "txn-expander__block");
}

/**
 * An `error` hides all the other diagnostics. `JSON.stringify` throws on a circular object, hence
 * the plain string as a last resort.
 */
function diagnosticsText(diagnostics: object | undefined): string {
  if (!diagnostics) return "(no diagnostics — model never ran on this row)";
  const error = fieldOf(diagnostics, "error");
  if (error) return `error: ${error}`;
  return attempt(() => JSON.stringify(diagnostics, null, 2)) ?? String(diagnostics);
}

function rawText(row: Transaction): string {
  // A description equal to the raw text is blanked, so that the same text is not listed twice.
  const shown = { ...row, desc: row.desc === row.raw ? "" : row.desc };
  const lines = RAW_FIELDS.split(" ").flatMap((name) => {
    const value = name === "tags" ? tagsOf(row).join(", ") : (fieldOf(shown, name) ?? "");
    // Only empty text is left out, so a balance of 0 still shows. The longest label,
    // "importedAt:", has exactly 11 characters, so all values start in the same column.
    return value === "" ? [] : `${`${name}:`.padEnd(11)} ${value}`;
  });
  return lines.join("\n") || "(no raw fields)";
}

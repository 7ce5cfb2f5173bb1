/** The fields of one transaction, which the edit dialog and the row editor each lay out their way. */

import { dayPart } from "#js/lib/days.ts";
import { button, h, type Props } from "#js/lib/dom.ts";
import { textOf } from "#js/lib/records.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { accountOf, catOf, dayOf, rawOf, subOf } from "#js/row-fields.ts";
import type { CategoryBranch } from "#js/table/predicates.ts";
import type { Transaction } from "../data/store-adapter.ts";
import { createAmountField } from "./amount-field.ts";
import { openCatPicker } from "./cat-picker.ts";
import style from "./txn-form.css?inline";

const FIELDS = ["raw", "date", "amount", "account", "cat", "sub", "notes", "needsReview"] as const;

/** What to change. A field that is named without a value is removed from the stored transaction. */
export type TxnPatch = Partial<Pick<Transaction, (typeof FIELDS)[number]>> & ShownNames;

/** The fields from which the list takes a transaction's description and merchant. */
type ShownNames = Pick<Transaction, "desc" | "parsed">;

export interface TxnForm {
  raw: HTMLInputElement;
  date: HTMLElement;
  amount: HTMLElement;
  /** Hidden until the amount is refused. It belongs in the line below the amount. */
  amountMessage: HTMLElement;
  account: HTMLElement;
  category: HTMLElement;
  /** It holds the chosen subcategory whether it is on the page or not. */
  sub: HTMLElement;
  notes: HTMLElement;
  /** With its label. */
  needsReview: HTMLElement;
  /** Returns every field, changed or not. If the amount is unreadable, it says so and returns nothing. */
  read(): TxnPatch | undefined;
}

export function createTxnForm(
  txn: Transaction,
  options: { tree: readonly CategoryBranch[]; notesLines: number },
): TxnForm {
  addStyleOnce("quib-txn-form-styles-v1", style);
  let cat = catOf(txn);

  const raw = input(rawOf(txn));
  const oldName = trimmed(raw.value);
  const date = input(dayPart(dayOf(txn)), { type: "date", max: "9999-12-31" });
  const amountField = createAmountField(txn.amount);
  const account = input(accountOf(txn));
  const sub = input(subOf(txn), {
    placeholder: "(use Category picker or type)",
    oninput: showChoice,
  });
  const notes =
    options.notesLines > 1
      ? h("textarea", { class: "quib-field", rows: options.notesLines }, textOf(txn.notes))
      : input(textOf(txn.notes));
  const shownNotes = notes.value;
  const flag = h("input", { type: "checkbox", checked: Boolean(txn.needsReview) });

  const choice = h("span", { class: "quib-cut" });
  const category = button(
    { class: "quib-field txn-form__category", "aria-haspopup": "listbox", onclick: choose },
    choice,
    h("span", { "aria-hidden": "true" }, "▾"),
  );
  showChoice();

  function choose(): void {
    openCatPicker({
      tree: options.tree,
      current: { cat, sub: sub.value },
      anchor: category,
      onSelect(chosen) {
        cat = chosen.cat;
        sub.value = chosen.sub ?? "";
        showChoice();
      },
    });
  }

  function showChoice(): void {
    choice.textContent = cat ? [cat, sub.value].filter(Boolean).join(" › ") : "Uncategorized";
  }

  function read(): TxnPatch | undefined {
    const amount = amountField.read();
    if (amount === undefined) return undefined;
    const name = trimmed(raw.value);
    return {
      raw: name,
      // Every transaction keeps a date.
      ...(date.value && { date: date.value }),
      amount,
      account: trimmed(account.value),
      cat: trimmed(cat),
      sub: trimmed(sub.value),
      // A field of one line drops the line breaks of what it is given.
      notes: (notes.value === shownNotes ? txn.notes : notes.value) || undefined,
      needsReview: flag.checked,
      ...(name && name !== oldName && renamed(txn, name)),
    };
  }

  const needsReview = h("label", { class: "txn-form__flag" }, flag, "Flag for review");
  const { input: amount, message: amountMessage } = amountField;
  return { raw, date, amount, amountMessage, account, category, sub, notes, needsReview, read };
}

/** Returns whether two versions of a transaction would fill the form with the same values. */
export function haveSameFormValues(a: Transaction, b: Transaction): boolean {
  return FIELDS.every((field) => Object.is(a[field], b[field]));
}

/** The list prefers the names that were derived from the bank's text, so a new name replaces them. */
function renamed({ parsed }: Transaction, name: string): ShownNames {
  return { desc: name, ...(parsed?.merchant && { parsed: { ...parsed, merchant: name } }) };
}

function input(value: string, props: Props = {}): HTMLInputElement {
  return h("input", { class: "quib-field", type: "text", autocomplete: "off", value, ...props });
}

function trimmed(text: string): string | undefined {
  return text.trim() || undefined;
}

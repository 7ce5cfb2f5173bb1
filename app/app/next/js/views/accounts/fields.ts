/** The editor's fields for an account's type, bank and credit limit. */

import { NO_BANK, TYPE_OPTIONS } from "#js/account-figures.ts";
import { ACCOUNTS_BANK_CATALOG, type Bank, inferBank } from "#js/banks.ts";
import { classes, h } from "#js/lib/dom.ts";
import { numberOf } from "#js/lib/money.ts";
import { iconUrl } from "#js/merchant-icons.ts";
import { picture } from "#js/ui/picture.ts";
import { makePicker, type Picker } from "./picker.ts";

/**
 * `el` is what the form lays out, while `input` is exposed so that the form can focus and select
 * it.
 */
export interface LimitField {
  el: HTMLElement;
  input: HTMLInputElement;
  /** Returns 0 for no limit. */
  value(): number;
}

const AUTO_LABEL = "Auto-detect from name";

export function typePicker(current: string, signal: AbortSignal): Picker {
  return makePicker({
    label: "Type",
    values: ["", ...TYPE_OPTIONS],
    current,
    // The trigger is drawn this way too. A stored type outside the options still shows its own
    // name, but muted like the automatic choice.
    renderOption: (type) => [optionLabel(type || AUTO_LABEL, !TYPE_OPTIONS.includes(type))],
    signal,
  });
}

/** `typedName` returns the name as it stands in its field, from which the bank is inferred. */
export function bankPicker(current: string, typedName: () => string, signal: AbortSignal): Picker {
  // The two choices that are not banks come first, and an empty value means that the bank is
  // inferred.
  const values = ["", NO_BANK, ...ACCOUNTS_BANK_CATALOG.map(({ slug }) => slug)];

  function renderOption(value: string): HTMLElement[] {
    const bank = ACCOUNTS_BANK_CATALOG.find(({ slug }) => slug === value);
    const label = bank?.label ?? (value === NO_BANK ? "No icon (use initial)" : AUTO_LABEL);
    return [bankIcon(bank), optionLabel(label, !bank)];
  }

  function renderTrigger(value: string): HTMLElement[] {
    // A stored slug that the catalog lacks falls through to the inferred bank. Only the display
    // changes: the picker still returns the slug, so saving keeps it.
    if (value && values.includes(value)) return renderOption(value);
    const inferred = inferBank(typedName(), ACCOUNTS_BANK_CATALOG);
    const label = value ? `Auto · ${inferred?.label ?? "(no match)"}` : AUTO_LABEL;
    return [bankIcon(inferred), optionLabel(label, true)];
  }

  return makePicker({ label: "Bank", values, current, renderOption, renderTrigger, signal });
}

export function limitField(current: number): LimitField {
  // A limit of 0 becomes an empty field, so that the placeholder shows.
  const input = h("input", {
    name: "creditLimit",
    value: current || "",
    inputmode: "decimal",
    autocomplete: "off",
    placeholder: "No limit",
    "aria-label": "Credit limit",
    oninput: keepOnlyNumber,
  });

  function keepOnlyNumber(): void {
    const cleaned = (text: string) => text.replace(/[^\d.]/g, "");
    const { value, selectionStart } = input;
    // Assigning the value would move the caret, so text that is already clean is left alone.
    if (cleaned(value) === value) return;
    // The caret goes after the characters kept before it. In "1,500" with the caret after the 5,
    // "1,5" cleans to "15", so it moves from 3 to 2.
    const caret = cleaned(value.slice(0, selectionStart ?? undefined)).length;
    input.value = cleaned(value);
    input.setSelectionRange(caret, caret);
  }

  return {
    el: h("label", { class: "quib-field account-limit" }, h("span", {}, "$"), input),
    input,
    // An empty field parses to NaN, which `numberOf` turns into 0. Parsing stops at a second dot,
    // so "1.2.3" gives 1.2.
    value: () => numberOf(Number.parseFloat(input.value)),
  };
}

function optionLabel(text: string, isMuted: boolean): HTMLElement {
  return h("span", { class: classes("quib-cut", isMuted && "account-picker__muted") }, text);
}

/** Without a bank this is a blank square, which keeps the labels in line. */
function bankIcon(bank: Bank | undefined): HTMLElement {
  // With no bank the content is undefined, and the span keeps its place without a picture.
  const content = bank && picture(iconUrl(bank.slug), bank.label);
  return h("span", { class: "account-picker__icon" }, content);
}

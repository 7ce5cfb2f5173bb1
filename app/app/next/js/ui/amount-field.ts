/**
 * The field in which an amount is typed. It is a text field, because the browser's number field
 * changes under the mouse wheel and silently drops keys, which turns "-31,50" into -3150.
 */

import { h } from "#js/lib/dom.ts";
import { numberOf, toCents } from "#js/lib/money.ts";
import { isPresent } from "#js/lib/records.ts";

export interface AmountField {
  input: HTMLInputElement;
  /** Says why the text was refused. The caller places it near the input. */
  message: HTMLElement;
  /** Returns the amount, 0 for an empty field. For unreadable text it shows the message instead. */
  read(): number | undefined;
}

const REFUSAL = "Enter the amount as a number, like -31.50.";
const STEPS: Readonly<Record<string, number>> = { ArrowUp: 0.01, ArrowDown: -0.01 };

let fieldCount = 0;

export function createAmountField(stored: unknown): AmountField {
  const id = `amount-message-${++fieldCount}`;
  const message = h("p", { id, class: "txn-form__message", role: "alert", hidden: true });
  const input = h("input", {
    class: "quib-field txn-form__amount",
    type: "text",
    inputmode: "decimal",
    autocomplete: "off",
    value: isPresent(stored) && numberOf(stored),
    "aria-describedby": id,
    oninput: () => markRefused(false),
    onkeydown: step,
  });

  function current(): number | undefined {
    // A stored amount is never refused, even one that prints with an exponent.
    return input.value === input.defaultValue ? numberOf(stored) : parseAmount(input.value);
  }

  function step(event: KeyboardEvent): void {
    const [amount, change] = [current(), STEPS[event.key]];
    if (amount === undefined || !change) return;
    event.preventDefault();
    input.value = toCents(amount + change).toFixed(2);
  }

  function markRefused(isRefused: boolean): void {
    input.ariaInvalid = String(isRefused);
    message.hidden = !isRefused;
    message.textContent = isRefused ? REFUSAL : "";
  }

  function read(): number | undefined {
    const amount = current();
    markRefused(amount === undefined);
    if (amount === undefined) input.focus();
    return amount;
  }

  return { input, message, read };
}

/** Also reads an amount as the list shows it, such as "−$1,234.50". */
function parseAmount(text: string): number | undefined {
  if (text.trim() === "") return 0;
  const [, sign = "", figure = ""] = /^([-−+]?)\$?(.*)$/.exec(text.trim()) ?? [];
  const size = parseFigure(figure);
  if (!Number.isFinite(size)) return undefined;
  return numberOf(sign === "-" || sign === "−" ? -size : size);
}

/** Accepts a comma only where it has one meaning. "1,234" has two, and gives NaN. */
function parseFigure(figure: string): number {
  if (/^(\d+(\.\d*)?|\.\d+)$/.test(figure)) return Number(figure);
  if (/^\d+,\d\d?$/.test(figure)) return Number(figure.replace(",", "."));
  if (/^\d{1,3}(,\d{3})+\.\d*$/.test(figure)) return Number(figure.replaceAll(",", ""));
  return Number.NaN;
}

/**
 * What the tools share to choose a row's merchant: the list of names, which is read once for the page,
 * and the form that adds to it.
 */

import { addMerchant, listMerchantNames } from "#js/store/merchant-store.ts";
import { getDB } from "#js/store.ts";
import { picker } from "./picker.ts";

export const NO_MERCHANT = "— none —";

let names: Promise<readonly string[]> | undefined;

/** If the names cannot be read, the list is empty until a merchant is added. */
export function merchantNames(): Promise<readonly string[]> {
  names ??= readNames().catch((error) => {
    console.warn("[detail-edit] Failed to load merchants:", error);
    return [];
  });
  return names;
}

export function forgetMerchantNames(): void {
  names = undefined;
}

/** Offers the names under the trigger, which then shows the chosen one. "" stands for none. */
export async function pickMerchant(
  trigger: HTMLElement,
  current: string,
  onSelect: (name: string) => void,
): Promise<void> {
  const items = await merchantNames();
  if (!trigger.isConnected) return;
  picker.open({
    mode: "list",
    trigger,
    title: "Merchant",
    items,
    current,
    emptyLabel: NO_MERCHANT,
    onSelect(name) {
      onSelect(name);
      trigger.textContent = name || NO_MERCHANT;
    },
  });
}

/**
 * The forms of a tool's rows, each hidden until it is shown. Their elements and the button that shows
 * the merchant have the ids "de-add-merchant-7", "de-add-merchant-input-7" and "de-merchant-trigger-7"
 * for the prefix "de" and the row 7.
 */
export function merchantForms(prefix: string) {
  const find = (name: string, row: number) => document.getElementById(`${prefix}-${name}-${row}`);
  const input = (row: number) => find("add-merchant-input", row) as HTMLInputElement | null;

  function show(row: number): void {
    const [form, field] = [find("add-merchant", row), input(row)];
    if (!form || !field) return;
    form.hidden = false;
    field.value = "";
    field.focus();
  }

  function hide(row: number): void {
    const form = find("add-merchant", row);
    if (!form) return;
    find("merchant-trigger", row)?.focus();
    form.hidden = true;
  }

  /**
   * Adds the typed name to the list. If it cannot be stored, it is offered on this page only, and the
   * result has the error. There is no result without a name.
   */
  async function submit(row: number): Promise<{ name: string; error?: unknown } | undefined> {
    const field = input(row);
    const name = field?.value.trim();
    if (!field || !name) return undefined;
    // Emptied at once, so that a second press does not add the merchant twice.
    field.value = "";
    hide(row);
    const known = merchantNames();
    const withName = async () =>
      [...new Set([...(await known), name])].sort(new Intl.Collator().compare);
    try {
      await addMerchant(await getDB(), { name });
      names = readNames().catch(withName);
      return { name };
    } catch (error) {
      names = withName();
      return { name, error };
    }
  }

  function showMerchant(row: number, name: string): void {
    const trigger = find("merchant-trigger", row);
    if (trigger) trigger.textContent = name;
  }

  return { show, hide, submit, showMerchant };
}

async function readNames(): Promise<string[]> {
  return listMerchantNames(await getDB());
}

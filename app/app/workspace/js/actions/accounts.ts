/** The accounts that the rows name, and which of them are shown. */

import { accountOf } from "#js/row-fields.ts";
import type { AccountEntry } from "../model/pipeline.ts";
import { state } from "../state/state.ts";
import { applyFilters } from "./filters.ts";

/** Lists every account of the loaded rows, in the order of their first rows, all of them selected. */
export function buildAccountsFromData(): void {
  const names = new Set(state.ALL_DATA.map(accountOf));
  names.delete("");
  const ids = new Set<string>();
  state.ACCOUNTS = [...names].map((label): AccountEntry => {
    const id = freeId(label, ids);
    ids.add(id);
    return { id, label, icon: "landmark", selected: true };
  });
}

/**
 * Lists the accounts anew after an edit. Those that were deselected stay so. New ones are selected,
 * unless none was, which shows the rows of all accounts.
 */
export function keepAccountsInStep(): void {
  const { ACCOUNTS } = state;
  const deselected = new Set(ACCOUNTS.filter((a) => !a.selected).map(({ label }) => label));
  const areAllDeselected = ACCOUNTS.length > 0 && deselected.size === ACCOUNTS.length;
  buildAccountsFromData();
  state.ACCOUNTS = state.ACCOUNTS.map((account) => ({
    ...account,
    selected: !areAllDeselected && !deselected.has(account.label),
  }));
}

export function toggleAcct(id: string): void {
  select((account) => (account.id === id ? !account.selected : account.selected));
}

export function selectAllAccts(): void {
  select(() => true);
}

/** Without any account selected, the rows of all accounts are shown. */
export function clearAllAccts(): void {
  select(() => false);
}

function select(isSelected: (account: AccountEntry) => boolean): void {
  state.ACCOUNTS = state.ACCOUNTS.map((account) => {
    return { ...account, selected: isSelected(account) };
  });
  applyFilters();
}

/** Names that differ only in letter case or blanks would share an id, so later ones get a number. */
function freeId(label: string, taken: ReadonlySet<string>): string {
  const plain = label.replace(/\s/g, "_").toLowerCase();
  let id = plain;
  for (let number = 2; taken.has(id); number++) id = `${plain}_${number}`;
  return id;
}

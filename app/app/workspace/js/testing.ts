/** Brings the workspace's page up for a test, over rows that are only in memory. */

import { writePref } from "#js/lib/prefs.ts";
import type { Transaction } from "#js/store.ts";
import { buildAccountsFromData } from "./actions/accounts.ts";
import { updateUI } from "./actions/load.ts";
import { wireWorkspace } from "./main.ts";
import { withIncome } from "./model/rows.ts";
import { setRows, state } from "./state/state.ts";

let isWired = false;

/** Shows the rows, with whatever the test has put into `state`. They take the place of earlier ones. */
export async function showRows(rows: readonly Transaction[]): Promise<void> {
  if (!isWired) {
    writePref("quib.section", "transactions");
    wireWorkspace();
  }
  isWired = true;
  setRows(rows.map(withIncome));
  buildAccountsFromData();
  updateUI();
  await nextDrawing();
}

/** Resolves once the table has been drawn after a pass. */
export function nextDrawing(): Promise<void> {
  return new Promise((resolve) =>
    requestAnimationFrame(() => requestAnimationFrame(() => resolve())),
  );
}

/** A row with an id and what the test gives it. */
export function row(id: number, fields: Partial<Transaction> = {}): Transaction {
  const defaults = { date: "2026-03-04", raw: `PAYMENT ${id}`, desc: `Payment ${id}`, amount: -id };
  return {
    id,
    account: "Everyday",
    cat: "Dining",
    sub: "Coffee",
    tags: [],
    ...defaults,
    ...fields,
  };
}

export { toggleExpand } from "./screen/table/detail.ts";
export { state };

/** Reads the stored rows into memory, and brings the whole page in step with them. */

import { createQueue } from "@quibra/common";
import { detectRecurring } from "#js/classify/recurring.ts";
import { getTransactions, type Transaction } from "#js/store.ts";
import { nextPaint } from "../kit/frames.ts";
import { withIncome } from "../model/rows.ts";
import { events } from "../state/events.ts";
import { setRows, state } from "../state/state.ts";
import { trackAccountAdded } from "../telemetry/analytics.ts";
import { buildAccountsFromData } from "./accounts.ts";
import { applyFilters } from "./filters.ts";
import { checkSubscriptionAmountChanges } from "./price-changes.ts";

/** Of two loads, the one that was asked for later must also be the later one to show its rows. */
const inTurn = createQueue();

export function loadData(listAccounts = buildAccountsFromData): Promise<void> {
  return inTurn(async () => {
    const rows = await readRows();
    setRows(rows.map(withIncome));
    const known = state.ACCOUNTS.length;
    listAccounts();
    const growth = state.ACCOUNTS.length - known;
    if (growth > 0) trackAccountAdded(growth);
    updateUI();
    await findRecurring();
    checkSubscriptionAmountChanges(state.ALL_DATA);
  });
}

/** Reads again if the rows were edited meanwhile, because the first answer may lack the edit. */
async function readRows(): Promise<Transaction[]> {
  const shown = state.ALL_DATA;
  const rows = await getTransactions();
  return state.ALL_DATA === shown ? rows : readRows();
}

/** Waits for the next paint: nothing that is in sight at first needs these, and they take long. */
export async function findRecurring(): Promise<void> {
  await nextPaint();
  state.RECURRING_MAP = detectRecurring([...state.ALL_DATA]);
  events.emit("recurring");
}

/** Shows the page with or without data, and runs the filter pass. */
export function updateUI(): void {
  events.emit("loaded");
  applyFilters();
}

/** Home: what everything is worth, the month's spending, the accounts and the latest payments. */

import { h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { readPref, writePref } from "#js/lib/prefs.ts";
import type { Transaction } from "#js/store.ts";
import { state } from "../../state/state.ts";
import { toggleGroup } from "../account-groups.ts";
import { accountsCard, GROUP_LOOK } from "./accounts-card.ts";
import { netWorthCard } from "./net-worth-card.ts";
import { recentCard } from "./recent-card.ts";
import { spendingCard } from "./spending-card.ts";

export { setMerchantIconLookup } from "./recent-card.ts";

export const dashboard = h("div", { class: "hw-dashboard" });

const PERIOD_KEY = "home.networth.period";

/**
 * Redraws all four cards. The three that depend on the date get the same `now`, so they cannot
 * disagree about the day around midnight.
 */
export function renderHome({ data = [] }: { data?: readonly Transaction[] } = {}): void {
  const now = new Date();
  keepingFocus(dashboard, () =>
    setChildren(
      dashboard,
      netWorthCard(data, storedPeriod(), now),
      spendingCard(data, now),
      accountsCard(data, now),
      recentCard(data),
    ),
  );
}

/** Draws only the card of the net worth anew. */
export function setNetWorthPeriod(period: string, data: readonly Transaction[]): void {
  // The period is stored first, so it counts even if the card has not been drawn yet: the next
  // `renderHome` reads it.
  writePref(PERIOD_KEY, period);
  // The test id doubles as the selector here, so it has to match the one that `netWorthCard` gives
  // its card.
  const card = dashboard.querySelector("[data-testid=hw-net-worth]");
  if (card) keepingFocus(dashboard, () => card.replaceWith(netWorthCard(data, period, new Date())));
}

export function toggleAcctGroup(groupId: string): void {
  toggleGroup(dashboard, GROUP_LOOK, groupId);
}

/**
 * Reacts to "networth" only, the name that the period buttons send. Any other widget is ignored.
 */
export function _homeSetPeriod(widget: string, period: string): void {
  if (widget === "networth") setNetWorthPeriod(period, state.ALL_DATA);
}

/**
 * "1m" applies until a period has been stored.
 */
function storedPeriod(): string {
  return readPref(PERIOD_KEY) ?? "1m";
}

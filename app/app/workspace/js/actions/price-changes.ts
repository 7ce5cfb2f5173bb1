/** Tells of subscriptions whose price has changed, each change once. */

import { detectAmountChanges, type PriceChange } from "#js/classify/recurring.ts";
import { readJsonPref, writeJsonPref } from "#js/lib/prefs.ts";
import { textsOf } from "#js/lib/records.ts";
import type { WorkspaceRow } from "../model/rows.ts";
import { events } from "../state/events.ts";
import { addNotification } from "../state/notices.ts";

const QUIB_SUB_CHANGES_KEY = "quib_sub_price_changes";

/** For the bills section. */
export let _cachedPriceChanges: readonly PriceChange[] = [];

export function checkSubscriptionAmountChanges(transactions: readonly WorkspaceRow[]): void {
  // Replaced and announced on every call, also when nothing is new; only the notifications are
  // limited to news.
  _cachedPriceChanges = detectAmountChanges(transactions);
  events.emit("prices");
  const known = new Set(textsOf(readJsonPref(QUIB_SUB_CHANGES_KEY)));
  const news = _cachedPriceChanges.filter((change) => !known.has(keyOf(change)));
  if (news.length === 0) return;
  // Known keys are kept, so a change that is no longer detected is not told again if it comes
  // back.
  writeJsonPref(QUIB_SUB_CHANGES_KEY, [...known, ...news.map(keyOf)]);
  for (const change of news) tell(change);
}

/**
 * A rise of Gym from 10 to 12.5 gives `gym|10|12.5`. A further rise has another key and is told
 * anew.
 */
function keyOf({ desc, oldAmount, newAmount }: PriceChange): string {
  return `${desc.toLowerCase()}|${oldAmount}|${newAmount}`;
}

function tell({ desc, oldAmount, newAmount }: PriceChange): void {
  // From 10 to 12.5 the delta is 2.5: a warning that ends in `(+$2.50/charge)`. The sign stands
  // apart from the amount, so a fall reads `−$2.50`.
  const delta = newAmount - oldAmount;
  const [verb, sign] = delta > 0 ? ["increased", "+"] : ["decreased", "−"];
  const dollars = (amount: number) => `$${amount.toFixed(2)}`;
  addNotification({
    severity: delta > 0 ? "warn" : "info",
    title: `Price change: ${desc}`,
    body:
      `${desc} ${verb} from ${dollars(oldAmount)} → ${dollars(newAmount)} ` +
      `(${sign}${dollars(Math.abs(delta))}/charge)`,
  });
}

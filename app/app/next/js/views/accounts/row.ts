/** Renders the parts of one account's row. */

import {
  type AccountGroup,
  type AccountStats,
  bankSlugFor,
  formatBalance,
  typeLabelFor,
  utilization,
} from "#js/account-figures.ts";
import { h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { relativeTime } from "#js/lib/relative-time.ts";
import { iconUrl } from "#js/merchant-icons.ts";
import type { CardListRow } from "#js/ui/card-list.ts";
import { picture } from "#js/ui/picture.ts";
import { sparklineSvg } from "#js/ui/sparkline.ts";

/**
 * These measures pass to `sparklineSvg` as they are, and each row adds only `isDebt`.
 */
const TREND = { width: 140, height: 36, inset: 3, leastChange: 0.01 };

/** Each band holds the utilisations up to its bound. */
const BANDS = [
  [0.3, "low"],
  [0.5, "medium"],
  [0.75, "high"],
] as const;

/**
 * Builds the row from the account's figures alone. The `credit` group switches on the debt
 * colouring option, the utilisation bar and the offer to set a limit, so `group` has to be the one
 * that holds this account.
 */
export function rowBinding(
  stats: AccountStats,
  group: AccountGroup,
  onSetLimit: () => void,
): CardListRow<AccountStats, AccountGroup> {
  const { name, balance, sparkline, creditLimit } = stats;
  const isCredit = group.id === "credit";
  // The comparison is strict, so a credit account gets the "Set credit limit" action only while
  // its limit is exactly 0.
  const lacksLimit = isCredit && creditLimit === 0;
  return {
    id: name,
    leading: picture(iconUrl(bankSlugFor(stats)), name),
    info: {
      primary: name,
      caption: typeLabelFor(stats, isCredit),
      captionAction: lacksLimit ? { label: "Set credit limit", onClick: onSetLimit } : null,
    },
    middle: h(
      "div",
      { class: "account-trend" },
      sparklineSvg(sparkline, { ...TREND, isDebt: isCredit }),
      isCredit && utilizationBar(balance, creditLimit),
    ),
    trailing: {
      primary: formatBalance(balance, isCredit),
      secondary: relativeTime(stats.lastDate, new Date()),
    },
  };
}

/**
 * Returns nothing when `utilization` has no share to give, and the row then shows its sparkline
 * alone.
 */
function utilizationBar(balance: number, creditLimit: number): HTMLElement | undefined {
  const used = utilization(balance, creditLimit);
  if (used === undefined) return undefined;
  // The first bound that is not exceeded wins, so `BANDS` must stay in ascending order. Bounds are
  // inclusive: 0.3 is "low", 0.31 is "medium", and 0.76 passes them all and becomes "critical".
  const band = BANDS.find(([bound]) => used <= bound)?.[1] ?? "critical";
  const tip = `${Math.round(used * 100)}% of ${formatMoney(creditLimit)} limit`;
  const fill = h("div", { "data-band": band });
  // The fill stops at the full width while the tip keeps the real share: 1.2 draws 100.0% but
  // reads "120%".
  fill.style.width = `${(Math.min(used, 1) * 100).toFixed(1)}%`;
  const props = { class: "account-utilization", "data-tip": tip, role: "img", "aria-label": tip };
  return h("div", props, fill);
}

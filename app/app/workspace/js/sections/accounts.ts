/** The balance sheet: every account with its balance, and how that has moved in the last month. */

import { type AccountStats, formatBalance, typeLabelFor } from "#js/account-figures.ts";
import { BANK_CATALOG } from "#js/banks.ts";
import { h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { formatMoney } from "#js/lib/money.ts";
import { relativeTime } from "#js/lib/relative-time.ts";
import type { Transaction } from "#js/store.ts";
import { sparklineSvg } from "#js/ui/sparkline.ts";
import { press } from "../kit/press.ts";
import { LANGUAGE } from "../model/formats.ts";
import { _computeAccountStats } from "../model/worth.ts";
import { accountGroups, bankLogo, type GroupLook, toggleGroup } from "./account-groups.ts";
import { nothingYet } from "./nothing-yet.ts";

/**
 * The element is created once and keeps its identity. `renderAccounts` replaces what is in it, and
 * `toggleAccountGroup` searches it for the group to fold.
 */
export const balanceSheet = h("div", { class: "bs-page", "data-testid": "bs-page" });

const NEXT_STEP = "Import a file or connect a bank to see your accounts here.";

const TREND = { width: 140, height: 36, inset: 3, leastChange: 0.01 };

const LOOK: GroupLook = {
  name: "bs-group",
  chevron: "bs-group-chev",
  storageKey: "accounts.collapsed.",
  pressOn: (id) => press("_acctToggleGroup", id),
  totalText: (total) => formatMoney(total, { language: LANGUAGE }),
  // An empty percentage becomes "0.0", so a group that has a change but no earlier total reads
  // "(0.0%)". It gets no plus sign, because `changeText` adds one only above zero.
  shareText: (percent) => percent || "0.0",
  row: _renderAccountRow,
};

export function renderAccounts({ data = [] }: { data?: readonly Transaction[] } = {}): void {
  const groups = accountGroups(_computeAccountStats(data, new Date()), LOOK);
  const content =
    groups.length > 0
      ? [h("h2", {}, "Accounts"), ...groups]
      : [nothingYet("No accounts yet", NEXT_STEP)];
  // All children are replaced, which by itself would take the focus from a header that has it.
  // That is why the replacement happens inside `keepingFocus`.
  keepingFocus(balanceSheet, () => setChildren(balanceSheet, ...content));
}

/**
 * Changes classes in place without a redraw. The choice is also stored, so the next
 * `renderAccounts` draws the group folded or unfolded to match.
 */
export function toggleAccountGroup(groupId: string): void {
  toggleGroup(balanceSheet, LOOK, groupId);
}

/**
 * `isCredit` is true for the rows of the group whose id is "credit". The type label, the trend
 * line and the balance all depend on it.
 */
function _renderAccountRow(account: AccountStats, isCredit: boolean): HTMLElement {
  const { name, balance, sparkline, lastDate } = account;
  return h(
    "li",
    { class: "bs-row" },
    bankLogo(name, BANK_CATALOG, "bs-logo"),
    h(
      "div",
      { class: "bs-info" },
      h("div", { class: "bs-name quib-cut" }, name),
      h("div", { class: "bs-note" }, typeLabelFor(account, isCredit)),
    ),
    sparklineSvg(sparkline, { ...TREND, isDebt: isCredit }),
    h(
      "div",
      { class: "bs-figures" },
      h("div", { class: "bs-balance" }, formatBalance(balance, isCredit, LANGUAGE)),
      h("div", { class: "bs-note" }, relativeTime(lastDate, new Date())),
    ),
  );
}

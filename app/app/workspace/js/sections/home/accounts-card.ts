/*
 * Builds Home's card of accounts by giving the shared group renderer a look of its own. Account
 * figures are computed from the rows, grouped, and drawn with a compact row for each account.
 * Without groups, the card holds a single line of advice and no link.
 */
import { type AccountStats, formatBalance } from "#js/account-figures.ts";
import { HOME_BANK_CATALOG } from "#js/banks.ts";
import { h } from "#js/lib/dom.ts";
import type { Transaction } from "#js/store.ts";
import { sparklineSvg } from "#js/ui/sparkline.ts";
import { press } from "../../kit/press.ts";
import { fmtWhole, LANGUAGE } from "../../model/formats.ts";
import { _computeAccountStats } from "../../model/worth.ts";
import { accountGroups, bankLogo, type GroupLook } from "../account-groups.ts";
import { card, emptyLine, linkTo } from "./card.ts";

const TREND = { width: 100, height: 28, inset: 2, leastChange: 0 };

/**
 * Exported because `toggleAcctGroup` in home.ts needs the same class names and storage key to find
 * and fold a group. The key differs from that of the Accounts screen, so folding here leaves that
 * screen as it was.
 */
export const GROUP_LOOK: GroupLook = {
  name: "hw-acct-group",
  chevron: "hw-acct-chev",
  storageKey: "home.accounts.collapsed.",
  pressOn: (id) => press("_homeToggleAcctGroup", id),
  totalText: fmtWhole,
  // A group whose total is 0 shows its change without a percentage, because an empty text makes
  // `changeText` drop the brackets.
  shareText: (percent, total) => (total === 0 ? "" : percent),
  row: accountRow,
};

export function accountsCard(rows: readonly Transaction[], now: Date): HTMLElement {
  const groups = accountGroups(_computeAccountStats(rows, now), GROUP_LOOK);
  const content =
    groups.length > 0
      ? [...groups, linkTo("accounts", "View all accounts →")]
      : [emptyLine("No accounts yet. Import a file to get started.")];
  return card("hw-accounts", "Accounts", undefined, ...content);
}

function accountRow({ name, balance, sparkline }: AccountStats, isCredit: boolean): HTMLElement {
  return h(
    "li",
    { class: "hw-row" },
    bankLogo(name, HOME_BANK_CATALOG, "hw-logo"),
    h("span", { class: "hw-name quib-cut" }, name),
    sparklineSvg(sparkline, { ...TREND, isDebt: isCredit }),
    h("span", { class: "hw-amount" }, formatBalance(balance, isCredit, LANGUAGE)),
  );
}

/** What each account is worth, in groups that remember whether they are collapsed. */

import type { AccountValue } from "#js/balances.ts";
import type { AccountGroup } from "#js/home-figures.ts";
import { button, h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { readPref, writePref } from "#js/lib/prefs.ts";
import { card, renderDelta } from "./parts.ts";

export function accountsCard(groups: readonly AccountGroup[]): HTMLElement {
  const content =
    groups.length > 0
      ? h("div", {}, ...groups.map(groupSection))
      : h("p", { class: "home-card__note" }, "No accounts yet.");
  return card("accounts", "Accounts", content);
}

/**
 * Builds one group whose header opens and closes its list. The dashboard makes the card anew at
 * each rendering, so the state has to come from the stored preference.
 */
function groupSection({ id, label, accounts, total, delta30d }: AccountGroup): HTMLElement {
  const key = `home.next.accounts.collapsed.${id}`;
  const lines = h("ul", {}, ...accounts.map(accountLine));
  const header = button(
    { class: "home-group__head", "data-key": `group-${id}`, onclick: toggleAcctGroup },
    h("span", { class: "home-group__chevron", "aria-hidden": "true" }, "▾"),
    h("span", { class: "home-group__label" }, label),
    renderDelta(delta30d, "rise"),
    h("span", { class: "home-muted" }, "30d"),
    h("span", { class: "home-amount" }, formatMoney(total)),
  );

  // Changes the list and the header's `aria-expanded` together, so that they cannot disagree.
  function setCollapsed(isCollapsed: boolean): void {
    lines.hidden = isCollapsed;
    header.ariaExpanded = String(!isCollapsed);
  }

  function toggleAcctGroup(): void {
    setCollapsed(!lines.hidden);
    // Runs after the switch, so `hidden` already has the new state: closing an open group stores
    // "1".
    writePref(key, lines.hidden ? "1" : "0");
  }

  // A group without a stored preference starts open, because nothing but "1" collapses it.
  setCollapsed(readPref(key) === "1");
  return h("div", { class: "home-group" }, header, lines);
}

function accountLine({ name, balance, delta30d }: AccountValue): HTMLElement {
  return h(
    "li",
    { class: "home-account" },
    h("span", { class: "home-account__name" }, name),
    renderDelta(delta30d, "rise"),
    h("span", { class: "home-amount" }, formatMoney(balance)),
  );
}

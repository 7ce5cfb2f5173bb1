/** The latest transactions up to the as-of. Each opens the edit dialog. */

import { categoryColor } from "#js/classify/categories.ts";
import type { DatedTransaction } from "#js/home-figures.ts";
import { dayFormat } from "#js/lib/days.ts";
import { button, h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { iconUrl, resolveMerchantIconSlug, resolveMerchantName } from "#js/merchant-icons.ts";
import { amountOf, catOf, descriptionOf, subOf } from "#js/row-fields.ts";
import { picture } from "#js/ui/picture.ts";
import type { Transaction } from "../../data/store-adapter.ts";
import { card } from "./parts.ts";

type Edit = (row: Transaction) => void;

const shortDate = dayFormat({ month: "short", day: "numeric" });

/**
 * Rows keep the order of `recent`, which is neither sorted nor cut here. An empty list still gives
 * the card, with its title over an empty body.
 */
export function recentCard(recent: readonly DatedTransaction[], edit: Edit): HTMLElement {
  const rows = recent.map((entry) => createRecentRow(entry, edit));
  return card("recent", "Recent activity", h("div", {}, ...rows));
}

/**
 * The whole row is one button, and its click hands the stored `row` to `edit`, not the fields read
 * from it below. A zero amount counts as a credit, since only amounts below zero are debits.
 */
function createRecentRow({ row, date }: DatedTransaction, edit: Edit): HTMLElement {
  const [description, cat, sub, amount] = [
    descriptionOf(row),
    catOf(row),
    subOf(row),
    amountOf(row),
  ];
  // The icon is looked up from the description and both category levels. The description goes to
  // `picture` as well, and it is also the visible name when `resolveMerchantName` has none to
  // give.
  const src = iconUrl(resolveMerchantIconSlug(description, cat, sub));
  return button(
    { class: "home-recent", "data-key": `txn-${row.id}`, onclick: () => edit(row) },
    h("span", { class: "home-recent__date" }, shortDate(date)),
    picture(src, description, { image: "home-recent__icon", letter: "home-recent__letter" }),
    h(
      "span",
      { class: "home-recent__text" },
      h("span", { class: "home-recent__name quib-cut" }, resolveMerchantName(row) || description),
      cat !== "" && categoryLine(cat, sub),
    ),
    h(
      "span",
      { class: "home-amount", "data-side": amount < 0 ? "debit" : "credit" },
      formatMoney(amount),
    ),
  );
}

/**
 * Called only for a category that is not empty. With "Food" and "Coffee" the line reads "Food ·
 * Coffee", and with an empty `sub` just "Food". The dot is left out when the category has no
 * colour.
 */
function categoryLine(cat: string, sub: string): HTMLElement {
  const color = categoryColor(cat);
  return h(
    "span",
    { class: "home-recent__category quib-cut" },
    color && h("span", { class: "home-dot", style: `background: ${color}` }),
    sub ? `${cat} · ${sub}` : cat,
  );
}

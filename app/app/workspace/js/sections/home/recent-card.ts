/*
 * Draws Home's card of the newest payments, at most five, each as a button that leads to its
 * transaction. The pictures depend on a lookup that is handed in from outside and kept in the
 * module, so it should be set before the first render. A later call does not redraw cards that
 * already exist.
 */
import { categoryColor } from "#js/classify/categories.ts";
import type { DatedTransaction } from "#js/home-figures.ts";
import { button, h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { textOf } from "#js/lib/records.ts";
import { iconUrl } from "#js/merchant-icons.ts";
import { amountOf, catOf, parsedMerchantOf, subOf } from "#js/row-fields.ts";
import type { Transaction } from "#js/store.ts";
import { picture } from "#js/ui/picture.ts";
import { press } from "../../kit/press.ts";
import { fmtDay, LANGUAGE } from "../../model/formats.ts";
import { newestRows } from "../../model/worth.ts";
import { card, emptyLine, linkTo } from "./card.ts";

type IconLookup = (desc: string, cat: string, sub: string) => string | undefined;

const COUNT = 5;
const NO_CATEGORY_COLOR = "#94a3b8";

let iconLookup: IconLookup | undefined;

/** Until this is called, every payment has the initial of its description for a picture. */
export function setMerchantIconLookup(resolver: IconLookup): void {
  iconLookup = resolver;
}

/**
 * Without any rows to show, a line of advice takes the place of both the list and the link.
 */
export function recentCard(rows: readonly Transaction[]): HTMLElement {
  const newest = newestRows(rows, COUNT).map(recentRow);
  const content =
    newest.length > 0
      ? [h("ul", {}, ...newest), linkTo("transactions", "View all transactions →")]
      : [emptyLine("No transactions yet. Import a file to get started.")];
  return card("hw-recent-tx", "Recent Transactions", undefined, ...content);
}

function recentRow({ row, date }: DatedTransaction): HTMLElement {
  // The amount is printed without its sign, so `data-side` alone tells the direction: -12.5 is a
  // debit, while 12.5 and 0 are credits.
  const [cat, amount] = [catOf(row), amountOf(row)];
  const dot = h("span", { class: "hw-dot" });
  // The gray stands in when `categoryColor` has no colour for the category.
  dot.style.background = categoryColor(cat) ?? NO_CATEGORY_COLOR;
  const content = [
    _txIcon(row),
    h(
      "span",
      { class: "hw-payee" },
      h("span", { class: "hw-name quib-cut" }, parsedMerchantOf(row) || textOf(row.desc) || "—"),
      h("span", { class: "hw-note quib-cut" }, dot, cat || "Uncategorized"),
    ),
    h("span", { class: "hw-note" }, fmtDay(date)),
    h(
      "span",
      { class: "hw-amount", "data-side": amount < 0 ? "debit" : "credit" },
      formatMoney(amount, { sign: "none", language: LANGUAGE }),
    ),
  ];
  // The row's id serves twice: in `data-key`, which tells this button from the others, and as the
  // argument of the press, which says which transaction to open.
  const props = { class: "hw-row", "data-key": `tx-${row.id}`, ...press("_homeNavToTx", row.id) };
  return h("li", {}, button(props, ...content));
}

/**
 * The optional call gives undefined while no lookup is set. The description is passed along as
 * well, for the letter shown in place of an icon.
 */
function _txIcon(row: Transaction): HTMLElement {
  const desc = textOf(row.desc);
  const src = iconUrl(iconLookup?.(desc, catOf(row), subOf(row)));
  return picture(src, desc, { image: "hw-logo", letter: "hw-logo ws-letter" });
}

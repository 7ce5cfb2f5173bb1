/** "Find like this": from a row of the table and from its details, the same menu with the same counts. */

import { button, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import type { OpenedPopover } from "#js/lib/popover.ts";
import { textOf } from "#js/lib/records.ts";
import { amountOf, catOf, subOf } from "#js/row-fields.ts";
import { _filterByCategory, _filterByMerchant, _filterSimilar } from "../../actions/chips.ts";
import { type MenuEntries, openMenu } from "../../kit/menu.ts";
import { press } from "../../kit/press.ts";
import { fmtAmt } from "../../model/formats.ts";
import { similarCounts } from "../../model/insights.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { state } from "../../state/state.ts";
import { topRowOf } from "../table/selection.ts";

/** The menu of the table's rows. The one of a row's details lies beside its button. */
export const rowFindMenu = h("div", { id: "rowFindMenu" });

let opened: { menu: OpenedPopover; opener: Element } | undefined;

/** Returns the controls at the top of a row's details: the menu's button, the menu, and a copy button. */
export function _renderDetailMore(row: WorkspaceRow): HTMLElement {
  const label = "Copy JSON";
  return h(
    "div",
    { class: "detail-more-wrap", "data-id": row.id },
    button(
      {
        class: "quib-btn find-like-btn",
        "aria-haspopup": "menu",
        onclick(event) {
          event.stopPropagation();
          _toggleFindMenu(event.currentTarget as HTMLElement);
        },
      },
      icon("filter"),
      "Find like this ▾",
    ),
    h("div", { class: "detail-more-menu" }),
    button(
      {
        class: "quib-btn quib-btn--ghost",
        title: label,
        "aria-label": label,
        ...press("_copyTxJson", row.id),
      },
      icon("copy"),
    ),
  );
}

/** Opens the menu that follows the button, or closes it. */
export function _toggleFindMenu(opener: HTMLElement): void {
  const menu = opener.nextElementSibling;
  const id = Number(opener.closest<HTMLElement>("[data-id]")?.dataset.id);
  if (menu instanceof HTMLElement) toggle(id, opener, menu);
}

/** Opens the menu under the button among the row's actions, or closes it. */
export function _openRowFindMenu(id: number): void {
  const opener = topRowOf(id)?.querySelector<HTMLElement>(".ra-btn");
  if (opener) toggle(id, opener, rowFindMenu);
}

export function _closeFindMenu(): void {
  opened?.menu.close();
}

/** Earlier names, which the console and tests still reach. */
export { _closeFindMenu as _closeRowFindMenu, _toggleFindMenu as _toggleDetailMenu };

function toggle(id: number, opener: HTMLElement, el: HTMLElement): void {
  const isSame = opened?.opener === opener;
  _closeFindMenu();
  const row = state.ALL_DATA.find((each) => each.id === id);
  if (isSame || !row) return;
  const menu = openMenu(findEntries(row), {
    el,
    openClass: "open",
    anchor: opener,
    trigger: opener,
    side: "auto",
    align: "right",
    gap: 4,
    onClose() {
      opened = undefined;
    },
  });
  opened = { menu, opener };
}

function findEntries(row: WorkspaceRow): MenuEntries {
  const { id } = row;
  const [cat, sub] = [catOf(row), subOf(row)];
  const amount = fmtAmt(Math.abs(amountOf(row)));
  const counts = similarCounts(row, state.ALL_DATA);
  const merchant = {
    label: "Same merchant",
    note: textOf(row.desc),
    count: counts.merchant,
    onPress: () => _filterByMerchant(id),
  };
  const category = {
    label: "Same category",
    note: sub ? `${cat} · ${sub}` : cat,
    count: counts.category,
    onPress: () => _filterByCategory(id),
  };
  const similar = (label: string, note: string, count: number, tolerance: number) => ({
    label,
    note: `${note} ${amount}`,
    count,
    onPress: () => _filterSimilar(id, tolerance),
  });
  return [
    merchant,
    ...(cat ? [category] : []),
    "separator",
    similar("Exact amount", "Transactions of exactly", counts.exact, 0),
    similar("Similar amount ±5%", "Within 5% of", counts.within5, 0.05),
    similar("Similar amount ±10%", "Within 10% of", counts.within10, 0.1),
  ];
}

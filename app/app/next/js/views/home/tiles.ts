/** The three large figures at the top of Home. Each is a button that leads to its details. */

import type { HomeFigures } from "#js/home-figures.ts";
import { dayFormat, startOfMonth } from "#js/lib/days.ts";
import { button, h } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { formatMoney } from "#js/lib/money.ts";
import { renderDelta } from "./parts.ts";

export interface Tiles {
  el: HTMLElement;
  /**
   * May be called again whenever the figures change: `el` stays the same element and only its
   * tiles are replaced. Until the first call it is empty.
   */
  show(figures: HomeFigures, asOf: Date): void;
}

/** The view that each tile leads to. */
const TARGETS = { worth: "charts", spend: "transactions", income: "transactions" };

const longMonth = dayFormat({ month: "long" });
const shortMonth = dayFormat({ month: "short" });

export function createTiles(navigate: (view: string) => void): Tiles {
  const el = h("div", { class: "home-tiles" });

  // `key` picks the view in `TARGETS` and is also the button's `data-key`, so a new tile needs an
  // entry there first.
  function tile(key: keyof typeof TARGETS, label: string, amount: number, note: HTMLElement) {
    return button(
      { class: "home-tile", "data-key": key, onclick: () => navigate(TARGETS[key]) },
      h("span", { class: "quib-caption" }, label),
      h("span", { class: "home-tile__value" }, formatMoney(amount)),
      note,
    );
  }

  function show(figures: HomeFigures, asOf: Date): void {
    const month = longMonth(asOf);
    const worthNote = renderDelta(figures.netWorth30dDelta, "rise", "30d");
    // Without spending in the month before there is nothing to compare with, so a plain word
    // stands in. Otherwise less is better: a `spendDelta` of -50 is marked good, and an as-of in
    // March reads "vs Feb".
    const spendNote =
      figures.prevMonthSpend > 0
        ? renderDelta(figures.spendDelta, "fall", `vs ${shortMonth(startOfMonth(asOf, -1))}`)
        : muted("expenses");
    // All three buttons are made anew, so the one with the focus would leave the page and take the
    // focus with it.
    keepingFocus(el, () =>
      el.replaceChildren(
        tile("worth", "Net worth", figures.netWorth, worthNote),
        tile("spend", `${month} spend`, figures.monthSpend, spendNote),
        tile("income", `${month} income`, figures.monthIncome, muted("deposits")),
      ),
    );
  }

  return { el, show };
}

function muted(text: string): HTMLElement {
  return h("span", { class: "home-muted" }, text);
}

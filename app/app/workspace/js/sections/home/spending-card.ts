/*
 * Sets this month's spending against last month's, both computed from the same rows. The last
 * value of the current series becomes the headline figure, and both series go to the chart with a
 * callback that words the label of a day.
 */
import { endOfMonth, startOfMonth } from "#js/lib/days.ts";
import { h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import type { Transaction } from "#js/store.ts";
import { fmtWhole, LANGUAGE } from "../../model/formats.ts";
import { _computeSpending } from "../../model/worth.ts";
import { card, hero } from "./card.ts";
import { _dualAreaChart } from "./charts.ts";

const NAMES = ["This month", "Last month"];

/** Compares what has been spent this month, day by day, with the whole month before. */
export function spendingCard(rows: readonly Transaction[], now: Date): HTMLElement {
  const current = _computeSpending(rows, startOfMonth(now), now);
  // The offset of -1 selects the month before, up to its end, so this series does not stop at
  // today's day.
  const previous = _computeSpending(rows, startOfMonth(now, -1), endOfMonth(now, -1));
  // The chart's day counts from zero: 30 gives "Day 31", and a month without an entry at index 30
  // adds no line.
  const describe = (day: number) => {
    const parts = [current, previous].flatMap((spent, month) => {
      const amount = spent[day];
      // Only a missing entry is left out. A day with an amount of 0 keeps its line.
      return amount === undefined
        ? []
        : `${NAMES[month]} ${formatMoney(amount, { language: LANGUAGE })}`;
    });
    return [`Day ${day + 1}`, ...parts].join("\n");
  };
  return card(
    "hw-spending",
    "Spending",
    h("span", { class: "hw-note" }, "This month vs. last month"),
    hero(fmtWhole(current.at(-1) ?? 0), h("span", { class: "hw-note" }, "this month so far")),
    _dualAreaChart("Spending by day of the month", current, previous, describe),
    h("ul", { class: "hw-legend" }, ...NAMES.map((name) => h("li", {}, name))),
  );
}

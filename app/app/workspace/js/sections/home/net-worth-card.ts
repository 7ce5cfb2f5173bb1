/*
 * Draws the card of the net worth: buttons for the period, the current figure with its change, and
 * a chart by day. The period decides both which button is pressed and which days are computed.
 * Nothing is kept between calls, so choosing another period means building a new card.
 */
import { button, h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import type { Transaction } from "#js/store.ts";
import { press } from "../../kit/press.ts";
import { fmtDay, fmtWhole, LANGUAGE } from "../../model/formats.ts";
import { _computeNetWorth, PERIODS } from "../../model/worth.ts";
import { card, hero } from "./card.ts";
import { _areaChart } from "./charts.ts";

export function netWorthCard(rows: readonly Transaction[], period: string, now: Date): HTMLElement {
  const { values, days, current, change } = _computeNetWorth(rows, period, now);
  // Labels and values share their index. The chart uses the labels for its axis and again in the
  // text of each reading.
  const labels = days.map(fmtDay);
  const pills = PERIODS.map((each) =>
    button(
      {
        "aria-pressed": String(each === period),
        "data-key": `period-${each}`,
        ...press("_homeSetPeriod", "networth", each),
      },
      each,
    ),
  );
  return card(
    "hw-net-worth",
    "Net Worth",
    h("div", { class: "quib-segments", role: "group", "aria-label": "Period" }, ...pills),
    hero(fmtWhole(current), changeNote(change)),
    _areaChart("Net worth by day", values, labels, (value, index) => {
      return `${labels[index]}: ${formatMoney(value, { language: LANGUAGE })}`;
    }),
  );
}

/**
 * The arrow and `data-kind` carry the direction, so the amount is written without a sign. A change
 * of -250 gets "↘" and "neg" with the figure for 250, while exactly 0 gets "→" and "flat".
 */
function changeNote(change: number): HTMLElement {
  const [arrow, kind] = change > 0 ? ["↗", "pos"] : change < 0 ? ["↘", "neg"] : ["→", "flat"];
  const size = fmtWhole(Math.abs(change));
  return h("span", { class: "hw-change", "data-kind": kind }, `${arrow} ${size}`);
}

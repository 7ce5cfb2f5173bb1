/**
 * The card with the net-worth chart. The chart is a slider over its periods: a click or an arrow key
 * moves the as-of to a period's end.
 */

import type { BalanceStep } from "#js/balances.ts";
import { type Granularity, netWorthSeries, periodAt } from "#js/home-series.ts";
import { clamp } from "#js/lib/clamp.ts";
import { button, h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { readPref, writePref } from "#js/lib/prefs.ts";
import { type AreaChart, areaChart } from "./area-chart.ts";
import { card } from "./parts.ts";

export interface ChartCard {
  el: HTMLElement;
  /** The series is computed again only if `steps` is another list than before. */
  show(steps: readonly BalanceStep[], asOf: Date): void;
  destroy(): void;
}

const GRANULARITY_KEY = "home.next.chart.granularity";

const PILLS: readonly [Granularity, label: string][] = [
  ["month", "Monthly"],
  ["year", "Yearly"],
];

/**
 * A click or a key does not move the marker itself. It hands the period's end to `choose`, and the
 * marker follows when the owner calls `show` with the new as-of.
 */
export function createChartCard(choose: (asOf: Date) => void): ChartCard {
  let steps: readonly BalanceStep[] = [];
  // The stored granularity is read once, here. From then on `periods.granularity` holds the
  // current one, and `show` passes it on to the next series.
  let periods = netWorthSeries(steps, readPref(GRANULARITY_KEY) === "year" ? "year" : "month");
  let asOf = new Date();
  let chart: AreaChart | undefined;
  let width = 0;

  const pills = PILLS.map(([value, label]) =>
    button({ value, onclick: () => setGranularity(value) }, label),
  );
  const readout = h("div", { class: "quib-readout home-chart__readout" });
  const slider = h("div", {
    class: "home-chart",
    role: "slider",
    tabindex: 0,
    "aria-label": "Net worth over time",
    "aria-valuemin": 0,
    onclick: (event) => pick(periodUnder(event)),
    onpointermove: (event) => pointTo(periodUnder(event)),
    // When the pointer leaves, the readout goes back to the period of the as-of.
    onpointerleave: () => pointTo(periodAt(periods, asOf)),
    onkeydown: pickByKey,
  });
  // The chart is drawn for a fixed number of pixels, so a new width needs a new drawing. Comparing
  // with the last drawn width skips changes of height alone.
  const resizes = new ResizeObserver(() => slider.clientWidth !== width && draw());
  resizes.observe(slider);

  function show(shownSteps: readonly BalanceStep[], shownAsOf: Date): void {
    asOf = shownAsOf;
    // Compares the lists by identity. Moving the as-of passes the same list again, so just the
    // marker moves.
    if (shownSteps !== steps) {
      steps = shownSteps;
      periods = netWorthSeries(steps, periods.granularity);
      draw();
    } else markAsOf();
  }

  function setGranularity(granularity: Granularity): void {
    writePref(GRANULARITY_KEY, granularity);
    periods = netWorthSeries(steps, granularity);
    draw();
  }

  function draw(): void {
    for (const pill of pills) pill.ariaPressed = String(pill.value === periods.granularity);
    width = slider.clientWidth;
    // Uses the width measured just before, which pointTo also needs to choose the readout's side.
    chart = areaChart(periods.series, periods.labels, width);
    slider.replaceChildren(chart.el, readout);
    slider.ariaValueMax = String(periods.series.length - 1);
    markAsOf();
  }

  function markAsOf(): void {
    const period = periodAt(periods, asOf);
    chart?.mark(period);
    slider.ariaValueNow = String(period);
    slider.ariaValueText = describe(period);
    pointTo(period);
  }

  function pointTo(period: number): void {
    // A period of −1 means that the pointer is outside the plot, and hides the readout.
    readout.hidden = period < 0;
    if (!chart || period < 0) return;
    const { x, y } = chart.pointOf(period);
    readout.textContent = describe(period);
    readout.style.cssText = `left: ${x}px; top: ${y}px`;
    // Right of the middle the readout goes to the point's left, where there is more room.
    readout.dataset.side = x > width / 2 ? "left" : "right";
  }

  function describe(period: number): string {
    return `${periods.labels[period]}: ${formatMoney(periods.series[period] ?? 0)}`;
  }

  /** Returns -1 outside the plot. */
  function periodUnder({ clientX, clientY }: MouseEvent): number {
    // The pointer's position is relative to the window, while the chart counts from its own
    // corner.
    const { left, top } = slider.getBoundingClientRect();
    return chart?.indexAt(clientX - left, clientY - top) ?? -1;
  }

  function pick(period: number): void {
    // There is no period end at −1, so a click outside the plot chooses nothing.
    const end = periods.periodEnds[period];
    if (end) choose(end);
  }

  function pickByKey(event: KeyboardEvent): void {
    const [now, last] = [periodAt(periods, asOf), periods.series.length - 1];
    const places: Record<string, number> = {
      ArrowLeft: now - 1,
      ArrowDown: now - 1,
      ArrowRight: now + 1,
      ArrowUp: now + 1,
      Home: 0,
      End: last,
      Enter: now,
    };
    const place = places[event.key];
    // Other keys, and those pressed with Alt, keep their usual effect in the browser.
    if (place === undefined || event.altKey) return;
    event.preventDefault();
    // Stops at the ends: with three periods, the right arrow on the last asks for 3 and gets 2.
    pick(clamp(place, 0, last));
  }

  const el = card(
    "chart",
    "Net worth over time",
    slider,
    h("div", { class: "quib-segments" }, ...pills),
  );
  return { el, show, destroy: () => resizes.disconnect() };
}

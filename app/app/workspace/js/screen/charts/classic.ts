/**
 * Three further charts of the shown rows: a ring of categories with their subcategories, income and
 * spending by month, and the net by month. Nothing draws them yet, so their elements stay hidden.
 */

import { type Child, classes, h, setChildren, svg } from "#js/lib/dom.ts";
import { rememberFor } from "#js/lib/remember.ts";
import { amountOf, dayOf } from "#js/row-fields.ts";
import { _buildPivotData, _buildSubPivotData } from "../../model/pivot.ts";
import { catColor } from "../../model/row-icons.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { state } from "../../state/state.ts";
import { type Ring, ringSegment, shortMoney, spanOf, TOP } from "./ring.ts";

/**
 * The sums of one calendar month. `income` and `spending` add up sizes, so neither is below zero,
 * while `net` adds the signed amounts and need not equal their difference.
 */
interface Month {
  /** "2026-03" */
  month: string;
  income: number;
  spending: number;
  net: number;
}

/**
 * The drawing is twice `centre` wide, so 180 units, and the outer radius of 78 leaves a margin of
 * 12 around the ring.
 */
const RING: Ring = { centre: 90, outer: 78, inner: 50, gap: 0.008 };
/**
 * It cuts the legend alone. The ring still shows the categories that have no entry there.
 */
const LEGEND_LENGTH = 6;
const MOST_MONTHS = 12;
const MONTH_NAMES = "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec".split(" ");
const INCOME_COLOR = "#5B9BD5";
const SPENDING_COLOR = "#D4A574";
const HEIGHT = 150;
/**
 * The left margin of both month charts. Their widths leave the same at the right: 4 + 272 of 280,
 * and 4 + 192 of 200.
 */
const LEFT = 4;

const chartDonut = h("div", { id: "chartDonut" });
const chartTrend = h("div", { id: "chartTrend" });
const trendLegend = h("div", { id: "trendLegend", class: "classic-legend" });
const chartCashFlow = h("div", { id: "chartCashFlow" });

export const classicCharts = h(
  "div",
  { class: "classic-charts", hidden: true },
  chartDonut,
  h("div", {}, chartTrend, trendLegend),
  chartCashFlow,
);

export function renderDonutChart(): void {
  const { expenseRows, expenseTotal } = _buildPivotData(state.filtered, "category");
  // The shares below are divided by this total, so zero has to leave here, with the chart emptied.
  if (expenseTotal === 0) {
    setChildren(chartDonut);
    return;
  }
  const segments: Child[] = [];
  // The angle runs on from one category to the next, so the subcategories of a category lie side
  // by side.
  let angle = TOP;
  for (const { key: cat } of expenseRows) {
    const subs = _buildSubPivotData(state.filtered, cat).rows;
    for (const [place, { key: sub, amount }] of subs.entries()) {
      // A share of all expenses, not of the category: 150 out of 600 gives 0.25, a quarter of the
      // ring.
      const share = amount / expenseTotal;
      const segment = ringSegment(RING, angle, share);
      // This comes before the check, so a segment too small to draw still takes its place and the
      // later ones keep their angles.
      angle += spanOf(share);
      if (!segment) continue;
      // The first subcategory is opaque and the others fade: 0.62 for the second, 0.38 for the
      // fifth, and 0.35 from the sixth on.
      const opacity = place === 0 ? 1 : Math.max(0.7 - 0.08 * place, 0.35);
      const title = `${cat} › ${sub}\n${shortMoney(amount)} (${(100 * share).toFixed(1)}%)`;
      const look = { d: segment.path, fill: catColor(cat), opacity };
      segments.push(svg("path", look, svg("title", {}, title)));
    }
  }
  const { centre } = RING;
  const legend = expenseRows.slice(0, LEGEND_LENGTH).map(({ key, amount }) => {
    const total = h("span", { class: "classic-total" }, shortMoney(amount, 0));
    return h("li", {}, swatch(catColor(key)), h("span", { class: "quib-cut" }, key), total);
  });
  setChildren(
    chartDonut,
    drawing(
      "Spending by category",
      2 * centre,
      2 * centre,
      ...segments,
      svg("text", { class: "classic-sum", x: centre, y: centre }, shortMoney(expenseTotal, 0)),
      svg("text", { x: centre, y: centre + 16 }, "spent"),
    ),
    h("ul", { class: "classic-legend" }, ...legend),
  );
}

export function renderTrendChart(): void {
  const months = monthsOf(state.filtered);
  // Both parts are emptied before the check, so no old bars or legend stay behind when no month is
  // left.
  setChildren(chartTrend);
  setChildren(trendLegend);
  if (months.length === 0) return;
  const [top, width, height] = [6, 272, 126];
  const bottom = top + height;
  // Both kinds of bar share this scale, so their heights can be compared. The 1 prevents a
  // division by zero when all sums are zero.
  const most = Math.max(1, ...months.flatMap(({ income, spending }) => [income, spending]));
  const group = width / months.length;
  // Twelve months give groups of about 22.7 units and bars of 7.9. With seven months or fewer the
  // limit of 12 applies.
  const barWidth = Math.min(0.35 * group, 12);
  // SVG counts y downwards, so a bar starts at `bottom - size`: half of `most` is 63 high and
  // starts at 69. A bar of one unit or less is left out.
  const bar = (x: number, value: number, fill: string) => {
    const size = (value / most) * height;
    return (
      size > 1 && svg("rect", { x, y: bottom - size, width: barWidth, height: size, rx: 2, fill })
    );
  };
  const parts = months.flatMap(({ month, income, spending }, place) => {
    const centre = LEFT + place * group + group / 2;
    const amounts = `Spending: ${shortMoney(spending)}\nIncome: ${shortMoney(income)}`;
    // It spans the whole group, so the title also appears over a month whose bars are tiny. A
    // transparent fill still catches the pointer, which "none" would not.
    const area = { x: LEFT + place * group, y: top, width: group, height, fill: "transparent" };
    return [
      bar(centre - 0.5 - barWidth, income, INCOME_COLOR),
      bar(centre + 0.5, spending, SPENDING_COLOR),
      initial(month, centre, 147),
      // It comes last, or the bars would cover its title.
      svg("rect", area, svg("title", {}, `${nameOf(month)}\n${amounts}`)),
    ];
  });
  const baseline = { class: "classic-line", x1: LEFT, x2: LEFT + width, y1: bottom, y2: bottom };
  const label = "Income and spending by month";
  setChildren(chartTrend, drawing(label, 280, HEIGHT, svg("line", baseline), ...parts));
  setChildren(trendLegend, ...[swatch(SPENDING_COLOR), "Spending", swatch(INCOME_COLOR), "Income"]);
}

export function renderCashFlowChart(): void {
  const months = monthsOf(state.filtered);
  setChildren(chartCashFlow);
  if (months.length === 0) return;
  const [zero, width, reach] = [71, 192, 61];
  // The largest net in either direction, and at least 1 to avoid dividing by zero. It keeps each
  // point within `reach` of the zero line, from 10 to 132.
  const scale = Math.max(1, ...months.map(({ net }) => Math.abs(net)));
  // A single month is put at the left edge, since dividing by `length - 1` would give NaN. Nets of
  // 300 and -150 get y 10 and 101.5.
  const points = months.map(({ month, net }, place) => ({
    month,
    net,
    x: LEFT + (months.length > 1 ? place / (months.length - 1) : 0) * width,
    y: zero - (net / scale) * reach,
  }));
  // `slice(1)` shifts the places by one, so `points[place]` is the point before `to`. Each band is
  // the area between that pair and the zero line.
  const bands = points.slice(1).map((to, place) => {
    const from = points[place] ?? to;
    const d = `M ${from.x} ${zero} L ${from.x} ${from.y} L ${to.x} ${to.y} L ${to.x} ${zero} Z`;
    // A band has one colour even where it crosses zero: from 300 to -100 the sum is 200, so it
    // counts as positive.
    return { d, isPositive: from.net + to.net >= 0 };
  });
  // SVG paints in document order, so the negative bands come to lie over the positive ones.
  const inOrder = [...bands.filter((b) => b.isPositive), ...bands.filter((b) => !b.isPositive)];
  const line = points.map(({ x, y }) => `${x},${y}`).join(" ");
  // Above six months every second one is labelled, so twelve get six letters.
  const isLabelled = (place: number) => points.length <= 6 || place % 2 === 0;
  // This adds up the months drawn, so rows older than those are not in it.
  const total = months.reduce((sum, { net }) => sum + net, 0);
  setChildren(
    chartCashFlow,
    drawing(
      "Net by month",
      200,
      HEIGHT,
      svg("line", {
        class: "classic-line",
        x1: LEFT,
        x2: LEFT + width,
        y1: zero,
        y2: zero,
        "stroke-dasharray": "3 3",
      }),
      ...inOrder.map(({ d, isPositive }) =>
        svg("path", { class: classes("classic-band", isPositive ? "credit" : "debit"), d }),
      ),
      points.length > 1 && svg("polyline", { class: "classic-flow", points: line }),
      ...points.flatMap(({ month, net, x, y }, place) => [
        svg("circle", { class: "classic-dot", cx: x, cy: y, r: 2.5 }),
        isLabelled(place) && initial(month, x, 146),
        svg(
          "circle",
          { cx: x, cy: y, r: 6, fill: "transparent" },
          svg("title", {}, `${nameOf(month)}\nNet: ${signOf(net)}${shortMoney(net)}`),
        ),
      ]),
    ),
    h(
      "div",
      { class: classes("classic-net", total >= 0 ? "credit" : "debit") },
      `${signOf(total)}${shortMoney(total, 0)}`,
    ),
    h("div", { class: "classic-caption" }, "net"),
  );
}

/** Returns the last twelve months that have rows. Rows without a date belong to none. */
const monthsOf = rememberFor((rows: readonly WorkspaceRow[]): Month[] => {
  const months = new Map<string, Month>();
  for (const row of rows) {
    const month = dayOf(row).slice(0, 7);
    // Besides empty dates this rejects months such as "2026-13", so `monthName` finds a name for
    // each month kept.
    if (!/^\d{4}-(0[1-9]|1[0-2])$/.test(month)) continue;
    const amount = amountOf(row);
    const sums = months.get(month) ?? { month, income: 0, spending: 0, net: 0 };
    // The flag of the row chooses the sum, not the sign of its amount.
    sums[row.isIncome ? "income" : "spending"] += Math.abs(amount);
    sums.net += amount;
    months.set(month, sums);
  }
  // The months are padded with zeros, so the order of the text is the order in time. Sorting must
  // come before the cut, which keeps the latest. A month without rows is not filled in, so January
  // can stand right beside March.
  return [...months.values()].sort((a, b) => (a.month < b.month ? -1 : 1)).slice(-MOST_MONTHS);
});

function drawing(label: string, width: number, height: number, ...parts: Child[]): SVGSVGElement {
  // The view box has the same size as the drawing, so the callers' coordinates are in its own
  // units.
  const box = { width, height, viewBox: `0 0 ${width} ${height}` };
  return svg("svg", { class: "classic-chart", role: "img", "aria-label": label, ...box }, ...parts);
}

function swatch(color: string): HTMLElement {
  const el = h("span", { class: "classic-swatch" });
  el.style.background = color;
  return el;
}

function initial(month: string, x: number, y: number): SVGElement {
  return svg("text", { x, y }, monthName(month).charAt(0));
}

function nameOf(month: string): string {
  return `${monthName(month)} ${month.slice(0, 4)}`;
}

function monthName(month: string): string {
  // "2026-03" gives "03", then 3, then index 2, which is "Mar".
  return MONTH_NAMES[Number(month.slice(5)) - 1] ?? "";
}

/**
 * `shortMoney` drops the sign, so the callers put this before it. Zero gets a plus.
 */
function signOf(amount: number): string {
  return amount >= 0 ? "+" : "-";
}

/** The two bar charts of the last twelve months. They are drawn in units and scale with their card. */

import { extentOf, formatMonthAmount, type MonthBucket } from "#js/chart-figures.ts";
import { type Child, h, svg } from "#js/lib/dom.ts";
import { moveFocus } from "#js/lib/focus.ts";
import { card } from "./card.ts";

/** The size of a drawing, and the margin between its edges and its plot. */
interface Frame {
  width: number;
  height: number;
  margin: number;
}

interface Bar {
  kind: "income" | "spend" | "total";
  x: number;
  width: number;
  height: number;
  /** Precedes the amount in the hover text. */
  name: string;
  amount: number;
}

interface Chart {
  name: string;
  title: string;
  note: string;
  frame: Frame;
  /** Widens the drawing to the left, for labels that do not fit into the margin. */
  overhang?: number;
  baseline: number;
  barsOf(month: MonthBucket, centre: number): Bar[];
  hasLabel(index: number): boolean;
  /** Drawn over the bars. */
  overlay: SVGElement[];
  legend?: HTMLElement;
}

const MONTHLY: Frame = { width: 720, height: 240, margin: 32 };
const SPEND: Frame = { width: 420, height: 180, margin: 24 };

/** The right edge of the amounts on the axis, and generous measures of their letters. */
const AXIS_LABEL = { x: 26, characterWidth: 8, height: 15 };

export function renderMonthlyChart(months: readonly MonthBucket[]): HTMLElement {
  const { margin, height } = MONTHLY;
  const bottom = height - margin;
  const { top, depth } = extentOf(months);
  const scale = (bottom - margin) / (top + depth);
  const baseline = margin + top * scale;
  const width = Math.max(4, 0.4 * slotOf(MONTHLY, months));
  const net = months.map(
    ({ income, spend }, index) =>
      `${centreOf(MONTHLY, months, index)},${baseline - (income - spend) * scale}`,
  );
  const marks = [
    { text: formatMonthAmount(top), y: margin },
    { text: "$0", y: baseline },
  ];
  if (depth > 0) {
    // The label of a shallow dip moves down, because it would lie on "$0".
    const y = Math.max(bottom, baseline + AXIS_LABEL.height);
    marks.push({ text: formatMonthAmount(-depth), y });
  }
  const longest = Math.max(...marks.map(({ text }) => text.length));

  return chartCard(months, {
    name: "monthly",
    title: "Income vs Spend — last 12 months",
    note: "Bars: income (green) + spend (red). Net line overlays.",
    frame: MONTHLY,
    overhang: longest * AXIS_LABEL.characterWidth - AXIS_LABEL.x,
    baseline,
    barsOf: (month, centre) =>
      (["income", "spend"] as const).map((kind) => ({
        kind,
        x: kind === "income" ? centre - 1 - width : centre + 1,
        width,
        height: month[kind] * scale,
        name: `${month.label} ${kind}`,
        amount: month[kind],
      })),
    hasLabel: () => true,
    overlay: [
      svg("line", { class: "charts-axis", x1: margin, x2: margin, y1: margin, y2: bottom }),
      svg("polyline", { class: "charts-net", points: net.join(" ") }),
      ...marks.map(({ text, y }) =>
        svg("text", { class: "charts-axis-label", x: AXIS_LABEL.x, y }, text),
      ),
    ],
    legend: h(
      "ul",
      { class: "charts-legend" },
      h("li", { "data-kind": "income" }, "Income"),
      h("li", { "data-kind": "spend" }, "Spend"),
      h("li", { "data-kind": "net" }, "Net (income − spend)"),
    ),
  });
}

export function renderSpendChart(months: readonly MonthBucket[]): HTMLElement {
  const baseline = SPEND.height - SPEND.margin;
  const scale = (baseline - SPEND.margin) / Math.max(1, ...months.map(({ spend }) => spend));
  const width = Math.max(6, 0.7 * slotOf(SPEND, months));
  return chartCard(months, {
    name: "spend",
    title: "Monthly spend — last 12",
    note: "Sum of expenses, oldest to newest.",
    frame: SPEND,
    baseline,
    barsOf: ({ label: name, spend: amount }, centre) => [
      { kind: "total", x: centre - width / 2, width, height: amount * scale, name, amount },
    ],
    hasLabel: (index) => index % 2 === 0 || index === months.length - 1,
    overlay: [],
  });
}

function chartCard(months: readonly MonthBucket[], chart: Chart): HTMLElement {
  const { frame, baseline, overhang = 0 } = chart;
  const columns = months.map((month, index) => column(month, index, months, chart));
  const across = { x1: frame.margin, x2: frame.width - frame.margin, y1: baseline, y2: baseline };
  const drawing = svg(
    "svg",
    {
      class: "charts-plot",
      viewBox: `${-overhang} 0 ${frame.width + overhang} ${frame.height}`,
      role: "group",
      "aria-label": chart.title,
    },
    ...columns,
    svg("line", { class: "charts-axis", ...across }),
    ...chart.overlay,
  );
  const note = h("p", { class: "charts-card__note" }, chart.note);
  const el = card(chart.name, chart.title, note, drawing, chart.legend);
  // A focus listener on the drawing itself would make the drawing a tab stop.
  el.addEventListener("focusin", ({ target }) => {
    for (const each of columns) each.tabIndex = each === target ? 0 : -1;
  });
  el.addEventListener("keydown", (event) => moveFocus(event, columns, "row"));
  return el;
}

/**
 * Draws one month. Its amounts appear above the plot while it is hovered or focused. Tab stops at
 * one month of a chart, and the arrow keys reach the others.
 */
function column(
  month: MonthBucket,
  index: number,
  months: readonly MonthBucket[],
  { name, frame, baseline, barsOf, hasLabel }: Chart,
): SVGElement {
  const { margin, height } = frame;
  const slot = slotOf(frame, months);
  const centre = centreOf(frame, months, index);
  const bars = barsOf(month, centre);
  const amounts = bars.map(hoverText).join(" · ");
  const band = { x: centre - slot / 2, y: margin, width: slot, height: height - 2 * margin };
  const text = (className: string, x: number, y: number, content: Child) =>
    svg("text", { class: className, x, y }, content);
  return svg(
    "g",
    {
      class: "charts-month",
      role: "img",
      "aria-label": amounts,
      tabindex: index === months.length - 1 ? 0 : -1,
      "data-key": `${name} ${month.key}`,
    },
    svg("rect", { class: "charts-month__band", rx: 3, ...band }),
    ...bars.map((bar) => drawBar(bar, baseline)),
    hasLabel(index) && text("charts-month__label", centre, height - margin / 2, month.label),
    text("charts-month__amounts", frame.width / 2, margin / 2, amounts),
  );
}

function drawBar(bar: Bar, baseline: number): SVGElement {
  const { kind, x, width, height } = bar;
  return svg(
    "rect",
    { class: "charts-bar", "data-kind": kind, x, y: baseline - height, width, height, rx: 1.5 },
    svg("title", {}, hoverText(bar)),
  );
}

function hoverText({ name, amount }: Bar): string {
  return `${name}: ${formatMonthAmount(amount)}`;
}

function slotOf({ width, margin }: Frame, months: readonly MonthBucket[]): number {
  return (width - 2 * margin) / months.length;
}

function centreOf(frame: Frame, months: readonly MonthBucket[], index: number): number {
  return frame.margin + (index + 0.5) * slotOf(frame, months);
}

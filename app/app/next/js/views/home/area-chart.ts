/**
 * Draws a series as a line over a filled area. It is drawn in pixels for the width that it has, so
 * that its letters are never stretched and its labels never overlap.
 */

import { svg } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";

export interface AreaChart {
  el: SVGElement;
  pointOf(index: number): { x: number; y: number };
  /** Returns the index of the point nearest to `x`, or undefined outside the plot. */
  indexAt(x: number, y: number): number | undefined;
  /** Moves the dashed marker to a point. */
  mark(index: number): void;
}

const HEIGHT = 200;
const [TOP, BOTTOM, LEFT, RIGHT_INSET] = [12, HEIGHT - 28, 64, 12];
/** A generous width for one character of a label. */
const CHARACTER_WIDTH = 7;
const LABEL_GAP = 12;

export function areaChart(
  values: readonly number[],
  labels: readonly string[],
  width: number,
): AreaChart {
  const right = Math.max(width - RIGHT_INSET, LEFT + 1);
  const last = values.length - 1;
  const step = (right - LEFT) / Math.max(last, 1);
  const lowest = values.reduce((least, value) => Math.min(least, value), 0);
  const span = values.reduce((most, value) => Math.max(most, value), 0) - lowest || 1;

  const xOf = (index: number) => LEFT + index * step;
  const yOf = (value: number) => BOTTOM - ((value - lowest) / span) * (BOTTOM - TOP);
  const pointOf = (index: number) => ({ x: xOf(index), y: yOf(values[index] ?? 0) });
  const across = (className: string, value: number) =>
    svg("line", { class: className, x1: LEFT, x2: right, y1: yOf(value), y2: yOf(value) });

  const line = values
    // A mistyped year adds thousands of equal values, and the ends of such a run describe it.
    .flatMap((value, index) =>
      value === values[index - 1] && value === values[index + 1] ? [] : coordinates(index, value),
    )
    .join(" ");
  const area = `${coordinates(0, 0)} ${line} ${coordinates(last, 0)}`;
  const levels = [0, 1, 2, 3, 4].map((quarter) => lowest + (span * quarter) / 4);
  const marker = svg("line", { class: "home-chart__marker", y1: TOP, y2: BOTTOM });
  const dot = svg("circle", { class: "home-chart__dot", r: 3.5 });

  const el = svg(
    "svg",
    { width, height: HEIGHT, "aria-hidden": "true" },
    ...levels.slice(1, -1).map((level) => across("home-chart__grid", level)),
    svg("polygon", { class: "home-chart__area", points: area }),
    across("home-chart__zero", 0),
    svg("polyline", { class: "home-chart__line", points: line }),
    ...levels.map(valueLabel),
    ...labelledIndexes(labels, step).map(periodLabel),
    marker,
    dot,
  );

  function coordinates(index: number, value: number): string {
    return `${xOf(index).toFixed(1)},${yOf(value).toFixed(1)}`;
  }

  function valueLabel(level: number): SVGElement {
    // Less than half a dollar below zero would read "−$0".
    const text = formatMoney(Math.abs(level) < 0.5 ? 0 : level, { form: "axis" });
    return svg("text", { class: "home-chart__value", x: LEFT - 8, y: yOf(level) }, text);
  }

  function periodLabel(index: number): SVGElement {
    return svg(
      "text",
      { class: "home-chart__period", x: xOf(index), y: HEIGHT - 6 },
      labels[index],
    );
  }

  function indexAt(x: number, y: number): number | undefined {
    if (x < LEFT || x > right || y < TOP || y > BOTTOM) return undefined;
    return Math.min(Math.round((x - LEFT) / step), last);
  }

  function mark(index: number): void {
    const { x, y } = pointOf(index);
    marker.setAttribute("transform", `translate(${x})`);
    dot.setAttribute("transform", `translate(${x} ${y})`);
  }

  return { el, pointOf, indexAt, mark };
}

/** Picks about eight evenly spaced labels and the last one, or fewer where they would touch. */
function labelledIndexes(labels: readonly string[], step: number): number[] {
  const longest = labels.reduce((most, label) => Math.max(most, label.length), 1);
  const leastApart = Math.ceil((longest * CHARACTER_WIDTH + LABEL_GAP) / step);
  const every = Math.max(Math.floor(labels.length / 8), leastApart);
  const last = labels.length - 1;
  const indexes: number[] = [];
  for (let index = 0; index <= last - leastApart; index += every) indexes.push(index);
  return [...indexes, last];
}

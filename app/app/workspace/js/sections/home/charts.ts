/**
 * Home's charts of money by day. A chart is stretched to the width of its card, but its letters are
 * not. The pointer or the arrow keys read the exact value of a day.
 */

import { clamp } from "#js/lib/clamp.ts";
import { type Child, h, svg } from "#js/lib/dom.ts";
import { polyline, type Scale, scaleTo } from "#js/ui/polyline.ts";
import { fmtWhole } from "../../model/formats.ts";

/** What is told of a day, beside the point at that value. */
interface Reading {
  value: number;
  text: string;
}

interface Chart {
  name: string;
  scale: Scale;
  shapes: Child[];
  labels: [index: number, text: string][];
  readings: Reading[];
  /** The place of the reading that is shown first. */
  start: number;
}

const [WIDTH, HEIGHT] = [480, 180];
const PLOT = { left: 50, top: 10, width: 420, height: 142 };
const [RIGHT, BOTTOM] = [PLOT.left + PLOT.width, PLOT.top + PLOT.height];

/** Draws one value for each label. `describe` tells a value in full. */
export function _areaChart(
  name: string,
  values: readonly number[],
  labels: readonly string[],
  describe: (value: number, index: number) => string,
): HTMLElement {
  const scale = scaleTo(PLOT, values);
  const last = values.length - 1;
  const places = labelledPlaces(values.length);
  if (!places.includes(last)) places.push(last);
  return drawChart({
    name,
    scale,
    shapes: [area("hw-area", values, scale), line("hw-line", values, scale)],
    labels: places.map((index) => [index, labels[index] ?? ""]),
    readings: values.map((value, index) => ({ value, text: describe(value, index) })),
    start: last,
  });
}

/**
 * Draws the days of this month over those of the last one. `describe` gets the day of the month from
 * 0, and tells the values of both months in full.
 */
export function _dualAreaChart(
  name: string,
  current: readonly number[],
  previous: readonly number[],
  describe: (day: number) => string,
): HTMLElement {
  const length = Math.max(current.length, previous.length);
  const scale = scaleTo(PLOT, [0, ...current, ...previous], length);
  const today = scale.xOf(current.length - 1).toFixed(1);
  const isShorter = current.length < previous.length;
  return drawChart({
    name,
    scale,
    shapes: [
      area("hw-area", current, scale),
      line("hw-line hw-line--before", previous, scale),
      line("hw-line", current, scale),
      isShorter &&
        svg("line", { class: "hw-today", x1: today, x2: today, y1: PLOT.top, y2: BOTTOM }),
    ],
    labels: labelledPlaces(length)
      .filter((day) => day < current.length)
      .map((day) => [day, `Day ${day + 1}`]),
    readings: Array.from({ length }, (_, index) => {
      return { value: current[index] ?? previous[index] ?? 0, text: describe(index) };
    }),
    start: current.length - 1,
  });
}

function drawChart(chart: Chart): HTMLElement {
  const { scale, shapes, labels } = chart;
  const levels = [0, 1, 2, 3, 4].map((quarter) => scale.lowest + (scale.range * quarter) / 4);
  const gridLine = (level: number) => {
    const y = scale.yOf(level);
    return svg("line", { class: "hw-grid", x1: PLOT.left, x2: RIGHT, y1: y, y2: y });
  };
  const valueLabel = (level: number) =>
    svg(
      "text",
      { class: "hw-value", x: across(PLOT.left - 6), y: scale.yOf(level) + 3 },
      fmtWhole(level),
    );
  const dayLabel = ([index, text]: Chart["labels"][number]) =>
    svg("text", { class: "hw-day", x: across(scale.xOf(index)), y: HEIGHT - 4 }, text);
  const stretched = { viewBox: `0 0 ${WIDTH} ${HEIGHT}`, preserveAspectRatio: "none" };
  const drawing = svg(
    "svg",
    { width: "100%", height: HEIGHT, "aria-hidden": "true" },
    svg("svg", stretched, ...levels.slice(1, -1).map(gridLine), ...shapes),
    ...levels.map(valueLabel),
    ...labels.map(dayLabel),
  );
  const el = readable(drawing, chart);
  const longest = Math.max(...levels.map((level) => fmtWhole(level).length));
  el.style.setProperty("--longest-value", String(longest));
  return el;
}

/** Lets the pointer and the arrow keys read the values of the drawing. */
function readable(drawing: SVGElement, { name, scale, readings, start }: Chart): HTMLElement {
  const last = readings.length - 1;
  let at = start;
  const readout = h("div", { class: "quib-readout hw-readout", "aria-hidden": "true" });
  const el = h(
    "div",
    {
      class: "hw-chart",
      role: "slider",
      tabindex: 0,
      "aria-label": name,
      "aria-readonly": "true",
      "aria-valuemin": 0,
      "aria-valuemax": last,
      onpointermove({ clientX }) {
        const { left, width } = el.getBoundingClientRect();
        const x = ((clientX - left) / width) * WIDTH;
        read(Math.round(((x - PLOT.left) / PLOT.width) * last));
      },
      onkeydown(event) {
        const places: Record<string, number> = {
          ArrowLeft: at - 1,
          ArrowRight: at + 1,
          Home: 0,
          End: last,
        };
        const place = places[event.key];
        if (place === undefined || event.altKey || event.ctrlKey || event.metaKey) return;
        event.preventDefault();
        read(place);
      },
    },
    drawing,
    readout,
  );

  function read(place: number): void {
    at = clamp(place, 0, last);
    const reading = readings[at];
    if (!reading) return;
    const x = scale.xOf(at);
    readout.textContent = reading.text;
    readout.style.cssText = `left: ${across(x)}; top: ${scale.yOf(reading.value)}px`;
    readout.dataset.side = x > WIDTH / 2 ? "left" : "right";
    el.ariaValueNow = String(at);
    el.ariaValueText = reading.text;
  }

  read(start);
  return el;
}

function area(className: string, values: readonly number[], scale: Scale): SVGElement {
  const end = scale.xOf(values.length - 1).toFixed(1);
  const points = `${polyline(values, scale)} ${end},${BOTTOM} ${PLOT.left},${BOTTOM}`;
  return svg("polygon", { class: className, points });
}

function line(className: string, values: readonly number[], scale: Scale): SVGElement {
  return svg("polyline", { class: className, points: polyline(values, scale) });
}

/** Returns about five places at the same distance from each other, beginning with the first. */
function labelledPlaces(count: number): number[] {
  const step = Math.max(1, Math.floor(count / 5));
  return Array.from({ length: Math.ceil(count / step) }, (_, index) => index * step);
}

function across(x: number): string {
  return `${((100 * x) / WIDTH).toFixed(2)}%`;
}

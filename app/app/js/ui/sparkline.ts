/** A small line that shows how the balance of an account has moved. */

import { svg } from "../lib/dom.ts";
import { addStyleOnce } from "../lib/style.ts";
import { polyline, scaleTo } from "./polyline.ts";
import style from "./sparkline.css?inline";

export interface SparklineOptions {
  width: number;
  height: number;
  /** The margin on every side. */
  inset: number;
  /** The line shows the size of the values, so that it rises when a debt grows. */
  isDebt: boolean;
  /** A change by less than this share of the first value has no colour. */
  leastChange: number;
}

/**
 * The colour follows the signed values, also for debt: more debt is bad news, and more money is good
 * news.
 */
export function sparklineSvg(
  values: readonly number[],
  { width, height, inset, isDebt, leastChange }: SparklineOptions,
): SVGElement {
  addStyleOnce("quib-sparkline-styles-v1", style);
  const heights = isDebt ? values.map(Math.abs) : values;
  const plot = { left: inset, top: inset, width: width - 2 * inset, height: height - 2 * inset };
  const box = { width, height, viewBox: `0 0 ${width} ${height}` };
  const line =
    values.length < 2
      ? svg("line", { x1: 4, x2: width - 4, y1: height / 2, y2: height / 2 })
      : svg("polyline", {
          points: polyline(heights, scaleTo(plot, heights)),
          "data-tone": toneOf(values, leastChange),
        });
  return svg("svg", { class: "quib-sparkline", ...box, "aria-hidden": "true" }, line);
}

function toneOf(values: readonly number[], leastChange: number): "flat" | "good" | "bad" {
  const [first = 0] = values;
  const change = (values.at(-1) ?? 0) - first;
  if (Math.abs(change) / (Math.abs(first) || 1) < leastChange) return "flat";
  return change < 0 ? "bad" : "good";
}

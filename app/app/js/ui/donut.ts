/** A donut chart with its total in the middle. */

import { classes, h, svg } from "../lib/dom.ts";
import { clickOnPress } from "../lib/focus.ts";
import { fmtCompact, type PivotRow, type PivotSide } from "./pivot.ts";

export interface DonutOptions extends PivotSide {
  label: string;
  section: string;
  /** The width and height in pixels. */
  size: number;
  colorOf(row: PivotRow): string;
  /** Makes each wedge paler than the previous one, for wedges that share a colour. */
  fades?: boolean;
  onActivate(row: PivotRow): void;
}

/** The drawing is 100 units square. */
const CENTRE = 50;
const OUTER = 44;
const INNER = OUTER - (OUTER * 38) / 100;
const UP = -Math.PI / 2;
/**
 * Both angles are in radians. A wedge below `THIN` would be hidden by its own outline, and one
 * above `NEARLY_WHOLE` would have ends that coincide.
 */
const THIN = 0.03;
const NEARLY_WHOLE = 2 * Math.PI - 0.001;

export function createDonut(options: DonutOptions): HTMLElement {
  const { label, total, size } = options;
  const drawing = svg(
    "svg",
    {
      class: classes("pc-pie", options.rows.length === 1 && "is-whole"),
      viewBox: "0 0 100 100",
      width: size,
      height: size,
      // The role is not "img", because that would hide the wedge buttons from screen readers.
      role: "group",
      "aria-label": `${label} breakdown`,
    },
    ...wedges(options),
    svg(
      "text",
      { class: "pc-pie-total-label", x: CENTRE, y: 46, ...fitted(label) },
      label.toUpperCase(),
    ),
    svg("text", { class: "pc-pie-total", x: CENTRE, y: 56 }, fmtCompact(total)),
  );
  return h("div", { class: "pc-pie-wrap" }, drawing);
}

/**
 * Returns the SVG path of a wedge from angle `a1` clockwise to `a2`. With an inner radius of 0 it
 * is a pie slice.
 */
export function arcPath(
  cx: number,
  cy: number,
  rOuter: number,
  rInner: number,
  a1: number,
  a2: number,
): string {
  const point = (r: number, a: number) => `${cx + r * Math.cos(a)} ${cy + r * Math.sin(a)}`;
  const large = a2 - a1 > Math.PI ? 1 : 0;
  const outerArc = `A ${rOuter} ${rOuter} 0 ${large} 1 ${point(rOuter, a2)}`;
  if (rInner <= 0) return `M ${cx} ${cy} L ${point(rOuter, a1)} ${outerArc} Z`;
  const innerArc = `A ${rInner} ${rInner} 0 ${large} 0 ${point(rInner, a1)}`;
  return `M ${point(rOuter, a1)} ${outerArc} L ${point(rInner, a2)} ${innerArc} Z`;
}

function wedges(options: DonutOptions): SVGElement[] {
  const [only, second] = options.rows;
  // An arc that ends where it begins draws nothing, so a whole ring is two halves.
  if (only && !second) {
    return [UP, UP + Math.PI].map((from) => wedge(only, "100", from, Math.PI, 1, options));
  }
  let angle = UP;
  return options.rows.map((row, index) => {
    const span = (row.percent / 100) * 2 * Math.PI;
    const opacity = options.fades ? Math.max(40, 100 - 15 * index) / 100 : 1;
    const drawn = wedge(row, row.percent.toFixed(1), angle, span, opacity, options);
    angle += span;
    return drawn;
  });
}

function wedge(
  row: PivotRow,
  percent: string,
  from: number,
  span: number,
  opacity: number,
  options: DonutOptions,
): SVGElement {
  const label = `${row.label}: ${fmtCompact(row.amount)} (${percent}%)`;
  const isThin = span < THIN;
  return svg(
    "path",
    {
      class: classes("pc-pie-slice", isThin && "is-thin"),
      d: arcPath(CENTRE, CENTRE, OUTER, INNER, from, from + Math.min(span, NEARLY_WHOLE)),
      fill: options.colorOf(row),
      "fill-opacity": opacity !== 1 && opacity,
      "data-section": options.section,
      role: "button",
      // Tab skips thin wedges: there may be thousands, and each has a row in the legend.
      tabindex: isThin ? -1 : 0,
      "data-key": label,
      "aria-label": label,
      onclick: () => options.onActivate(row),
      onkeydown: clickOnPress,
    },
    svg("title", {}, label),
  );
}

/** Squeezes a long label into the hole, because it would be unreadable over the wedges. */
function fitted(label: string): Record<string, string | number> {
  return label.length > 8 ? { textLength: 48, lengthAdjust: "spacingAndGlyphs" } : {};
}

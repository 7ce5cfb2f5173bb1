/** The donut of all spending categories, with their total in its hole. */

import { categoryColor } from "#js/classify/categories.ts";
import { h, type Props, svg } from "#js/lib/dom.ts";
import { arcPath } from "#js/ui/donut.ts";
import { fmtCompact, type PivotRow } from "#js/ui/pivot.ts";

export interface PieOptions {
  categories: readonly PivotRow[];
  total: number;
  selected: PivotRow | undefined;
  clicksFor(key: string): Props;
  selectCategory(key: string): void;
}

const CENTRE = 72;
const OUTER = 64;
const INNER = 38;
/** Angles are in radians and run clockwise from three o'clock. */
const GAP = 0.012;
const TWELVE_O_CLOCK = -Math.PI / 2;

const ARROW_STEPS = new Map([
  ["ArrowRight", 1],
  ["ArrowUp", 1],
  ["ArrowLeft", -1],
  ["ArrowDown", -1],
]);

/** Categories that the tree does not know, such as "Uncategorized", are grey. */
export function catColor(key: string): string {
  return categoryColor(key) ?? "#6b6b78";
}

export function renderPie(options: PieOptions): HTMLElement {
  const drawing = svg(
    "svg",
    { viewBox: "0 0 144 144", "aria-hidden": "true" },
    ...slices(options),
    svg("text", { class: "charts-pie__caption", x: CENTRE, y: CENTRE - 11 }, "SPENT"),
    svg(
      "text",
      { class: "charts-pie__total", x: CENTRE, y: CENTRE + 5 },
      fmtCompact(options.total),
    ),
  );
  return h("div", { class: "charts-pie", "data-key": "pie", ...arrowKeys(options) }, drawing);
}

function slices({ categories, selected, clicksFor }: PieOptions): SVGElement[] {
  const drawn: SVGElement[] = [];
  let angle = TWELVE_O_CLOCK;
  for (const row of categories) {
    const span = (row.percent / 100) * 2 * Math.PI;
    const fill = catColor(row.key);
    if (span > GAP) {
      const path = arcPath(CENTRE, CENTRE, OUTER, INNER, angle + GAP / 2, angle + span - GAP / 2);
      const look = { d: toTwoDecimals(path), fill, opacity: selected && row !== selected && 0.3 };
      const title = svg("title", {}, `${row.label}\n${shareText(row)}`);
      drawn.push(
        svg("path", { class: "charts-pie__slice", ...look, ...clicksFor(row.key) }, title),
      );
    }
    if (row === selected) drawn.push(pointer(angle + span / 2, fill));
    // A share that is too small for a slice still takes up its angle.
    angle += span;
  }
  return drawn;
}

function pointer(angle: number, fill: string): SVGElement {
  const corner = (radius: number, at: number) =>
    `${CENTRE + radius * Math.cos(at)},${CENTRE + radius * Math.sin(at)}`;
  const corners = [corner(66, angle), corner(71, angle - 0.04), corner(71, angle + 0.04)];
  const points = toTwoDecimals(corners.join(" "));
  return svg("polygon", { class: "charts-pie__pointer", points, fill });
}

/**
 * Slices cannot take the focus, and the list holds only the largest categories. The donut as a whole
 * is therefore a slider, so that the keyboard can select the smaller ones too.
 */
function arrowKeys({ categories, selected, selectCategory }: PieOptions): Props {
  const position = selected ? categories.indexOf(selected) : -1;
  return {
    role: "slider",
    tabindex: 0,
    "aria-label": "Selected category",
    "aria-valuemin": 0,
    "aria-valuemax": categories.length,
    "aria-valuenow": position + 1,
    "aria-valuetext": selected ? `${selected.label}: ${shareText(selected)}` : "None",
    onkeydown(event) {
      const step = ARROW_STEPS.get(event.key);
      if (!step || event.altKey) return;
      event.preventDefault();
      // A step back from the largest category selects it again, which clears the selection.
      const next = categories[position + step] ?? (step < 0 ? selected : undefined);
      if (next) selectCategory(next.key);
    },
  };
}

function shareText({ amount, percent }: PivotRow): string {
  return `${fmtCompact(amount)} (${percent.toFixed(1)}%)`;
}

function toTwoDecimals(coordinates: string): string {
  return coordinates.replace(/\d+\.\d+/g, (number) => Number(number).toFixed(2));
}

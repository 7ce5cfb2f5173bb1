/** The strip of charts above the table: where the money of the shown rows went. */

import { ActionType, actionLog } from "@quibra/actions";
import { clamp } from "#js/lib/clamp.ts";
import { button, h, setChildren, svg } from "#js/lib/dom.ts";
import { clickOnPress, keepingFocus } from "#js/lib/focus.ts";
import { icon } from "#js/lib/icons.ts";
import { readPref, removePref, writePref } from "#js/lib/prefs.ts";
import { Filters } from "../../actions/filters-facade.ts";
import { createHandle, wireHandle } from "../../kit/handle.ts";
import { press } from "../../kit/press.ts";
import { keepTabStop, wireRowKeys } from "../../kit/row-keys.ts";
import { _buildPivotData, _buildSubPivotData, type PivotRow } from "../../model/pivot.ts";
import { catColor } from "../../model/row-icons.ts";
import { state } from "../../state/state.ts";
import { SearchReplace } from "../../tools/search-replace.ts";
import { barRow } from "./bar-row.ts";
import { _PIVOT_TOP_N, subRows } from "./pivot.ts";
import { type Ring, ringSegment, shortMoney, spanOf, TOP } from "./ring.ts";

/**
 * The drawing is 144 units wide. Outside the radius of 64 there are 8 units left, which hold the
 * pointer of the chosen slice.
 */
const RING: Ring = { centre: 72, outer: 64, inner: 38, gap: 0.012 };
const NO_ROWS = "No transactions";
const HEIGHT_KEY = "chartsStripHeight";
/**
 * Both limits apply to a stored height as well as to one set with the handle.
 */
const LEAST_HEIGHT = 80;
const MOST_HEIGHT = 500;

/** For the toolbar. */
export const chartToggleBtn = button(
  {
    id: "chartToggleBtn",
    class: "toolbar-icon-btn",
    title: "Pivot charts",
    "aria-label": "Pivot charts",
    ...press("toggleCharts"),
  },
  icon("chart-pie"),
);

const pivotStripPie = h("div", { id: "pivotStripPie", class: "chart-card-body" });
const pivotStripPieTitle = h(
  "h2",
  { id: "pivotStripPieTitle", class: "quib-caption" },
  "Categories",
);
const pivotStripCats = h("div", { id: "pivotStripCats", class: "chart-card-body" });
const pivotStripTopCat = h("div", { id: "pivotStripTopCat", class: "chart-card-body" });
const pivotStripTopCatTitle = h("h2", {
  id: "pivotStripTopCatTitle",
  class: "quib-caption quib-cut",
});

export const chartsStrip = h(
  "div",
  { id: "chartsStrip", hidden: true },
  h("section", { class: "chart-card chart-card-pie" }, pivotStripPieTitle, pivotStripPie),
  h(
    "section",
    { class: "chart-card chart-card-cats" },
    h("h2", { class: "quib-caption" }, "Top categories"),
    pivotStripCats,
  ),
  h("div", { id: "pivotCardsResizer", hidden: true }),
  h("section", { class: "chart-card" }, pivotStripTopCatTitle, pivotStripTopCat),
);
export const chartsResizeHandle = createHandle(
  "chartsResizeHandle",
  "Height of the charts",
  "horizontal",
);
// It starts hidden like the strip, and `renderCharts` shows or hides the two together.
chartsResizeHandle.hidden = true;

export function renderCharts(): void {
  // The button follows the user's choice, not what is on screen: it stays active while the strip
  // is hidden for lack of rows or room.
  chartToggleBtn.classList.toggle("active", state.chartsVisible);
  chartToggleBtn.ariaPressed = String(state.chartsVisible);
  // Search and replace needs the room for its panel.
  const hasRoom = !SearchReplace.isActive();
  const isShown = state.chartsVisible && state.filtered.length > 0 && hasRoom;
  chartsStrip.hidden = !isShown;
  chartsResizeHandle.hidden = !isShown;
  // Only a strip that is on screen is recorded as viewed and drawn.
  if (!isShown) return;
  actionLog.record(ActionType.CHART_VIEWED, { chart_type: "pivot_strip" });
  renderPivotChartStrip();
}

/**
 * Fills the three cards. The ring and the top categories come from `filtered`, but the
 * subcategories from `filteredBase`, so their sums can differ from the category's bar.
 */
export function renderPivotChartStrip(): void {
  const { filtered, filteredBase, _pieSelectedCat: selected } = state;
  const { expenseRows } = _buildPivotData(filtered, "category");
  const isEmpty = filtered.length === 0;

  // Two cases leave the ring empty: no shown rows at all, or rows without an expense among them.
  // The text tells which.
  fillCard(pivotStripPie, isEmpty ? NO_ROWS : "No expenses", ringChart(expenseRows));
  fillCard(
    pivotStripCats,
    isEmpty ? NO_ROWS : "No expenses",
    expenseRows.slice(0, _PIVOT_TOP_N).map((row) =>
      barRow(row, {
        key: `top ${row.key}`,
        color: catColor(row.key),
        section: "expense",
        isChosen: row.key === selected,
        onPress: () => Filters.addCategory(row.key),
      }),
    ),
  );

  // A chosen category can have dropped out of the shown rows. The choice stays.
  const cat = selected === undefined ? expenseRows[0]?.key : selected;
  // Without expenses and without a choice `cat` is undefined, no row matches, and the card falls
  // back to "Top Category" and "No data".
  const isThere = expenseRows.some(({ key }) => key === cat);
  const subs = isThere && cat !== undefined ? _buildSubPivotData(filteredBase, cat).rows : [];
  pivotStripTopCatTitle.textContent = isThere ? `${cat} — Subcategories` : "Top Category";
  const noSubs = isThere ? "No subcategories" : "No data";
  fillCard(pivotStripTopCat, isEmpty ? NO_ROWS : noSubs, subRows(cat ?? "", subs));
}

/**
 * A card is never left blank: without content it gets the text instead. The tab stop is set after
 * the children have been replaced, as it concerns the new ones.
 */
function fillCard(card: HTMLElement, textIfEmpty: string, content: readonly Element[]): void {
  const children = content.length > 0 ? content : [h("p", { class: "chart-empty" }, textIfEmpty)];
  keepingFocus(card, () => setChildren(card, ...children));
  keepTabStop(card);
}

/** Returns the drawing, or nothing if there are no expenses. */
function ringChart(rows: readonly PivotRow[]): Element[] {
  // An empty list makes `fillCard` show its text, where an empty drawing would count as content.
  if (rows.length === 0) return [];
  const selected = state._pieSelectedCat;
  const slices: SVGElement[] = [];
  let pointer: SVGElement | undefined;
  let angle = TOP;
  for (const { key, label, amount, percent } of rows) {
    // `percent` runs to 100 and `ringSegment` wants a fraction, so 25 becomes 0.25.
    const share = percent / 100;
    const segment = ringSegment(RING, angle, share);
    // Also for a slice too small to draw, so that the next ones start at the right angle.
    angle += spanOf(share);
    if (!segment) continue;
    const fill = catColor(key);
    const isChosen = key === selected;
    const title = `${label}\n${shortMoney(amount)} (${percent.toFixed(1)}%)`;
    // All slices are opaque until one is chosen. Then the others fade to 0.3.
    const look = { d: segment.path, fill, opacity: selected === undefined || isChosen ? 1 : 0.3 };
    // An SVG path has no button behaviour of its own, so the role, the pressed state and the key
    // handler below supply it.
    const role = { role: "button", "aria-label": title, "aria-pressed": String(isChosen) };
    slices.push(
      svg(
        "path",
        {
          ...look,
          ...role,
          "data-key": `slice ${key}`,
          tabindex: -1,
          onkeydown: clickOnPress,
          ...press("_selectPieCat", key),
        },
        svg("title", {}, title),
      ),
    );
    // The pointer aims at the middle of the slice. If the chosen category has no slice, there is
    // no pointer either.
    if (isChosen) pointer = svg("path", { d: pointerAt((segment.from + segment.to) / 2), fill });
  }
  const size = 2 * RING.centre;
  const props = { class: "chart-ring", viewBox: `0 0 ${size} ${size}`, role: "group" };
  return [svg("svg", { ...props, "aria-label": "Expenses by category" }, ...slices, pointer)];
}

/** Returns a small triangle outside the ring that points at it. */
function pointerAt(angle: number): string {
  // Each corner is a radius and an angle. The tip lies at 66, two units outside the ring, and the
  // base at 71 is still inside the drawing, which ends at 72.
  const corners = [
    [66, angle],
    [71, angle - 0.04],
    [71, angle + 0.04],
  ] as const;
  const points = corners.map(([radius, at]) => {
    // The cosine gives x and the sine y. At `TOP` a radius of 66 gives "72.00 6.00", the middle of
    // the upper edge.
    const [x, y] = [Math.cos(at), Math.sin(at)].map((part) => RING.centre + radius * part);
    return `${x?.toFixed(2)} ${y?.toFixed(2)}`;
  });
  return `M ${points.join(" L ")} Z`;
}

/** Applies the stored height, and lets the handle change it. */
export function initChartsResizer(): void {
  const stored = Number.parseInt(readPref(HEIGHT_KEY) ?? "", 10);
  // Without a stored height `parseInt` gives NaN, which fails both comparisons, so the
  // stylesheet's height stays. A value outside the limits is ignored, not moved to the nearest
  // one.
  if (stored >= LEAST_HEIGHT && stored <= MOST_HEIGHT) setHeight(stored);
  wireHandle(chartsResizeHandle, {
    getSize: () => chartsStrip.offsetHeight,
    resize: setHeight,
    // The height is stored once the change ends, not at each step, and within the limits, so that
    // the check above accepts it at the next start.
    onEnd: () => writePref(HEIGHT_KEY, String(inRange(chartsStrip.offsetHeight))),
  });
}

function inRange(height: number): number {
  // 512.4 is rounded to 512 and then limited to 500.
  return clamp(Math.round(height), LEAST_HEIGHT, MOST_HEIGHT);
}

function setHeight(height: number): void {
  chartsStrip.style.height = `${inRange(height)}px`;
  chartsStrip.classList.add("charts-strip--resized");
}

/** The cards could once be resized too. Only the stored split is left of that. */
export function initPivotCardsResizer(): void {
  removePref("quib-pivot-split");
}

export function wireCharts(): void {
  // Only a stored "false" hides the strip, so it is shown to someone who has never chosen. Nothing
  // is drawn here: `renderCharts` reads this state.
  state.chartsVisible = readPref("chartsVisible") !== "false";
  // The cards stay while their content is replaced, so wiring them once is enough.
  for (const card of [pivotStripPie, pivotStripCats, pivotStripTopCat]) wireRowKeys(card);
  initChartsResizer();
  initPivotCardsResizer();
}

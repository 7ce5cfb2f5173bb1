/*
 * Runs the charts, the pivot panel and the summary in a real browser. A test shows its rows,
 * presses or drags as a user would, and then compares the text on the page, the shared `state` or
 * `localStorage` with figures worked out by hand. The state and the storage outlive a single test,
 * so what one test chooses has to be reset before the next.
 */
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { oddRows } from "#js/odd-rows.ts";
import { all, box, click, grab, one, texts } from "#js/ui/testing.ts";
import { setPivotDim } from "../../actions/charts.ts";
import { clearConditions } from "../../actions/conditions.ts";
import { applyFilters } from "../../actions/filters.ts";
import { closeAllDropdowns } from "../../kit/dropdown.ts";
import { initSections } from "../../state/sections.ts";
import { row, showRows, state } from "../../testing.ts";
import {
  classicCharts,
  renderCashFlowChart,
  renderDonutChart,
  renderTrendChart,
} from "./classic.ts";
import { initChartsResizer } from "./strip.ts";

// The search is not among what is reset here, so a test that sets `state.search` has to empty it
// itself.
beforeEach(() => {
  closeAllDropdowns();
  localStorage.setItem("quib.section", "transactions");
  clearConditions();
  state._pieSelectedCat = undefined;
  state._pivotDim = "category";
});

const CATS = [
  "Housing",
  "Groceries",
  "Dining",
  "Shopping",
  "Pets",
  "Taxes",
  "Vacation",
  "Education",
];

/** Spending in these categories, the first with the most, beside an income of 50. */
function spending(...cats: string[]) {
  // The amounts are -100, -99, -98 and so on, which makes the order of the arguments the order by
  // spending. The ids count from 1, clear of the 99 of the income.
  const rows = cats.map((cat, place) => row(place + 1, { cat, sub: "", amount: place - 100 }));
  return [...rows, row(99, { cat: "Income", sub: "Payroll", amount: 50 })];
}

test.each([
  [[0], ["1", "-$0", "0 debits", "+$0", "1 credits", "+$0", false]],
  [
    [-2.5, -1000, 1.4],
    ["3", "-$1,003", "2 debits", "+$1", "1 credits", "-$1,001", false],
  ],
])("the summary of %j is in whole dollars", async (amounts, figures) => {
  await showRows(amounts.map((amount, place) => row(place + 1, { amount })));
  const ids = ["Count", "Spent", "DebitCnt", "In", "CreditCnt", "Net"];
  expect([
    ...ids.map((id) => one(`#hStat${id}`).textContent),
    one("#hStatTrueWrap").checkVisibility(),
  ]).toEqual(figures);
});

test("the pivot panel shows eight rows, and more when asked", async () => {
  await showRows(spending(...CATS, "Gifts & Donations"));
  initSections();
  await click("#pivotBtn");
  const section = () => texts("#pivotContent > :first-child .pc-row-label");
  expect(section()).toEqual(CATS);
  await click("#pivotContent button", "Show 1 more…");
  expect(section()).toHaveLength(9);
  // The focus moves on to the row that has just appeared, so the keyboard carries on from there.
  expect(document.activeElement?.textContent).toContain("Gifts & Donations");
  await click("#pivotContent button", "Show less");
  // The nine categories spend 100 + 99 + … + 92 = 864, less the income of 50.
  expect(one(".pc-net").textContent).toBe("Net−$814");
});

test("a double click on a row filters by it once, and leaves the further breakdown as it was", async () => {
  await showRows(spending("Housing", "Groceries", "Dining", "Pets"));
  await click("#pivotBtn");
  const headers = () => texts("#pivotContent .pc-sub .quib-caption");
  const before = headers();
  await userEvent.dblClick(one("#pivotContent .pc-row-label", "Groceries"));
  // If both clicks of the double click counted, the second would take the filter back and all five
  // rows would be listed.
  expect(state.filtered.map(({ cat }) => cat)).toEqual(["Groceries"]);
  // The three categories with the most spending are broken down, so Pets has no header. Filtering
  // by Groceries must not reduce them to one.
  expect([headers(), before]).toEqual([before, ["▾ Housing", "▾ Groceries", "▾ Dining"]]);
  // The row has the focus still, so that a second press takes the filter back.
  await userEvent.keyboard("{Enter}");
  expect(state.filtered).toHaveLength(5);

  setPivotDim("tag");
  await click("#pivotContent .pc-row-label", "Untagged");
  expect(state.filtered).toHaveLength(5);
});

test("a slice of the ring chooses the category that is broken down", async () => {
  await showRows(spending("Housing", "Pets"));
  const title = () => one("#pivotStripTopCatTitle").textContent;
  expect(title()).toBe("Housing — Subcategories");
  // Looked up anew for each use, so that a slice drawn again after the press is not read from its
  // old element.
  const slice = () => one<SVGElement>('[data-key="slice Pets"]');
  slice().focus();
  await userEvent.keyboard("{Enter}");
  expect([title(), slice().ariaPressed]).toEqual(["Pets — Subcategories", "true"]);

  // Setting the state alone changes nothing on the page until `applyFilters` runs.
  state.search = "payment 1";
  applyFilters();
  expect([title(), texts("#pivotStripTopCat")]).toEqual(["Top Category", ["No data"]]);
  state.search = "";
});

test("the strip keeps its height, and hides with its handle when it is switched off", async () => {
  await showRows(spending("Housing"));
  const strip = one("#chartsStrip");
  const handle = await grab(one("#chartsResizeHandle"));
  const { height } = box(strip);
  await handle.moveBy(0, 40);
  await handle.release();
  expect([box(strip).height, localStorage.getItem("chartsStripHeight")]).toEqual([
    Math.round(height + 40),
    String(Math.round(height + 40)),
  ]);
  // The order matters, as each case starts from the height that the one before has left. 500.7
  // loses its fraction, and 79 leaves the strip at 500 instead of being raised to 80, the lowest
  // height that is taken.
  for (const [stored, applied] of [
    ["500.7", 500],
    ["501", 500],
    ["79", 500],
    ["", 500],
    ["80", 80],
  ]) {
    // The pairs are inferred as arrays of strings or numbers and not as tuples, hence the
    // `String`.
    localStorage.setItem("chartsStripHeight", String(stored));
    initChartsResizer();
    expect(strip.style.height).toBe(`${applied}px`);
  }

  await click("#chartToggleBtn");
  expect([strip.hidden, localStorage.getItem("chartsVisible")]).toEqual([true, "false"]);
  await click("#chartToggleBtn");
  expect(strip.checkVisibility()).toBe(true);
});

test("rows that hold anything are drawn without a NaN", async () => {
  await showRows(oddRows());
  for (const render of [renderDonutChart, renderTrendChart, renderCashFlowChart]) render();
  for (const dim of ["merchant", "tag", "category"] as const) {
    setPivotDim(dim);
    expect(one("#pivotContent").outerHTML).not.toContain("NaN");
  }
  // In JavaScript, a share of an empty total comes out as NaN or Infinity, which would end up in
  // the text or in the coordinates.
  for (const drawing of [one("#chartsStrip"), classicCharts, one("#hStatNet")]) {
    expect(drawing.outerHTML).not.toMatch(/NaN|Infinity/);
  }
  expect(all(".injected")).toEqual([]);
});

test("the charts by month show the last twelve that have rows", async () => {
  // Gives January 2024 and then March 2024 to February 2025, as `Date.UTC` carries months 12 and
  // 13 into the next year. That makes thirteen months with rows and a gap in February 2024.
  const dates = [0, ...Array.from({ length: 12 }, (_, month) => month + 2)].map((month) =>
    new Date(Date.UTC(2024, month, 5)).toISOString().slice(0, 10),
  );
  await showRows(dates.map((date, place) => row(place + 1, { date })));
  renderTrendChart();
  renderCashFlowChart();
  // January 2024 has dropped out as the thirteenth month. The cash flow labels every second month:
  // March, May, July and so on.
  expect(texts("#chartTrend text").join("")).toBe("MAMJJASONDJF");
  expect(texts("#chartCashFlow text").join("")).toBe("MMJSNJ");

  await showRows([row(1, { amount: -250 })]);
  renderCashFlowChart();
  expect(texts("#chartCashFlow title")).toEqual(["Mar 2026\nNet: -$250"]);
  // A single month has no second point to draw a line to, so only its circle is left.
  expect(all("#chartCashFlow :is(polyline, path)")).toEqual([]);
  expect(one<SVGElement>("#chartCashFlow circle").getAttribute("cx")).toBe("4");
});

/*
 * Drives the pivot chart in a browser page by clicks, keys and its own methods, then checks the
 * visible text, the focus and the filters it asks for. `openChart` gives each test an open chart
 * over `TXNS` and records the requests, and `lines` reads the chart as a list of texts. A row's
 * label, amount and share are separate elements whose texts run together, so "Bar$6080.0%" means
 * Bar, $60 and 80.0%.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createPivotChart, type PivotChartOptions } from "./pivot-chart.ts";
import { all, box, click, one, stage, texts, untilTheEnd } from "./testing.ts";

/**
 * The expenses are 75 and 25, the income is 40. "constructor" is also a property that plain
 * objects inherit, which would upset a grouping keyed on one, and the markup in "Pub" must appear
 * as plain text.
 */
const TXNS = [
  { amount: -60, cat: "constructor", sub: "Bar", desc: "<b>Pub</b>" },
  { amount: -15, cat: "constructor", desc: "Cafe" },
  { amount: -25, cat: "Pets", desc: "Vet" },
  { amount: 40, cat: "Income", desc: "Work" },
];

function openChart(options: PivotChartOptions = {}) {
  const onFilterAdd = vi.fn();
  const all = { txns: TXNS, subPivotTopN: 1, onFilterAdd, ...options };
  const chart = untilTheEnd(createPivotChart(stage("padding-left: 400px"), all));
  chart.open();
  // Each call has a single argument, so flattening the calls gives the list of requests.
  return { chart, requests: () => onFilterAdd.mock.calls.flat() };
}

const lines = () => texts(".pc-section-hdr, .pc-sub-hdr, .pc-row, .pc-show-more, .pc-net");

test("shows expenses, the largest one's subcategories, income and the net", () => {
  openChart({ topN: 1 });
  expect(lines()).toEqual([
    ...["▾ Expenses$100", "constructor$7575.0%", "Show 1 more…"],
    ...["▾ constructor$75", "Bar$6080.0%", "Other$1520.0%"],
    ...["▾ Income$40", "Income$40100.0%", "Net−$60"],
  ]);
  expect(box(one(".pc-bar")).width / box(one(".pc-row")).width).toBeCloseTo(0.75);
});

test("opens again as it was left", async () => {
  const { chart } = openChart({ topN: 1 });
  await click(".pc-sub-hdr");
  await click(".pc-section[data-section=income] .pc-section-hdr");
  await click(".pc-show-more");
  // The pressed button is rebuilt, and the focus lands on the first row that it revealed.
  expect(document.activeElement?.textContent).toBe("Pets$2525.0%");
  await click(".pc-dim-tab", "Merchants");
  chart.close();
  chart.setDim("none");
  chart.open();
  // "none" is not an offered dimension, so the chart stays on merchants. The income section is
  // still folded, which is why "Work" is missing.
  expect(texts(".pc-row-label, .pc-sub")).toEqual(["<b>Pub</b>", "Vet", "Cafe"]);
  chart.setDim("category");
  // The first three lines, the expenses header and its two rows, are skipped.
  expect(lines().slice(3)).toEqual(["Show less", "▸ constructor$75", "▸ Income$40", "Net−$60"]);
});

test("a row asks for its filter and closes it, by the pointer or the keyboard", async () => {
  const { chart, requests } = openChart();
  await click(".pc-row.is-sub");
  expect(chart.isOpen()).toBe(false);
  // Enter reopens the chart from its trigger, and the arrow and Enter switch to merchants. The
  // four Tabs then pass the Tags tab, the expenses header and Pub, and stop at Vet.
  await userEvent.keyboard("{Enter}{Tab}{ArrowRight}{Enter}{Tab}{Tab}{Tab}{Tab}{Enter}");
  expect(requests()).toEqual([
    { dim: "category", key: "constructor", sub: "Bar" },
    { dim: "merchant", key: "Vet" },
  ]);
  expect([chart.isOpen(), document.activeElement]).toEqual([false, chart.trigger]);
});

test("a donut has a wedge for every group, and a single group a whole ring", async () => {
  const { chart, requests } = openChart({ variant: "pie", topN: 1, closeOnFilterAdd: false });
  // Pets has a wedge although `topN` hides its row. Income is one group drawn as two halves, since
  // an SVG arc that ends where it starts draws nothing.
  const wedges = all<SVGPathElement>(".pc-pie-slice");
  expect(wedges.map((wedge) => [wedge.ariaLabel, wedge.getAttribute("fill-opacity")])).toEqual([
    ["constructor: $75 (75.0%)", null],
    ["Pets: $25 (25.0%)", null],
    ["Bar: $60 (80.0%)", null],
    ["Other: $15 (20.0%)", "0.85"],
    ["Income: $40 (100%)", null],
    ["Income: $40 (100%)", null],
  ]);
  // Points are in each wedge's own coordinates: upper right, upper left, and the hole in the
  // middle.
  const covering = (x: number, y: number) =>
    wedges.flatMap((wedge, index) => (wedge.isPointInFill(new DOMPoint(x, y)) ? index : []));
  expect([covering(75, 25), covering(25, 25), covering(50, 50)]).toEqual([
    [0, 2, 4],
    [1, 3, 5],
    [],
  ]);
  wedges[1]?.focus();
  await userEvent.keyboard(" ");
  expect([requests(), chart.isOpen()]).toEqual([[{ dim: "category", key: "Pets" }], true]);
});

test("reads the caller's list afresh, and says so where it is empty", () => {
  let txns: typeof TXNS | undefined;
  const { chart } = openChart({ getTxns: () => txns, dims: [{ id: "tag", label: "Tags" }] });
  expect(texts(".pc-body > *")).toEqual(["No tagsNo tagged transactions in the current view."]);
  // The list is no longer empty, so the empty state goes, but a zero amount forms no group and
  // only the net line is left.
  txns = [{ amount: 0, cat: "", desc: "" }];
  chart.refresh();
  expect(texts(".pc-body > *")).toEqual(["Net+$0"]);
});

test("an icon that does not load is hidden, and its row stays", async () => {
  // Only Bar gets an icon, and its address holds no valid image. The other four rows keep their
  // dots.
  const iconSlugFor = (key: string, dim: string) => (dim === "sub" && key === "Bar" ? "bar" : null);
  openChart({ iconBaseUrl: "data:image/png,", iconSlugFor });
  const image = one<HTMLImageElement>(".pc-icon");
  expect([image.src, all(".pc-dot").length]).toEqual(["data:image/png,bar.svg", 4]);
  await expect.element(image).not.toBeVisible();
});

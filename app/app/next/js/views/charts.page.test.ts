/*
 * Runs the charts view in a browser page against a real store, from the import of rows to the
 * drawn texts, the navigation calls and the focus. `openCharts` empties the database, imports rows
 * and mounts the view under a fixed date, while `mountCharts` alone serves a test that fills the
 * store itself. Tests of the mouse then take over the timeouts, which must wait until the page has
 * loaded. The expected amounts all follow from the sample rows.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { restoreBackup } from "#js/import/restore.ts";
import { oddRows } from "#js/odd-rows.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { importTransactions, type TransactionFields } from "#js/store.ts";
import { all, box, click, expectGone, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import * as charts from "./charts.ts";
import { mountOnStage, openList, shownIds } from "./testing.ts";
import * as transactions from "./transactions.ts";

/**
 * The order matters, because the drill test expects ids that count these rows from 1. Expenses add
 * up to 2000. The row of 2020 counts towards its category but lies outside the twelve months, so
 * March holds only 1900.
 */
const ROWS: Partial<TransactionFields>[] = [
  { cat: "Housing", sub: "Rent", amount: -1500 },
  { cat: "Dining", sub: "Tea House", amount: -300 },
  { cat: "Dining", sub: "", amount: -100 },
  { cat: "", sub: "", amount: -100, date: "2020-01-01" },
  { cat: "Income", sub: "Payroll", amount: 123_456, date: "2026-02-01" },
];

async function openCharts(rows = ROWS) {
  await deleteDatabase();
  await importTransactions(rows.map(sampleRow));
  return mountCharts();
}

async function mountCharts() {
  // The months are counted back from the clock at render time, so the date is set before the
  // mount.
  vi.setSystemTime(new Date(2026, 2, 20));
  const mounted = mountOnStage(charts);
  await expectGone(".view-loading");
  return mounted;
}

/** Returns the events of the mouse, with the wait between clicks under the test's control. */
function useMouse() {
  // Vitest refuses to fake timers while `setSystemTime` alone has mocked the date, so the real
  // ones come back first. Only the two timeout functions are then faked, and a waiting click moves
  // only with `advanceTimersByTime`.
  vi.useRealTimers();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  return (target: Element, ...types: string[]) => {
    for (const type of types) target.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  };
}

const label = (text: string) => one(".charts-row__label", text);
const drilled = () => texts(".charts-card--subs :is(h2, .charts-row__label)");
/**
 * A slice that is not dimmed has no opacity attribute and yields null.
 */
const dimmed = () => all(".charts-pie__slice").map((slice) => slice.getAttribute("opacity"));

test("shows all spending by category, and the last twelve months with legible axes", async () => {
  await openCharts();
  expect(texts(".charts-card--categories .charts-row > :not(:empty)").join(" ")).toBe(
    "Housing $2K 75.0% Dining $400 20.0% Uncategorized $100 5.0%",
  );
  // Nothing is selected yet, so the second card shows the largest category.
  expect(drilled()).toEqual(["Housing — Subcategories", "Rent"]);
  expect(texts(".charts-pie :is(title, text)").slice(2)).toEqual([
    "Uncategorized\n$100 (5.0%)",
    "SPENT",
    "$2K",
  ]);
  expect(texts(".charts-card--monthly title").slice(-4)).toEqual([
    "Feb income: $123,456",
    "Feb spend: $0.00",
    "Mar income: $0.00",
    "Mar spend: $1,900",
  ]);
  // Every second month has a label, and so does the last: indexes 0, 2, 4, 6, 8, 10 and 11.
  expect(texts(".charts-card--spend .charts-month__label").join()).toBe(
    "Apr 25,Jun,Aug,Oct,Dec,Feb,Mar",
  );

  expect(texts(".charts-axis-label")).toEqual(["$123,456", "$0", "−$1,900"]);
  // The wide top amount has to stay inside the drawing. March's net of −1900 is shallow beside
  // 123,456, under 3 units deep, so its label would lie on "$0" if it were not moved down.
  const [top, zero, depth] = all(".charts-axis-label").map(box);
  expect(top?.left).toBeGreaterThanOrEqual(box(one(".charts-plot")).left);
  expect(depth?.top).toBeGreaterThanOrEqual(zero?.bottom ?? Number.NaN);
  expect(await seriousAxeFindings()).toEqual([]);
});

test("a click selects after a wait, and a double click only navigates", async () => {
  const { navigate, unmount } = await openCharts();
  const mouse = useMouse();
  // This is the order in which a browser sends a double click. The first click starts the wait,
  // the second leaves it running, and `dblclick` cancels it, so nothing is selected even after a
  // second.
  mouse(label("Dining"), "click", "click", "dblclick");
  vi.advanceTimersByTime(1000);
  expect(dimmed()).toEqual([null, null, null]);

  mouse(label("Dining"), "click");
  // The wait is 240 ms, so one millisecond before its end the selection is unchanged.
  vi.advanceTimersByTime(239);
  expect(drilled()[0]).toBe("Housing — Subcategories");
  vi.advanceTimersByTime(1);
  expect(drilled()).toEqual(["Dining — Subcategories", "Tea House", "Other"]);
  expect(dimmed()).toEqual(["0.3", null, "0.3"]);

  mouse(label("Other"), "click", "click", "dblclick");
  // The only slice without an opacity is the selected one, Dining. Clicking it again clears the
  // selection, which brings back Housing and removes the pointer.
  mouse(one(".charts-pie__slice:not([opacity])"), "click");
  vi.advanceTimersByTime(240);
  expect([drilled()[0], all(".charts-pie__pointer")]).toEqual(["Housing — Subcategories", []]);

  // This click is still waiting when the view goes away, and must not act afterwards.
  mouse(label("Rent"), "click");
  unmount?.();
  vi.advanceTimersByTime(1000);
  expect(navigate.mock.calls).toEqual([
    ["transactions", { cat: "Dining" }],
    ["transactions", { cat: "Dining", sub: "Other" }],
  ]);
});

test("the keyboard selects, drills and reads the months, also across a reload", async () => {
  const { navigate, reload } = await openCharts();
  all(".charts-row")[1]?.focus();
  await userEvent.keyboard("{Enter}");
  // The sample row defaults to Dining and Coffee. Dining grows to 5400 and overtakes Housing, so
  // its row moves up, and the Space key below shows that the focus moved with it.
  await importTransactions([sampleRow({ amount: -5000 })]);
  reload?.();
  await expect.poll(drilled).toEqual(["Dining — Subcategories", "Coffee", "Tea House", "Other"]);
  await userEvent.keyboard(" ");
  expect(navigate.mock.calls).toEqual([["transactions", { cat: "Dining" }]]);

  all(".charts-row").at(-1)?.focus();
  // Tab enters the monthly chart at its latest month, March, and the arrow moves to February.
  await userEvent.keyboard("{Tab}{ArrowLeft}");
  const shown = all(".charts-month__amounts").filter((text) => box(text).width > 0);
  expect(shown.map((text) => text.textContent)).toEqual([
    "Feb income: $123,456 · Feb spend: $0.00",
  ]);
  await userEvent.tab();
  // March now holds 1900 + 5000.
  expect(document.activeElement?.ariaLabel).toBe("Mar: $6,900");
});

test("the donut reaches categories beyond the list, and skips a share that is too thin", async () => {
  // The amounts run from −120 for A to −112 for I. The thin share is 1 of 1045, about 0.006
  // radians, which is less than the gap between slices.
  const large = [..."ABCDEFGHI"].map((cat, index) => ({ cat, amount: index - 120 }));
  await openCharts([...large, { cat: "Thin", amount: -1 }]);
  expect([all(".charts-card--categories .charts-row").length, dimmed().length]).toEqual([8, 9]);
  one(".charts-pie").focus();
  // The key repeats nine times. From no selection, the ninth step reaches I, which has no row
  // among the eight listed, so no row is marked.
  await userEvent.keyboard("{ArrowRight>9/}");
  expect([drilled()[0], all("[data-drilled]")]).toEqual(["I — Subcategories", []]);
});

test("many subcategories scroll inside their card", async () => {
  await openCharts([..."ABCDEFGHIJKL"].map((sub) => ({ sub, raw: sub })));
  const { scrollHeight, clientHeight } = one(".charts-list--subs");
  expect(clientHeight).toBeGreaterThan(100);
  expect(scrollHeight).toBeGreaterThan(clientHeight);
});

// The charts show an empty category as "Uncategorized" and an empty subcategory as "Other". The
// list has to translate both names back to the rows with empty fields.
test.each([
  [{ cat: "Uncategorized" }, [4]],
  [{ cat: "Dining", sub: "Other" }, [3]],
  [{ cat: "Dining", sub: "Tea House" }, [2]],
])("a drill to %o lists the rows that the charts grouped there", async (params, ids) => {
  await openList(transactions, ROWS, params);
  await expect.poll(shownIds).toEqual(ids);
});

test("offers the import until there are rows, and draws income without any expense", async () => {
  const { navigate, reload } = await openCharts([]);
  expect(texts(".charts h2")).toEqual(["No data yet"]);
  await click("button", "Import transactions");
  expect(navigate).toHaveBeenCalledWith("import");
  await importTransactions([sampleRow({ amount: 50 })]);
  reload?.();
  await expect.poll(() => texts(".charts-strip")).toEqual(["No expense data."]);
  // No month has a net below zero, so the axis has no third label.
  expect(texts(".charts-axis-label")).toEqual(["$50.00", "$0"]);
});

test("odd rows do not garble it", async () => {
  await deleteDatabase();
  await restoreBackup({ transactions: oddRows() });
  const { host } = await mountCharts();
  // A category of this name would meet an inherited property if totals were looked up in a plain
  // object, and "native code" below would reveal it.
  expect(texts(".charts-row__label")).toContain("constructor");
  expect(host.innerHTML).not.toMatch(/NaN|Infinity|undefined|\[object|native code|−\$0\.00/);
  expect(all(".injected")).toEqual([]);
});

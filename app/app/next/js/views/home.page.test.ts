/*
 * Runs Home in a browser over a real store and compares the text, focus and navigation with
 * figures that can be worked out from a few rows. Rows are stored before the view is mounted, and
 * mounting waits until the loading sign has gone, so the tests can read the page straight away.
 * What is stored later shows up after the view's `reload`, which the tests poll for. The stage
 * hands back `navigate` as a mock, along with the host and the view's own handle.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { restoreBackup } from "#js/import/restore.ts";
import { oddRows } from "#js/odd-rows.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { importTransactions, type TransactionFields } from "#js/store.ts";
import {
  all,
  box,
  click,
  frames,
  loggedErrors,
  one,
  seriousAxeFindings,
  texts,
} from "#js/ui/testing.ts";
import * as home from "./home.ts";
import { mountOnStage } from "./testing.ts";

const PAY = { account: "Joint Checking", cat: "Income", sub: "", raw: "ACME" };

/**
 * The two pay rows state a balance and the other two do not. The latest net worth is therefore
 * 45,000 in Joint Checking less 30 and 50 on Visa, which is $44,920.
 */
const ROWS: Partial<TransactionFields>[] = [
  { ...PAY, date: "2026-01-15", amount: 1000, balance: 44_000 },
  { date: "2026-02-10", amount: -30 },
  { ...PAY, date: "2026-03-01", amount: 1000, balance: 45_000 },
  { date: "2026-03-20", amount: -50, raw: "", cat: "", sub: "" },
];

/**
 * Starts from an empty database, so a test that wants to keep what is stored calls mountHome
 * instead.
 */
async function openHome(rows = ROWS) {
  await deleteDatabase();
  await importTransactions(rows.map(sampleRow));
  return mountHome();
}

async function mountHome() {
  const mounted = mountOnStage(home);
  await expect.poll(() => all(".view-loading")).toEqual([]);
  return mounted;
}

const netWorth = () => texts(".home-tile__value")[0];
const dateField = () => one<HTMLInputElement>(".home-as-of input");
/**
 * Reads whichever of the hint and the reset button is not hidden, so a result with one entry also
 * proves that the other is hidden.
 */
const asOfNote = () => texts(".home-as-of > :not(label, [hidden])");

test("shows the figures as of the latest transaction, and leads on from its tiles", async () => {
  const { navigate } = await openHome();
  expect([dateField().value, dateField().max]).toEqual(["2026-03-20", "2026-03-20"]);
  expect(asOfNote()).toEqual(["Latest data Mar 20, 2026"]);
  // Thirty days before March 20 the net worth was 44,000 − 30 = 43,970, hence the rise of $950.
  // March spending is 50 against 30 in February, a rise of $20.
  expect(all(".home-tile").map((tile) => texts(":scope > *", tile))).toEqual([
    ["Net worth", "$44,920.00", "↗ $950.00 · 30d"],
    ["March spend", "$50.00", "↗ $20.00 · vs Feb"],
    ["March income", "$1,000.00", "deposits"],
  ]);
  // Both figures rise, but more spending is the bad kind.
  expect(all(".home-tile .home-delta").map(({ dataset }) => dataset.tone)).toEqual(["good", "bad"]);
  // The latest row has neither a payee nor a category, so a question mark stands in, and only
  // three of the four rows have a category below.
  expect(texts(".home-recent")[0]).toBe("Mar 20?−$50.00");
  expect(texts(".home-recent__category")).toEqual(["Income", "Dining · Coffee", "Income"]);
  expect(texts(".home-account")).toEqual([
    "Joint Checking↗ $1,000.00$45,000.00",
    "Visa↘ $50.00−$80.00",
  ]);
  expect(texts(".home-chart__value")).toEqual(["$0", "$11k", "$22k", "$34k", "$45k"]);
  expect(await seriousAxeFindings()).toEqual([]);

  for (const tile of all(".home-tile")) await userEvent.click(tile);
  expect(navigate.mock.calls).toEqual([["charts"], ["transactions"], ["transactions"]]);
});

test("a date can be typed digit by digit, and the button leads back to the latest", async () => {
  await openHome();
  dateField().focus();
  // The keys go to the date field's month, day and year in turn. If Home wrote the field's value
  // between two digits, the typed year would be lost.
  await userEvent.keyboard("02102026");
  expect([dateField().value, netWorth()]).toEqual(["2026-02-10", "$43,970.00"]);
  expect(texts(".home-tile")[1]).toBe("February spend$30.00expenses");
  expect(asOfNote()).toEqual(["Latest (Mar 20, 2026)"]);

  // Lowers the year to 2025, which is before the first row, so there are no accounts and no
  // payments.
  await userEvent.keyboard("{ArrowDown}");
  expect(netWorth()).toBe("$0.00");
  expect(texts(".home-card--accounts p, .home-recent")).toEqual(["No accounts yet."]);

  await click(".home-as-of button");
  expect([dateField().value, netWorth()]).toEqual(["2026-03-20", "$44,920.00"]);
});

test("the chart moves the as-of by click and by key, and tells exact values", async () => {
  await openHome();
  const chart = one(".home-chart");
  // The plot starts 64 pixels from the left, so this point is nearest to January. Hovering changes
  // the readout and leaves the as-of alone.
  await userEvent.hover(chart, { position: { x: 70, y: 100 } });
  expect(texts(".home-chart__readout")).toEqual(["Jan 26: $44,000.00"]);
  // A click lands in the middle of the chart, which is February, the second of three periods.
  await userEvent.click(chart);
  expect([dateField().value, chart.ariaValueText]).toEqual(["2026-02-28", "Feb 26: $43,970.00"]);
  // The first key reaches March and the second is held there. The as-of becomes the month's end,
  // although the latest row is from March 20.
  await userEvent.keyboard("{ArrowRight}{ArrowRight}");
  expect(dateField().value).toBe("2026-03-31");
});

test("the chart's labels stay inside its card and off each other at any width", async () => {
  const { host } = await openHome([
    { date: "2025-01-01", amount: -999_000 },
    { date: "2026-06-01", amount: 2_500_000 },
  ]);
  for (const width of [1000, 640, 400]) {
    host.style.width = `${width}px`;
    // The chart is drawn again by a ResizeObserver, so the new width takes effect a little after
    // the style is set.
    await frames();
    const card = box(one(".home-card--chart"));
    const periods = all(".home-chart__period").map(box);
    expect(texts(".home-chart__period").at(-1)).toBe("Jun 26");
    expect(periods.every(({ left }, index) => left > (periods[index - 1]?.right ?? 0))).toBe(true);
    const labels = all(".home-chart text").map(box);
    expect(labels.every(({ left, right }) => left > card.left && right < card.right)).toBe(true);
  }
  // The line runs from −999,000 to 1,501,000, and the labels stand a quarter of that span,
  // 625,000, apart.
  expect(texts(".home-chart__value").join(" ")).toBe("−$999k −$374k $251k $876k $1.5M");
});

test("remembers the granularity and the collapsed groups", async () => {
  const first = await openHome();
  await click("button", "Yearly");
  await click("[data-key=group-cash]");
  expect({ ...localStorage }).toMatchObject({
    "home.next.chart.granularity": "year",
    "home.next.accounts.collapsed.cash": "1",
  });
  // Mounts anew over the same database and localStorage, so the choices can only come from what
  // was stored.
  first.unmount?.();
  await mountHome();
  expect(texts(".home-chart__period, [aria-pressed=true]")).toEqual(["Yearly", "2026"]);
  expect(texts("ul:not([hidden]) .home-account__name")).toEqual(["Visa"]);
});

test("an edit and an import show in place, and keep the as-of and the focus", async () => {
  const { reload } = await openHome();
  // Sets the as-of to the end of February, and the tab key then leads from the chart to the newest
  // payment of that day, the −30 on Visa.
  await userEvent.click(one(".home-chart"));
  await userEvent.tab();
  await userEvent.keyboard("{Enter}");
  const amount = all("label").find((label) => label.textContent?.startsWith("Amount"));
  await userEvent.fill(amount?.querySelector("input") ?? document.body, "-70");
  await click("button", "Save");
  // 44,000 − 70 shows that the edit arrived and that the as-of is still in February. As of the
  // latest day it would be $44,880.
  await expect.poll(netWorth).toBe("$43,930.00");
  expect(document.activeElement).toBe(one(".home-recent"));

  await importTransactions([sampleRow({ date: "2026-02-01", amount: -30 })]);
  reload?.();
  await expect.poll(netWorth).toBe("$43,900.00");
  expect(document.activeElement).toBe(one(".home-recent"));
});

// A date that cannot be read leaves no history to show, and the reload then has to replace the
// prompt with the dashboard in the same view.
test("without a dated row it offers the import, until one arrives", async () => {
  const { navigate, reload } = await openHome([{ date: "soon" }]);
  expect(texts(".home h2")).toEqual(["No transactions yet"]);
  await click("button", "Import transactions");
  expect(navigate).toHaveBeenCalledWith("import");
  await importTransactions([sampleRow()]);
  reload?.();
  await expect.poll(netWorth).toBe("−$4.50");
});

test("odd rows neither garble nor hang it", async () => {
  await deleteDatabase();
  await restoreBackup({ transactions: oddRows() });
  const { host } = await mountHome();
  const errors = loggedErrors();
  // A day centuries ahead, an ordinary one and one centuries back. Far-off years stretch the
  // series, which is where a hang would show.
  for (const day of ["2926-03-02", "2026-03-02", "0226-03-02"]) {
    await userEvent.fill(dateField(), day);
    expect(all(".home-recent").length).toBeGreaterThan(0);
    // Looks for the traces of failed arithmetic, missing values and objects put into text, and for
    // a negative zero.
    expect(host.innerHTML).not.toMatch(/NaN|Infinity|undefined|\[object|−\$0\.00/);
    expect(all(".injected")).toEqual([]);
  }
  expect(errors).toEqual([]);
});

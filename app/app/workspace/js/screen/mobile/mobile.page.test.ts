/*
 * Checks the mobile layout in a browser page: the cards and their pages, the figures in the
 * overflow menu, and the panels that open in its place. Each test starts without rows and with the
 * mobile layout switched on, and the layout is switched back when the test ends. Rows are then put
 * in with showRows, and the tests read the page through small helpers that collect the figures and
 * the state of the arrows.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { all, click, one, texts } from "#js/ui/testing.ts";
import { setPageSize } from "../../actions/table-view.ts";
import { events } from "../../state/events.ts";
import { row, showRows, state } from "../../testing.ts";
import { openMobilePanel } from "./panels.ts";

beforeEach(async () => {
  await showRows([]);
  showMobile(true);
  onTestFinished(() => showMobile(false));
});

/**
 * The flag alone redraws nothing; the "layout" event tells the listeners to look at it.
 */
function showMobile(isMobile: boolean): void {
  state.isMobile = isMobile;
  events.emit("layout");
}

const figures = () =>
  ["mmCount", "mmSpent", "mmIncome", "mmNet", "mmPageInfo"].map((id) => one(`#${id}`).textContent);
const disabled = () => ["mmPrev", "mmNext"].map((id) => one<HTMLButtonElement>(`#${id}`).disabled);

test("the rows are cards with pages, and a press on one shows its details", async () => {
  await showRows(Array.from({ length: 60 }, (_, index) => row(index + 1)));
  // 60 rows at 25 to a page make pages of 25, 25 and 10.
  setPageSize(25);
  expect(all(".tx-card")).toHaveLength(25);
  expect(one("#chartsStrip").checkVisibility()).toBe(false);
  expect(texts(".tx-card:first-child > div > *")).toEqual([
    ...["Payment 1", "−$1.00", "Mar 4, 26", "Dining · Coffee"],
  ]);
  await click(".tx-card-desc", "Payment 2");
  expect(all(".tx-card.expanded .tx-card-detail")).toHaveLength(1);

  await click("#mobileOverflowBtn");
  expect([figures()[4], disabled()]).toEqual(["1–25 of 60", [true, false]]);
  await click("#mmNext");
  expect([figures()[4], texts(".tx-card-desc")[0]]).toEqual(["26–50 of 60", "Payment 26"]);
  await click("#mmNext");
  expect([figures()[4], disabled()]).toEqual(["51–60 of 60", [false, true]]);
});

test("the menu tells the totals in thousands", async () => {
  await click("#mobileOverflowBtn");
  expect(figures()).toEqual(["0", "-$0K", "+$0K", "+$0K", "No data"]);
  expect(disabled()).toEqual([true, true]);
  // The menu stays open while the rows change, so this also checks that it is redrawn. Spent
  // 12,600 rounds up to 13, income 1,499 rounds down to 1, and the net of -11,101 gives 11.
  await showRows([row(1, { amount: -12_600 }), row(2, { amount: 1499 }), row(3, { amount: 0 })]);
  expect(figures()).toEqual(["3", "-$13K", "+$1K", "-$11K", "1–3 of 3"]);
  expect(one("#mmNet").className).toBe("mm-stat-n debit");
});

test("a panel opens over the dimmed page in place of the menu", async () => {
  // Looks both inside the workspace and at the siblings after it, so open elements in either place
  // are found.
  const open = () => all("#workspace ~ .open, #workspace .open").map(({ id }) => id);
  await click("#mobileOverflowBtn");
  await expect
    .poll(() => open().sort())
    .toEqual([...["mobileMenuBackdrop", "mobileMenuPanel", "mobileOverflowBtn"]]);
  await click("#mobileMenuPanel .quib-menu-row", "Date range");
  expect(open().sort()).toEqual(["dateBtn", "datePanel", "mobilePanelBackdrop"]);
  one("#mobilePanelBackdrop").dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  expect(open()).toEqual([]);
  openMobilePanel("datePanel");
  // An id that no panel has still closes the date panel, and the backdrop goes with it.
  openMobilePanel("noPanel");
  expect(open()).toEqual([]);
});

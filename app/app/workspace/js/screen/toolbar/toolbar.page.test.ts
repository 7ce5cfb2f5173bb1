/*
 * Drives the toolbar's date picker, quick filters and search on a real page with four rows. Each
 * test presses or types as a user would, then compares the ids in `state.filtered` with the rows
 * that should be left. Since filters, earlier searches and the action log are shared by the tests,
 * the setup clears them each time. The search tests wait for real pauses, while the last test
 * moves a fake clock.
 */
import { ActionType, actionLog } from "@quibra/actions";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { clear, getRecent } from "#js/filter-history.ts";
import { all, click, one, texts } from "#js/ui/testing.ts";
import { resetAllFilters } from "../../actions/quick-filters.ts";
import { row, showRows, state } from "../../testing.ts";

/**
 * The rows differ in what the tests filter by: only row 1 lies in 2024, only row 3 has a tag and
 * the review flag, and rows 2 and 4 are the two Zelle directions. Row 2 has an amount of 0 and is
 * still expected among the credits.
 */
const ROWS = [
  row(1, { date: "2024-02-10", desc: "Rent", raw: "RENT", amount: -900 }),
  row(2, { date: "2025-01-31", desc: "Refund", raw: "REFUND", amount: 0, type: "ZELLE_IN" }),
  row(3, { date: "2025-03-01", desc: "Corner Cafe", tags: ["Trip"], needsReview: true }),
  row(4, { date: "2025-04-01", desc: "Bakery", type: "ZELLE_OUT", account: "Card" }),
];

beforeEach(async () => {
  clear();
  actionLog.clear();
  // Set by hand because `resetAllFilters` leaves the review filter on, as a test below relies on.
  state.filterState.needsReview = false;
  await showRows(ROWS);
  resetAllFilters();
  // Without focus in the field, the next press on it is a fresh focus, which is what lists the
  // earlier searches.
  one("#searchInput").blur();
});

const shown = () => state.filtered.map(({ id }) => id);
const recorded = (type: string) => actionLog.recent().filter((entry) => entry.type === type);

test("a range of months is picked with two presses, in either order, within one year", async () => {
  await click("#dateBtn");
  expect(texts("#dateYearRow button")).toEqual(["2024", "2025"]);
  await click("#dateYearRow button", "2025");
  expect([shown(), one("#datePanel").checkVisibility()]).toEqual([[2, 3, 4], false]);

  await click("#dateBtn");
  await click("#monthGrid button", "Mar");
  expect(one("#monthHint").textContent).toBe(
    "Select end month (or click Mar again for single month)",
  );
  // Going to another year and back drops the half-made choice: the hint is empty, although the
  // grid shows 2025 again.
  await click("[aria-label='Previous year']");
  await click("[aria-label='Next year']");
  expect(one("#monthHint").textContent).toBe("");
  // The later month is pressed first, yet the range comes out in order. Months count from 0, so
  // January to March is 0 to 2. The rows of 31 January and 1 March are both in it.
  for (const month of ["Mar", "Jan"]) await click("#monthGrid button", month);
  expect(shown()).toEqual([2, 3]);
  expect(state.dateFilter).toEqual({ type: "range", year: 2025, from: 0, to: 2 });

  await click("#dateBtn");
  // Opened again, the picker marks each month of the range in force.
  expect(texts("#monthGrid .sel-anchor, #monthGrid .sel-range")).toEqual(["Jan", "Feb", "Mar"]);
  await click("#dp_all");
  expect(shown()).toEqual([1, 2, 3, 4]);
});

test("the quick filters show what is in force, and clearing them leaves the others", async () => {
  expect(one("#needsReviewBadge").textContent).toBe("1");
  await click("#fltBtn");
  await click("#dir_credits");
  expect(shown()).toEqual([2]);
  await click("#dir_debits");
  // Direction and source narrow each other: of the debits, only row 4 is a Zelle payment. With the
  // direction back on all, row 2 joins it.
  await click("#f_zelle");
  expect([shown(), one("#fltBadge").hidden]).toEqual([[4], false]);
  await click("#dir_all");
  expect(shown()).toEqual([2, 4]);

  // The date is written straight into the state; the press on the review row that follows makes
  // the rows be filtered again.
  state.dateFilter = { type: "year", year: 2025 };
  await click("#needsReviewRow");
  await click("#fltPanel .quib-btn");
  // Row 3 alone fits the review filter, which must outlast the clearing. The dot is hidden even
  // so, as it stands for direction and source only.
  expect(shown()).toEqual([3]);
  expect([one<HTMLInputElement>("#f_zelle").checked, one("#fltBadge").hidden]).toEqual([
    false,
    true,
  ]);
  resetAllFilters();
  // The review filter outlasts this reset too. Once it is switched off, row 1 of 2024 is back,
  // which shows that the date filter is gone.
  expect(shown()).toEqual([3]);
  await click("#needsReviewRow");
  expect(shown()).toEqual([1, 2, 3, 4]);
});

test("a search waits for a pause, finds tags in any case, and is remembered", async () => {
  await click("#searchInput");
  await userEvent.keyboard("trip");
  // Directly after typing, all four rows are still there; the poll below waits out the pause.
  expect(shown()).toHaveLength(4);
  await expect.poll(shown).toEqual([3]);
  // One entry for each of the four letters typed, although the rows were filtered after the pause.
  expect(recorded(ActionType.SEARCH_USED)).toHaveLength(4);
  await userEvent.keyboard("{Enter}");
  expect(getRecent()).toMatchObject([{ expr: "trip", count: 1 }]);
  await click("#searchClear");
  expect([shown().length, one<HTMLInputElement>("#searchInput").value]).toEqual([4, ""]);
});

test("earlier searches are listed without the filters of other lists, and can be chosen", async () => {
  // A stored filter in JSON form, which shares the storage with the searches. Five entries are
  // stored and four are listed, since this one is left out.
  const filter = JSON.stringify({ mode: "and", predicates: [] });
  const used = ["rent", "x", "2025", filter, "cafe"].map((expr, age) => {
    return { expr, count: 1, lastUsed: 9 - age };
  });
  localStorage.setItem("quib_filter_history", JSON.stringify(used));
  const list = () => texts("#searchHistory.visible .quib-menu-row");
  await click("#searchInput");
  await expect.poll(list).toHaveLength(4);
  await userEvent.keyboard("CA");
  // "CA" finds "cafe" in spite of the case. The row's text runs on into its hint, the count "1×".
  expect(list()).toEqual(["cafe1×"]);
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect([shown(), state.search, list()]).toEqual([[3], "cafe", []]);
  // Choosing an entry must leave the focus in the field, by keyboard here and by mouse below.
  expect(document.activeElement).toBe(one("#searchInput"));

  await userEvent.clear(one("#searchInput"));
  await userEvent.click(one("#searchHistory [data-expr=rent]"));
  expect([shown(), one<HTMLInputElement>("#searchInput").value]).toEqual([[1], "rent"]);
  expect(document.activeElement).toBe(one("#searchInput"));
  await userEvent.keyboard("{Escape}");
  expect(all(".open")).toEqual([]);
});

test("which filters are in use is recorded once they have settled", () => {
  // Only the two timeout functions are faked; the date and other timers stay real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // Registered before any assertion, so the real timers come back even if the test fails.
  onTestFinished(() => void vi.useRealTimers());
  resetAllFilters();
  vi.advanceTimersByTime(2000);
  // With no filter in use, nothing is recorded even after the full wait.
  expect(recorded(ActionType.FILTER_APPLIED)).toEqual([]);

  one("#dir_debits").click();
  // One millisecond short of the wait, a second filter starts it afresh. So there is a single
  // entry that names both filters, and none for the first alone.
  vi.advanceTimersByTime(1999);
  one("#dp_30d").click();
  vi.advanceTimersByTime(2000);
  expect(recorded(ActionType.FILTER_APPLIED)).toMatchObject([
    { props: { filter_id: "type+date", match_count: 0 } },
  ]);
});

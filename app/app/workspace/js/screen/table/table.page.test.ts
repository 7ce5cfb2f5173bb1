/*
 * Drives the transactions table in a real browser. Each test draws rows with `showRows`, changes
 * `state` through actions or presses on the page, and reads the result back from the DOM with the
 * small helpers below. `state` is shared by the tests, so view mode, list mode and sort are set
 * back before each one. Some redraws come later than the action that causes them, so those checks
 * wait with `nextDrawing` or `expect.poll`.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { MARKUP, oddRows } from "#js/odd-rows.ts";
import { all, click, one, texts } from "#js/ui/testing.ts";
import { editCategory } from "../../actions/edits.ts";
import { applyFilters } from "../../actions/filters.ts";
import {
  goNextPage,
  setPageSize,
  setPageSizeCustom,
  setViewMode,
  toggleVirtualScroll,
} from "../../actions/table-view.ts";
import type { ViewMode } from "../../state/state.ts";
import { nextDrawing, row, showRows, state } from "../../testing.ts";
import { refreshRowFromEdit, tableWrap, tbody } from "./table.ts";

const rows = (count: number) => Array.from({ length: count }, (_, index) => row(index + 1));
/**
 * The sentinel row has no `data-id`, so it is not counted as a shown row.
 */
const shownIds = () => all("#tbody > tr[data-id]").map(({ dataset }) => Number(dataset.id));
const cellsOf = (id: number) => texts(`#tbody > tr[data-id="${id}"] > td`);

beforeEach(async () => {
  setViewMode(1);
  // The action is a toggle, so it may only run when the pages test has left the long list switched
  // off.
  if (!state.virtualScroll) toggleVirtualScroll();
  state.sortCol = "date";
  state.sortDir = -1;
});

test("a row shows its fields as text, and leaves empty what it lacks", async () => {
  const payment = row(1, { desc: "Peet's Coffee", tags: ["trip"], amount: -1234.5 });
  const bare = { id: 2 } as typeof payment;
  await showRows([payment, bare, row(3, { desc: MARKUP, account: MARKUP, tags: [MARKUP] })]);
  expect(cellsOf(1)).toEqual([
    ...["", "Wed", "Mar 4, 26", "Peet's Coffee", "Peet's Coffee", "Everyday"],
    ...["Dining · Coffee", "trip", "−$1,234.50"],
  ]);
  // The dash stands in the merchant cell, and a missing amount is drawn as zero with a plus sign.
  expect(cellsOf(2)).toEqual(["", "", "", "", "—", "", "", "", "+$0.00"]);
  // A cell whose text equals the whole markup shows that it was put in as text and not parsed.
  expect(cellsOf(3)).toEqual(expect.arrayContaining([MARKUP]));

  await showRows(oddRows());
  expect(shownIds()).toHaveLength(oddRows().length);
  expect(all(".injected")).toEqual([]);
});

describe("one long list", () => {
  test("grows by 50 rows whenever its end comes near, and starts anew with a pass", async () => {
    await showRows(rows(120));
    // The batch is 50 rows: the first drawing ends at 50, a scroll adds up to 100, and the next is
    // cut from 150 to 120. The sentinel is then gone, because nothing is left to load.
    for (const count of [50, 100, 120]) {
      await expect.poll(() => shownIds().length).toBe(count);
      expect(all(".vs-sentinel")).toHaveLength(count < 120 ? 1 : 0);
      tableWrap.scrollTop = tableWrap.scrollHeight;
    }
    // The edit keeps the ids in their order, so the redraw counts as the same list. Row 100 is
    // still drawn although it lies beyond the first batch, and the scroll position stays.
    const place = tableWrap.scrollTop;
    await editCategory([{ id: 100, cat: "Groceries", sub: "" }]);
    await nextDrawing();
    expect([cellsOf(100)[6], tableWrap.scrollTop]).toEqual(["Groceries", place]);
    goNextPage();
    expect([shownIds()[0], tableWrap.scrollTop]).toEqual([1, 0]);

    state.search = "Payment 7";
    applyFilters();
    await nextDrawing();
    expect(shownIds()).toEqual([7, 70, 71, 72, 73, 74, 75, 76, 77, 78, 79]);
    state.search = "nothing";
    applyFilters();
    await nextDrawing();
    await click(".table-wrap .empty-state button", "Clear all filters");
    // The empty list has left a rendered count of 0, so one batch is drawn again and not the 120
    // rows from before.
    await expect.poll(() => shownIds().length).toBe(50);
    await showRows([]);
    expect(tbody.childElementCount).toBe(0);
  });
});

describe("pages", () => {
  test("show the rows from the page's first, and the pager ends with them", async () => {
    await showRows(rows(60));
    toggleVirtualScroll();
    setPageSize(25);
    const disabled = () => all<HTMLButtonElement>(".ws-pager button").map((each) => each.disabled);
    expect([shownIds()[0], shownIds().length, disabled()]).toEqual([1, 25, [true, false]]);
    await click("#actNext");
    await click("#actNext");
    // Two steps of 25 skip 50 rows, so the last page starts with id 51 and holds the remaining 10
    // of 60.
    expect([shownIds()[0], shownIds().length, disabled()]).toEqual([51, 10, [false, true]]);
    goNextPage();
    expect(state.page).toBe(2);
    // Page 2 of 100 rows would start at row 200, past the end, so the new size must also lead back
    // to page 0.
    setPageSize(100);
    expect([shownIds().length, state.page]).toEqual([60, 0]);
  });

  // Text without a usable number, and zero, give 1000. Other numbers are held between 1 and
  // 10,000, and words after the number are ignored.
  test.each([
    ["0", 1000],
    ["abc", 1000],
    ["-5", 1],
    ["99999", 10_000],
    [" 250 rows", 250],
    ["50", 50],
  ])("the typed size %j stands for %i rows", async (typed, size) => {
    await showRows(rows(1));
    const input = one<HTMLInputElement>("#voptPsCustom");
    input.value = typed;
    setPageSizeCustom(input);
    expect([state.pageSize, input.value]).toEqual([size, String(size)]);
    expect(localStorage.getItem("quib_page_size")).toBe(String(size));
    // Of these sizes only 50 has a button of its own. For the others the typed field is the one
    // marked active.
    const preset = size === 50 ? ["50"] : [];
    expect(texts(".vopt-ps-btn.active")).toEqual(preset);
    expect(input.classList.contains("active")).toBe(size !== 50);
  });
});

test("the denser the rows are, the fewer tags and texts they show", async () => {
  await showRows([row(1, { raw: "POS 1", tags: ["a", "b", "c", "d", "e", "f"] })]);
  const shown = () => [texts(".tags-cell .row-tag").join(" "), texts(".desc-raw").join()];
  const heights = [1, 2, 3].map((mode) => {
    setViewMode(mode as ViewMode);
    return one("#tbody tr").offsetHeight;
  });
  expect(heights).toEqual(heights.toSorted((a, b) => a - b));
  setViewMode(1);
  // Six tags with a limit of 3 leave "+3", and with a limit of 5 leave "+1". The third mode has no
  // limit, so no counter is drawn.
  expect(shown()).toEqual(["a b c +3", ""]);
  setViewMode(2);
  expect(shown()).toEqual(["a b c d e +1", "POS 1"]);
  setViewMode(3);
  expect(shown()).toEqual(["a b c d e f", "POS 1"]);
  // Set directly, this takes effect with the redraw by `setViewMode`. An expanded row shows all
  // its tags even in the densest mode, but still no raw text.
  state.expandedRow = 1;
  setViewMode(1);
  expect(shown()).toEqual(["a b c d e f", ""]);
});

test("a press on a column's name sorts by it, and a second one turns the order round", async () => {
  await showRows([row(1, { amount: 5 }), row(2, { amount: -9 }), row(3, { amount: 1 })]);
  await click(".th-sort", "Amount");
  // Amounts sort by size without their sign: 1, 5, and then -9 as 9.
  await expect.poll(shownIds).toEqual([3, 1, 2]);
  expect(one("[aria-sort]").textContent).toBe("Amount↑");
  await click(".th-sort");
  await click(".col-amount .th-sort");
  await click(".col-amount .th-sort");
  await expect.poll(shownIds).toEqual([2, 1, 3]);
  expect(one("[aria-sort]").ariaSort).toBe("descending");
});

test("a double click on a category filters by it", async () => {
  await showRows([row(1), row(2, { cat: "Groceries", sub: "" })]);
  const cell = one('#tbody tr[data-id="2"] .col-cat');
  // Sent alone, the event brings no clicks with it, which would open the row as well.
  cell.dispatchEvent(new MouseEvent("dblclick", { bubbles: true }));
  await expect.poll(shownIds).toEqual([2]);
  one(".col-cat.is-filterable").dispatchEvent(new MouseEvent("dblclick", { bubbles: true }));
  await expect.poll(shownIds).toEqual([1, 2]);
});

test("a double click on a row opens it", async () => {
  await showRows([row(1), row(2)]);
  // This sends real clicks too. The first opens the row, and the table stops the second, which
  // would close it again.
  await userEvent.dblClick(one('#tbody tr[data-id="2"] .desc-main'));
  expect(one(".detail-row").previousElementSibling).toBe(one('#tbody tr[data-id="2"]'));
});

test("a field that the detail editor stores shows at once, without another drawing", async () => {
  await showRows([row(1), row(2)]);
  const top = one('#tbody tr[data-id="1"]');
  const [tx] = state.ALL_DATA;
  // The row is changed in place, because `refreshRowFromEdit` looks it up in `ALL_DATA` by its id.
  Object.assign(tx ?? {}, { account: "Savings", parsed: { merchant: "Peet's" } });
  // "balance" has no branch of its own and changes nothing, and the unknown id 99 ends the call
  // early.
  for (const field of ["account", "merchant", "balance"]) refreshRowFromEdit(1, field);
  refreshRowFromEdit(99, "account");
  expect(cellsOf(1).slice(4, 6)).toEqual(["Peet's", "Savings"]);
  // A full drawing would have put a new element in the place of this one.
  expect(top.isConnected).toBe(true);
});

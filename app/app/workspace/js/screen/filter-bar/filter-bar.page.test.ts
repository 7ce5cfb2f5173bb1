/*
 * Drives the filter bar, the add menu, the shared picker and the history menu in a browser with
 * real clicks and key presses, and compares what is drawn with what the state holds. Most set-up
 * goes through the actions, so that each test uses the interface just for the part it is about.
 * Every test begins with reset filters and the same four rows, and the recorded history is cleared
 * after it. The order of key presses matters throughout, since each press goes to whatever has the
 * focus by then.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { all, click, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import {
  _dfFind,
  _filterByCategory,
  _filterByMerchant,
  _filterSimilar,
} from "../../actions/chips.ts";
import { clearConditions } from "../../actions/conditions.ts";
import { Filters } from "../../actions/filters-facade.ts";
import { _undoStack } from "../../actions/history.ts";
import { resetAllFilters, setDirection } from "../../actions/quick-filters.ts";
import { clear } from "../../actions/table-filter-history.ts";
import { row, showRows, state } from "../../testing.ts";

/**
 * The rows differ in amount, category and tags, so the ids that remain tell which filter worked.
 * The markup in the first description has to come out as plain text.
 */
const ROWS = [
  row(1, { amount: -10, desc: "Corner <b>Cafe</b>", tags: ["trip", "a"] }),
  row(2, { amount: 11, desc: "Cinema", cat: "Entertainment", sub: "Movies/Theater" }),
  row(3, { amount: -9, desc: "Bakery", cat: "Groceries", sub: "", tags: ["a"] }),
  row(4, { amount: -500, desc: "Rent", cat: "Housing", sub: "Rent" }),
];

beforeEach(async () => {
  localStorage.setItem("quib.section", "transactions");
  resetAllFilters();
  await showRows(ROWS);
});
afterEach(clear);

const shownIds = () => state.filtered.map(({ id }) => id);
/**
 * Leaves out the ids, which are handed out anew for each condition and cannot be known beforehand.
 */
const conditions = () => state.tableFilters.conditions.map(({ id: _, ...rest }) => rest);
/**
 * Takes the direct children of the line, so a condition is read as one run of text. "isDining /
 * Coffee×+×" is the operator, the value with its cross, the add button and the cross of the
 * condition.
 */
const bar = () => texts("#filterBar .filter-line > *");
const press = (keys: string) => userEvent.keyboard(keys);

test("shows what filters the rows, and each chip and condition can be taken away", async () => {
  expect(one("#filterBar").checkVisibility()).toBe(false);
  setDirection("debit");
  _filterByMerchant(1);
  Filters.addCategory("Dining", "Coffee");
  Filters.addText("<i>");
  expect(bar()).toEqual([
    "↓ Debits only",
    "Merchant: Corner <b>Cafe</b> ×",
    "isDining / Coffee×+×",
    "AND",
    "is<i>×+×",
  ]);
  await click(".filter-line .filter-logic");
  await click(".filter-line .filter-op", "is");
  // The empty object matches any condition, so this checks the operator of the first one and that
  // there are two.
  expect(state.tableFilters).toMatchObject({ logic: "or", conditions: [{ op: "is_not" }, {}] });
  one(".filter-line [data-key=merchant]").focus();
  await press("{Enter}");
  expect(state._activeFilters).toEqual([]);

  // After the last chip there is nothing left in the bar that could have the focus.
  setDirection("all");
  one(".filter-line [aria-label='Remove condition']").focus();
  // The second Enter works only if, after the first condition is gone, the focus has moved to
  // something that removes the other one.
  await press("{Enter}{Enter}");
  expect([conditions(), one("#filterBar").hidden]).toEqual([[], true]);
  expect(document.activeElement).toBe(one("#tblFltBtn"));
});

test("what has no room in the line is in a panel, which follows the filters", async () => {
  for (const text of ["a rather long text", "another long text", "and a third one", "last"]) {
    Filters.addText(text.repeat(3));
  }
  // Polled, because a ResizeObserver reports only after layout. The bar has no other class, so the
  // whole class name can be compared.
  await expect.poll(() => one("#filterBar").className).toBe("overflowing");
  await click("#filterBarCollapseBtn");
  expect(texts("#filterBarDropdown > *")).toEqual(bar());
  await click("#filterBarDropdown [aria-label='Remove condition']");
  // One of four conditions is gone and the panel is still open with the other three.
  expect(all("#filterBarDropdown .filter-condition")).toHaveLength(3);
  // Without conditions the bar hides, and renderFilterBar closes the panel along with it.
  clearConditions();
  expect(one("#filterBarDropdown").checkVisibility()).toBe(false);
});

test("adds conditions with the keyboard alone", async () => {
  one("#tblFltBtn").focus();
  // Enter opens the menu on the Category row, and the second Enter goes on to its picker. The text
  // narrows the list, ArrowDown enters it at the first match, Space ticks and Enter applies.
  await press("{Enter}{Enter}movies{ArrowDown} {Enter}");
  expect(conditions()).toEqual([
    { field: "category", op: "is", values: [{ cat: "Entertainment", sub: "Movies/Theater" }] },
  ]);
  // The focus is back on the button, which is why the next sequences can each begin with Enter.
  expect([shownIds(), document.activeElement]).toEqual([[2], one("#tblFltBtn")]);

  // The list is sorted, a before trip. The keys go down to trip and tick it, then up to a, so the
  // values come out in the order of ticking: trip, a.
  await press("{Enter}{ArrowDown}{Enter}{ArrowDown}{ArrowDown} {ArrowUp} {Enter}");
  // A comma and Enter each finish a value, spaces around it are dropped and the second "one" is
  // ignored. Tab leaves the text field, where Enter would not apply.
  await press("{Enter}{ArrowDown}{ArrowDown}{Enter} one ,one{Enter}two{Tab}{Enter}");
  // End goes to the last row of the menu, and two steps up from there, past the rows for source
  // and direction, is Amount.
  await press("{Enter}{End}{ArrowUp}{ArrowUp}{Enter}");
  await click("#tblFltPanelContent button", "↔ between");
  await press("500{Tab}9{Enter}");
  expect(conditions().slice(1)).toEqual([
    { field: "tag", op: "is", values: ["trip", "a"] },
    { field: "text", op: "is", values: ["one", "two"] },
    { field: "amount", op: "between", values: [500, 9] },
  ]);
});

test("the menu stays open while it is redrawn, and forgets what was not applied", async () => {
  await click("#tblFltBtn");
  await click("#tblFltDirItem");
  await click("#tbl_dir_debits");
  expect([state.filterState.debits, one("#tbl_dir_debits").ariaPressed]).toEqual([true, "true"]);
  await click("#tblFltSrcItem");
  await click("#tblFltSrcSection label", "Venmo");
  // One checkbox stands for two types, the payments out and the payments in.
  expect([...state.filterState.types]).toEqual(["VENMO_OUT", "VENMO_IN"]);
  expect(one<HTMLInputElement>("#tbl_f_venmo").checked).toBe(true);

  await click("#tblFltTypeView button", "Text");
  await press("x,y,");
  await click("#tblFltPanelContent [aria-label='Remove x']");
  expect(texts("#tblFltPanelContent .quib-chip")).toEqual(["y×"]);
  // Going back clears the pickers, so the remaining y must be gone when Text is opened again.
  await click("#tblFltPickerView [aria-label='Back to the fields']");
  await click("#tblFltTypeView button", "Text");
  expect(texts("#tblFltPanelContent .quib-chip")).toEqual([]);
  // Nothing is entered now, so applying adds no condition but still closes the menu.
  await press("{Tab}{Enter}");
  expect([conditions(), one("#tblFltTypeMenu").checkVisibility()]).toEqual([[], false]);
});

test("an amount that is none adds nothing", async () => {
  // The empty field reads as NaN and -5 is below zero. The second round can open the menu only
  // because Enter closed it in the first.
  for (const amount of ["", "-5"]) {
    await click("#tblFltBtn");
    await click("#tblFltTypeView button", "Amount");
    await press(`${amount}{Enter}`);
  }
  expect(conditions()).toEqual([]);
});

test("the values of a condition are chosen anew in the shared picker", async () => {
  Filters.addCategory("Dining");
  Filters.addTag("a");
  Filters.addText("x");
  // Presses the add button of the condition at the given place, types the keys and applies. The
  // places count from 0 in the order in which the conditions were added.
  const addTo = async (place: number, keys: string) => {
    all(".filter-line [data-tbl-add]")[place]?.focus();
    await press(`{Enter}${keys}`);
    await click("#quibPicker button", "Apply");
  };
  await addTo(0, "pizza{Tab} ");
  // The bar has been redrawn by now, so the focus has to be on the add button that stands there at
  // present.
  expect(document.activeElement).toBe(one(".filter-line [data-tbl-add]"));
  await addTo(1, "trip{Tab} ");
  await addTo(2, "y");
  expect(conditions().map(({ values }) => values)).toEqual([
    [
      { cat: "Dining", sub: null },
      { cat: "Dining", sub: "Pizza" },
    ],
    ["a", "trip"],
    ["x", "y"],
  ]);
});

test("finds rows like one, without the search and the dates that were set", () => {
  state.search = "nothing";
  state.dateFilter = { type: "year", year: 1999 };
  // A tolerance of 0.1 around 10 reaches from 9 to 11, both ends included. The sign does not
  // count, so row 2 with 11 is found as well as row 3 with -9.
  _filterSimilar(1, 0.1);
  expect(shownIds()).toEqual([1, 2, 3]);
  // Without a tolerance the label names one exact amount. It takes the place of the amount filter
  // set before, so only two labels are expected below.
  _filterSimilar(1);
  _filterByCategory(3);
  expect(state._activeFilters.map(({ label }) => label)).toEqual([
    "Amount = +$10.00",
    "Category: Groceries",
  ]);
  _dfFind("account", "");
  _dfFind("account", "Everyday");
  _dfFind("purpose", "Lunch");
  expect(state._activeFilters.at(-1)).toMatchObject({ field: "purpose", label: "Memo: Lunch" });
  // Two filters were there already, and the calls above add just one: the find by purpose has
  // replaced the find by account.
  expect(state._activeFilters).toHaveLength(3);
});

test("a second press on the same value takes its condition away, and both can be undone", () => {
  // The stack may hold steps from earlier tests, so only what comes after this point is compared.
  const count = _undoStack.length;
  Filters.addCategory("Dining");
  Filters.addCategory("Dining", "Coffee");
  // Equal to the first call, so it removes that condition. Dining with Coffee is a different value
  // and stays.
  Filters.addCategory("Dining");
  // Adds neither a condition nor a step to undo, as the two lists below show.
  Filters.addTag("Untagged");
  expect(conditions()).toEqual([
    { field: "category", op: "is", values: [{ cat: "Dining", sub: "Coffee" }] },
  ]);
  expect(_undoStack.slice(count).map(({ description }) => description)).toEqual([
    "Add filter: Category = Dining",
    "Add filter: Category = Dining › Coffee",
    "Remove filter: Category = Dining",
  ]);
});

test("offers the conditions that were in force for a while", async () => {
  // On a slow machine, the conditions of the test before have been recorded too.
  clear();
  vi.useFakeTimers();
  // Registered at once, so the real clock returns even if the test fails halfway.
  onTestFinished(() => void vi.useRealTimers());
  // Each tag is in force alone for 1.5 seconds, long enough to be recorded. The three latest then
  // fill "Recent", which leaves a for "Used often".
  for (const tag of ["a", "b", "c", "d"]) {
    clearConditions();
    Filters.addTag(tag);
    vi.advanceTimersByTime(1500);
  }
  vi.useRealTimers();
  const [before] = state.tableFilters.conditions;
  await click("#tblFltHistTbBtn");
  expect(texts("#tblFltHistPanelTb [role=group]")).toEqual([
    "RecentTag: #d1×Tag: #c1×Tag: #b1×",
    "Used oftenTag: #a1×",
  ]);
  // End reaches the last item, the one under "Used often". Its position counts on from the recent
  // ones, so this also checks the offset.
  await press("{End}{Enter}");
  expect(conditions()).toEqual([{ field: "tag", op: "is", values: ["a"] }]);
  // Conditions taken from the history get new ids. If there was none before, Infinity makes the
  // comparison fail instead of passing by chance.
  expect(state.tableFilters.conditions[0]?.id).toBeGreaterThan(before?.id ?? Infinity);
  await click("#tblFltHistTbBtn");
  // On a slow machine it has been in force for long enough to count once more.
  expect(texts("#tblFltHistPanelTb [role=menuitem]")).toContainEqual(
    expect.stringMatching(/^Tag: #a[23]×$/),
  );
});

test("has no serious accessibility problems", async () => {
  setDirection("credit");
  Filters.addCategory("Dining");
  await click("#tblFltBtn");
  await click("#tblFltTypeView button", "Category");
  expect(await seriousAxeFindings()).toEqual([]);
  await click("#tblFltHistTbBtn");
  expect(await seriousAxeFindings()).toEqual([]);
});

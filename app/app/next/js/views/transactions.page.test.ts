/*
 * Drives the transactions view in a browser page over rows that are really stored. A test stores
 * its rows and mounts the view through `open`, works with clicks and keys, and compares what the
 * page shows with what the store holds. Rows get the ids 1, 2, … in the order in which they are
 * given, so the numbers in the expectations point back into those lists. Filter and sort order are
 * state of the whole application, which the mount helper resets after each test. Failures of the
 * store and the clipboard are brought about on purpose.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getRecent, record } from "#js/filter-history.ts";
import { addDays, dayText } from "#js/lib/days.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { failWrites, meddleWithWrites } from "#js/store/test-database.ts";
import { importTransactions, updateTransaction } from "#js/store.ts";
import {
  all,
  box,
  click,
  expectGone,
  fail,
  frames,
  loggedErrors,
  one,
  shownToasts,
  texts,
} from "#js/ui/testing.ts";
import { state } from "../app-state.ts";
import { listTransactions } from "../data/store-adapter.ts";
import {
  mountOnStage,
  openList,
  pickCategory,
  rowOf,
  search,
  select,
  shownIds,
} from "./testing.ts";
import * as transactions from "./transactions.ts";

/**
 * Fixes the view, so that a test passes only the rows and, where it needs them, the route's
 * parameters.
 */
const open = openList.bind(null, transactions);
const tool = (name: string) => click(`[aria-label="${name}"]`);
const chips = () => texts(".tv-fb-chip");
const toasts = () => texts(".quib-toast");
/**
 * Reads the store and not the table, so a test can tell a change that was saved from one that is
 * only shown.
 */
const stored = async <Field extends "cat" | "sub" | "needsReview" | "id">(field: Field) =>
  (await listTransactions()).map((row) => row[field]);

/**
 * These become the ids 1 to 4. Together they have 150 coming in and 212.50 going out, a net of
 * −62.50. Rows 2 and 3 have the same amount with opposite signs. Rows 1 and 4 name no category,
 * and the tests find them under Dining.
 */
const MIXED = [
  { raw: "SQ *BLUE BTL 7", desc: "Blue Bottle", amount: -12.5, tags: ["work", "treat"] },
  { raw: "NETFLIX.COM", amount: -150, cat: "Entertainment", sub: "", account: "Joint" },
  { raw: "REFUND", amount: 150, cat: "", sub: "" },
  { raw: "", amount: -50, sub: "Pizza" },
];

describe("finding rows", () => {
  test("the whole list is sorted before its page is cut, and a change goes back to the first", async () => {
    // Row n has the id n + 1 and the amount −n, so the lowest amount, −249, belongs to id 250,
    // which starts out on the last page.
    await open(
      Array.from({ length: 250 }, (_, index) => ({ raw: `ROW ${index}`, amount: -index })),
    );
    const info = () => one(".tv-pager__info").textContent;
    const seen = [info()];
    for (const _ of [2, 3]) {
      // Scrolls down before each change of page, so that the check for 0 below proves that a new
      // page starts at its top.
      one(".tv-scroll").scrollTo(0, 500);
      await tool("Next Page");
      seen.push(info());
    }
    expect(seen).toEqual(["1–100 of 250", "101–200 of 250", "201–250 of 250"]);
    expect(one(".tv-scroll").scrollTop).toBe(0);
    await expect.element(rowOf(250)).toBeVisible();
    await click(".tv-th", "Amount");
    // Id 250 now comes first, though it was on the third page before. Sorting only the page in
    // view could not have brought it here.
    expect([info(), shownIds()[0], state.sortKey]).toEqual(["1–100 of 250", 250, "amount"]);
    await tool("Next Page");
    search("row 1");
    // "row 1" matches ROW 1, ROW 10 to 19 and ROW 100 to 199, which is 1 + 10 + 100 = 111 rows.
    expect(info()).toBe("1–100 of 111");
  });

  test("the search looks at names, categories, accounts and plain amounts, and the figures follow", async () => {
    await open(MIXED);
    // The count, the money out, the money in and the net. The halves are rounded away from zero:
    // −212.50 shows as −$213 and −62.50 as −$63.
    expect(texts(".txn-stat")).toEqual(["4", "−$213", "$150", "−$63"]);
    const found = [" BOTTLE ", "entertain", "joint", "pizza", "-12.5", "12.50"].map((text) => {
      search(text);
      return shownIds();
    });
    // Case and outer spaces do not matter. An amount is matched as plain text, so "-12.5" finds
    // row 1 and "12.50" finds nothing.
    expect(found).toEqual([[1], [2], [2], [4], [1], []]);
    search("150");
    // Both −150 and 150 contain the text, so the two rows cancel out to $0.
    expect(texts(".txn-stat")).toEqual(["2 of 4", "−$150", "$150", "$0"]);
  });

  test("merchants sort by their names, those without one first", async () => {
    await open(["WALGREENS 1", "QXZ", "POS AMAZON.COM", "NETFLIX.COM"].map((raw) => ({ raw })));
    await click(".tv-th", "Merchant");
    // QXZ yields no merchant name and comes first. The others follow as Amazon, Netflix and
    // Walgreens. By raw text, "POS AMAZON.COM" would come after "NETFLIX.COM".
    expect(shownIds()).toEqual([2, 3, 4, 1]);
  });

  test("the route's category is a chip like any other", async () => {
    await open(MIXED, { cat: "Dining", sub: "Pizza" });
    // Category and subcategory are two separate chips, so removing the second widens the list from
    // row 4 to all of Dining.
    expect([chips().length, shownIds()]).toEqual([2, [4]]);
    await tool("Remove filter Subcategory");
    expect(shownIds()).toEqual([1, 4]);
  });

  // Missing values have groups of their own: row 3 has no category and is under Uncategorized, row
  // 2 has an empty subcategory and is under Other within Entertainment, and row 4 has no raw text
  // and is under Unknown.
  test.each([
    ["category", "expense Dining", [1, 4]],
    ["category", "income Uncategorized", [3]],
    ["category", "in Entertainment Other", [2]],
    ["merchant", "expense Blue Bottle", [1]],
    ["merchant", "expense Unknown", [4]],
    ["tag", "expense treat", [1]],
    ["tag", "expense Untagged", [2, 3, 4]],
  ])("the breakdown by %s lists the rows of its group %s", async (dim, group, ids) => {
    await open(MIXED);
    await tool("Spending Breakdown — Bar");
    await click(`.pc-dim-tab[data-dim=${dim}]`);
    await click(`.pc-row[data-key="${group}"]`);
    expect(shownIds()).toEqual(ids);
  });

  test("the date scope is kept, and where nothing is left one press brings all rows back", async () => {
    const daysAgo = (days: number) => ({ date: dayText(addDays(new Date(), -days)) });
    // Five days ahead, 28 days ago, 31 days ago and undated. The 30 day scope keeps rows 1 and 2,
    // so a future date passes and a missing one does not.
    const first = await open([daysAgo(-5), daysAgo(28), daysAgo(31), { date: undefined }]);
    await tool("Date Range");
    await click("button", "30d");
    // The first view has to go completely before the second is mounted, both to show that the
    // scope outlives it and because `shownIds` reads the rows of the whole page.
    first.unmount?.();
    first.host.remove();
    mountOnStage(transactions);
    await expect.poll(shownIds).toEqual([1, 2]);
    search("nothing");
    expect(texts(".empty-state p")).toEqual(["No transactions match that filter."]);
    await click("button", "Clear filters");
    // Rows 3 and 4 are back as well, so the button lifts the date scope together with the search
    // text.
    expect([shownIds(), state.filters]).toEqual([[1, 2, 3, 4], []]);
  });
});

describe("the filter's history", () => {
  // Builds one condition through the menu, with `choose` setting its value. It waits until the
  // popup has gone, so that the next step meets the page without it.
  async function addFilter(dim: string, choose: () => Promise<void>): Promise<void> {
    await tool("Add Filter");
    await click(`.afm-row[data-dim=${dim}]`);
    await choose();
    await click(".afm-apply");
    await expectGone(".afm-popup");
  }

  test("has what was built in the menu, and brings it back", async () => {
    await open(MIXED);
    await tool("Filter History");
    expect(texts(".ui-ctx__item.is-disabled")).toEqual(["No history yet"]);
    await userEvent.keyboard("{Escape}");
    await addFilter("amount", () => userEvent.keyboard("100"));
    // The amount is compared without its sign, so −150 passes "more than 100" just as 150 does.
    expect(shownIds()).toEqual([2, 3]);
    await addFilter("direction", () => click(".afm-list > *", "Debits"));
    expect(shownIds()).toEqual([2]);
    await tool("Remove filter Amount");

    const amount = '{"dim":"amount","op":"gt","value":100}';
    // The newest entry comes first, and each holds the whole filter as it was after that step.
    // Removing the chip has added no entry.
    expect(getRecent(9).map(({ expr }) => expr)).toEqual([
      `{"mode":"and","predicates":[${amount},{"dim":"direction","op":"in","value":["Debits"]}]}`,
      `{"mode":"and","predicates":[${amount}]}`,
    ]);
    await tool("Filter History");
    await click(".ui-ctx__item", "Amount > 100");
    // One chip is left, so the entry has replaced the Debits filter that was still active and was
    // not added to it.
    expect([chips().length, shownIds()]).toEqual([1, [2, 3]]);
  });

  test("shows the entries of other lists, and looks for free text in the merchant", async () => {
    await open(MIXED, { cat: "Dining" });
    const foreign = { dim: "status", op: "eq", value: "x".repeat(40) };
    // The first entry uses a dimension foreign to this list, and the second has no conditions at
    // all, which the menu shows as "(empty)".
    for (const entry of [{ mode: "or", predicates: [foreign, foreign] }, {}])
      record(JSON.stringify(entry));
    for (const search of ["netflix", "42"]) record(search);
    await tool("Filter History");
    // Sorted here, so the order in the menu is not part of this check. The long label is cut off
    // within its second value.
    expect(texts(".ui-ctx__item").sort()).toEqual([
      "(empty)",
      "42",
      "netflix",
      `status = "${"x".repeat(40)}" · or · status = "${"x".repeat(8)}…`,
    ]);
    await click(".ui-ctx__item", "netflix");
    // The chip for Dining from the route has gone: choosing an entry replaces the filter, even if
    // the entry is mere text.
    expect([chips(), shownIds()]).toEqual([['Merchant∼"netflix"×'], [2]]);
  });
});

describe("changing rows", () => {
  test("a category goes to all selected rows, hidden ones too, past one that fails", async () => {
    await open(MIXED);
    const errors = loggedErrors();
    // Only the write of row 2 fails, the middle one of the three selected. The function that
    // `failWrites` returns undoes this when the test ends.
    onTestFinished(failWrites("transactions", ({ id }) => id === 2));
    await select(4, 2, 1);
    // The selection keeps the order of the clicks, not that of the ids or of the table.
    expect([one(".bulk-bar__count").textContent, [...state.selection]]).toEqual([
      "3 selected",
      [4, 2, 1],
    ]);
    // Hides rows 1 and 4, which are selected all the same and must get the new category too.
    search("netflix");
    await click("[data-id=categorize]");
    await pickCategory("pets");
    await expect.poll(toasts).toEqual(["Save failed: The disk is broken (1 of 3 transactions)"]);
    expect(await stored("cat")).toEqual(["Pets", "Entertainment", "", "Pets"]);
    // The old subcategory is dropped along with the category it belonged to. The failure is logged
    // once.
    expect([(await stored("sub"))[0], errors]).toEqual([undefined, ["[txn-list] bulk categorize"]]);
    search("pets");
    expect(shownIds()).toEqual([1, 4]);
  });

  test("writes go on when the user leaves, and the next view is told", async () => {
    const { unmount, refresh } = await open(MIXED);
    await select(1, 2, 3);
    // Unmounts the view while its writes are under way. Without this hook the test could not be
    // sure to leave at that moment.
    onTestFinished(meddleWithWrites("transactions", () => unmount?.()));
    await click("[data-id=flag]");
    await expect.poll(() => refresh.mock.calls).toHaveLength(1);
    // All three selected rows are flagged although the view has gone. The fourth was not selected
    // and has no flag.
    expect(await stored("needsReview")).toEqual([true, true, true, undefined]);
    expect([state.selection.size, all(".txn-list")]).toEqual([0, []]);
  });

  test("the row editor stays open after a failure, and closes with its change shown", async () => {
    await open(MIXED);
    loggedErrors();
    await userEvent.dblClick(rowOf(2));
    await expect.poll(() => document.activeElement?.tagName).toBe("INPUT");
    // Writes fail from here until `mend` is called.
    const mend = failWrites("transactions");
    await userEvent.keyboard("HULU{Enter}");
    await expect.poll(toasts).toEqual(["Save failed: The disk is broken"]);
    mend();
    // Nothing is typed again before this second attempt, so "Hulu" in the row proves that the
    // editor has kept its text through the failure.
    await userEvent.keyboard("{Enter}");
    await expectGone(".txn-expander");
    expect([rowOf(2).textContent, toasts().at(-1)]).toEqual([
      expect.stringContaining("Hulu"),
      "Transaction updated",
    ]);
    // The focus must return to the row, or a keyboard user would lose their place when the editor
    // disappears.
    expect(document.activeElement).toBe(rowOf(2));
  });

  test("an editor whose row is changed under it closes, before it can undo that", async () => {
    await open(MIXED);
    await userEvent.dblClick(rowOf(1));
    expect(one(".bulk-bar").checkVisibility()).toBe(false);
    // Adds row 4 to the selection and so brings up the bar, which was hidden while the editor was
    // open. Flagging then changes row 1 too, the one that is being edited.
    await userEvent.click(rowOf(4), { modifiers: ["Control"] });
    await click("[data-id=flag]");
    await expectGone(".txn-expander");
  });

  test("a double click where the bar comes up is the row's, and presses none of its buttons", async () => {
    await open(Array.from({ length: 30 }, () => ({})));
    await select(1);
    // Measured while the bar is visible. Clearing the selection then hides it, so the double click
    // at this spot starts on a row, and the bar comes up under the pointer between the two clicks.
    const flag = box(one("[data-id=flag]"));
    one("[data-id=clear]").click();
    const position = { x: flag.x + flag.width / 2, y: flag.y + flag.height / 2 };
    await userEvent.dblClick(document.body, { position });
    await frames();
    // One editor and no flagged row: both clicks counted for the row, though the button was
    // beneath the second.
    expect([all(".txn-expander").length, (await stored("needsReview")).includes(true)]).toEqual([
      1,
      false,
    ]);
  });

  test("a double click on a button that then disappears leaves the row beneath it alone", async () => {
    await open(Array.from({ length: 30 }, () => ({})));
    await select(1);
    // The first click clears the selection and thereby removes the button, so the second lands on
    // whatever lies beneath it.
    await userEvent.dblClick(one("[data-id=clear]"));
    await frames();
    expect([all(".txn-expander"), all(".tv-tr.is-selected")]).toEqual([[], []]);
    // The focus goes to the row that was selected, since the button that had it is no longer
    // there.
    expect(document.activeElement).toBe(rowOf(1));
  });

  test("copies one row as a record and several as a list, and says when it cannot", async () => {
    await open(MIXED);
    loggedErrors();
    const shown = shownToasts();
    // Replaces the real clipboard, so the test needs no permission and can read back what was
    // written.
    const write = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
    for (const ids of [[1], [3, 2]]) {
      await select(...ids);
      await click("[data-id=copy-json]");
    }
    // A single row is copied as an object and several as an array. Rows 3 and 2 were clicked in
    // that order but are copied in the order of the list.
    expect(write.mock.calls.map(([text]) => JSON.parse(text))).toMatchObject([
      { id: 1, diagnostics: { decided: expect.any(String) } },
      [{ id: 2 }, { id: 3 }],
    ]);
    write.mockRejectedValue(new Error("Denied"));
    await click("[data-id=copy-json]");
    expect(shown).toEqual([
      "Copied transaction as JSON",
      "Copied 2 transactions as JSON",
      "Copy failed",
    ]);
  });
});

describe("the row's menu", () => {
  const openMenu = (id: number) => userEvent.click(rowOf(id), { button: "right" });
  const enabled = () => texts(".ui-ctx__item:not(.is-disabled)");

  test("is that of the selection on a selected row, and on another selects that row alone", async () => {
    await open(MIXED);
    await select(1, 2);
    await openMenu(2);
    // Row 2 is part of the selection, so these entries act on both rows and give their number.
    expect(enabled()).toEqual(["Categorize 2…", "Flag 2 for review", "Copy 2 as JSON", "Delete 2"]);
    await userEvent.keyboard("{Escape}");
    await openMenu(4);
    // Row 4 was not selected, so the right click replaces the selection with it and opens the
    // longer menu for a single row.
    expect([enabled().length, [...state.selection]]).toEqual([7, [4]]);
    await click(".ui-ctx__item", "Edit…");
    await userEvent.fill(one(".modal input"), "EDITED");
    await click(".modal button", "Save");
    await expect.poll(() => rowOf(4).textContent).toContain("EDITED");
  });

  test("deletes after asking, keeps the rows where that fails, and leads on when none is left", async () => {
    const { navigate } = await open(MIXED.slice(0, 2));
    loggedErrors();
    // The first answer is no and all later ones are yes. The first attempt therefore never reaches
    // the store, the second meets the one delete that fails, and the third succeeds.
    const confirm = vi.spyOn(window, "confirm").mockReturnValueOnce(false).mockReturnValue(true);
    vi.spyOn(IDBObjectStore.prototype, "delete").mockImplementationOnce(fail);
    const deleteBoth = async () => {
      await openMenu(1);
      await click(".ui-ctx__item", "Delete 2");
    };
    await select(1, 2);
    await deleteBoth();
    await deleteBoth();
    await expect.poll(toasts).toEqual(["Delete failed: Failed on purpose"]);
    // The failed attempt has removed neither row, in the list or in the store.
    expect([shownIds(), await stored("id")]).toEqual([
      [1, 2],
      [1, 2],
    ]);
    expect(confirm).toHaveBeenLastCalledWith("Delete 2 transactions? This cannot be undone.");

    await deleteBoth();
    await expect.poll(() => texts(".empty-state p")).toEqual(["No transactions imported yet."]);
    // With the rows gone, the selection must be empty too, or the bar would stay up for rows that
    // no longer exist.
    expect([await stored("id"), state.selection.size, one(".bulk-bar").hidden]).toEqual([
      [],
      0,
      true,
    ]);
    await click("button", "Import transactions");
    expect(navigate).toHaveBeenCalledWith("import");
  });
});

describe("a reload", () => {
  const rowsOfDay = (date: string, length: number) => Array.from({ length }, () => ({ date }));
  const info = () => one(".tv-pager__info").textContent;

  /** Opens the list on 250 rows that pass its filter. Returns a function that brings in newer ones. */
  async function openLongList() {
    // The 250 older rows have the ids 1 to 250. Row 251 is in Pets and fails the filter, so a list
    // that lost its filter in a reload would show a different total. Newly added rows start at id
    // 252.
    const rows = [...rowsOfDay("2026-01-01", 250), { cat: "Pets" }];
    const { reload } = await open(rows, { cat: "Dining" });
    return async (count: number) => {
      await importTransactions(rowsOfDay("2026-02-01", count).map(sampleRow));
      reload?.();
      // The reload finishes later, so the new total in the pager is the sign that it is done.
      await expect.poll(info).toContain(`of ${250 + count}`);
    };
  }

  test("keeps the filter, the page, the selection, the focus and the rows in sight", async () => {
    const bringIn = await openLongList();
    await tool("Next Page");
    await select(150, 152);
    const { top } = box(rowOf(150));
    // Seven newer rows go on top, which moves row 150 from place 150 to 157. That is still on the
    // second page, but lower down, so the scroll position has to make up for it.
    await bringIn(7);
    expect([info(), chips().length, [...state.selection]]).toEqual([
      "101–200 of 257",
      1,
      [150, 152],
    ]);
    expect(document.activeElement).toBe(rowOf(152));
    // A precision of −0.5 allows a difference of less than 10^0.5 / 2, about 1.6 pixels.
    expect(box(rowOf(150)).top).toBeCloseTo(top, -0.5);
  });

  test("shows new rows at the top, and leaves a dialog its text and its way back", async () => {
    const bringIn = await openLongList();
    await userEvent.click(rowOf(2), { button: "right" });
    await click(".ui-ctx__item", "Edit…");
    const field = one<HTMLInputElement>(".modal input");
    await userEvent.fill(field, "HALF A NA");
    await bringIn(3);
    // The list stood at its top, so it stays there and shows the new rows instead of keeping the
    // old ones in place.
    expect([shownIds()[0], one(".tv-scroll").scrollTop]).toEqual([252, 0]);
    expect([document.activeElement, field.value]).toEqual([field, "HALF A NA"]);
    await click(".modal button", "Cancel");
    // The table has taken in new rows since the dialog was opened, yet closing it still finds the
    // row it came from.
    await expect.poll(() => document.activeElement).toBe(rowOf(2));
  });

  test("follows an open editor whose row is pushed off the page", async () => {
    const bringIn = await openLongList();
    await userEvent.dblClick(rowOf(2));
    await expect.poll(() => document.activeElement?.tagName).toBe("INPUT");
    const field = document.activeElement as HTMLInputElement;
    await userEvent.keyboard("HALF A NA");
    // The row that had the focus last ends up on another page than the editor.
    rowOf(90).focus({ preventScroll: true });
    field.focus();
    const { top } = box(field);
    // With 130 newer rows on top, row 2 moves to place 132 and so to the second page, while row 90
    // moves to place 220 on the third. The view has to go by the editor and not by the row focused
    // earlier.
    await bringIn(130);
    expect([info(), document.activeElement, field.value]).toEqual([
      "101–200 of 380",
      field,
      "HALF A NA",
    ]);
    expect(box(field).top).toBeCloseTo(top, -0.5);
  });

  test("closes an editor whose row was edited elsewhere, before it can save the old values", async () => {
    const { reload } = await open(MIXED);
    await userEvent.dblClick(rowOf(2));
    // Writes to the store directly, past the view, as another part of the application might. The
    // view learns of it only through the reload.
    await updateTransaction(2, { amount: -777 });
    reload?.();
    await expect.poll(() => texts(".txn-amount")).toContain("−$777.00");
    expect(all(".txn-expander")).toEqual([]);
  });

  test("that fails says so and keeps the list", async () => {
    const { reload } = await open(MIXED);
    loggedErrors();
    // Set up after the list has loaded, so only the reload fails and the rows already shown must
    // stay.
    vi.spyOn(IDBObjectStore.prototype, "getAll").mockImplementation(fail);
    reload?.();
    await expect.poll(toasts).toEqual(["Failed to load transactions: Failed on purpose"]);
    expect(shownIds()).toEqual([1, 2, 3, 4]);
  });
});

test("a window of 768 px shows date, description and amount, and a wider one the user's choice again", async () => {
  const { innerWidth, innerHeight } = window;
  // The size of the window outlives the test, so it is put back for those that follow.
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  // The stored choice adds the balance and drops the merchant. At 768 pixels it has no effect, and
  // one pixel more brings it back.
  localStorage.setItem("quib-next-txn-columns", '{"balance":true,"merchant":false}');
  await page.viewport(768, innerHeight);
  await open(MIXED);
  const keys = () => all(".tv-th").map(({ dataset }) => dataset.key);
  expect(keys()).toEqual(["date", "raw", "amount"]);
  await page.viewport(769, innerHeight);
  await expect.poll(keys).toEqual(["date", "raw", "cat", "account", "amount", "balance"]);
});

test("columns give way in a narrow table, but for those that the user has chosen", async () => {
  const { host } = await open(MIXED);
  // Narrows the host element and not the window, then waits for the table to adapt before it reads
  // the columns.
  const keysAt = async (width: number) => {
    host.style.width = `${width}px`;
    await frames();
    return all(".tv-th")
      .map(({ dataset }) => dataset.key)
      .join(" ");
  };
  // The merchant and the account have given way. The account is back at 780 pixels, and the
  // merchant as well at 1000.
  expect(await keysAt(700)).toBe("date raw cat amount");
  expect(box(one(".tv-table")).right).toBeLessThanOrEqual(700);
  expect(await keysAt(780)).toBe("date raw cat account amount");
  expect(await keysAt(1000)).toBe("date raw merchant cat account amount");
  await keysAt(700);
  await tool("Columns");
  await click(".tv-cp-row", "Account");
  // Even narrower than the 700 pixels at which the account was hidden before, but now that the
  // user has chosen it, it stays.
  expect(await keysAt(690)).toBe("date raw cat account amount");
  // Only the column that the user touched is stored. Those that were hidden for lack of room are
  // not recorded as a choice.
  expect(localStorage.getItem("quib-next-txn-columns")).toBe('{"account":true}');
  expect(await keysAt(1000)).toBe("date raw merchant cat account amount");
});

test("a store that cannot be read says so in the list's place", async () => {
  loggedErrors();
  vi.spyOn(IDBObjectStore.prototype, "getAll").mockImplementation(fail);
  // Mounted without `openList`, which waits for a table, and none appears when the first load
  // fails.
  const { host } = mountOnStage(transactions);
  await expect.poll(() => host.textContent).toBe("Failed to load transactions: Failed on purpose");
});

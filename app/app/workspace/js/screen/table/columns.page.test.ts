/*
 * Checks hiding, resizing and fitting of columns in a real browser, where the widths come from
 * actual layout. The tests act through the header, its menu and the View menu, or call the actions
 * directly, then compare the rendered boxes, the stored preferences and the undo history. All of
 * them share one page state, local storage and undo stack, which are reset before each test.
 * Reading the new history entries also empties the stack, so the place of that call within a test
 * matters.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { all, box, click, frames, grab, one, texts } from "#js/ui/testing.ts";
import {
  _initHiddenCols,
  _loadColumnWidths,
  COLUMN_KEYS,
  setHeaderWidths,
} from "../../actions/columns.ts";
import { _undoStack } from "../../actions/history.ts";
import { toggleColumnVisibility } from "../../actions/table-view.ts";
import { redoAction, undoAction } from "../../actions/undo.ts";
import { row, showRows, state } from "../../testing.ts";

const header = (key: string) => one<HTMLTableCellElement>(`th.col-${key}`);
/**
 * Reads the inline style, not the rendered width: an empty string means that the column has no
 * width of its own.
 */
const widthOf = (key: string) => header(key).style.width;
const handleOf = (key: string) => one(`th.col-${key} .col-resize-handle`);
/**
 * A key that is absent reads as null.
 */
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? "null");
/**
 * Takes the entries off the stack, so the next call returns just what was recorded since. An
 * undone step is not on the stack, which is why the tests redo it before they look.
 */
const newEntries = () => _undoStack.splice(0).map(({ type, description }) => [type, description]);

beforeEach(async () => {
  // Storage has to be cleared before _initHiddenCols reads it, so that each test begins with the
  // defaults: week, tags and account hidden.
  localStorage.clear();
  _initHiddenCols();
  setHeaderWidths(COLUMN_KEYS.map((_, index) => ({ index, widthStyle: "" })));
  await showRows(Array.from({ length: 60 }, (_, index) => row(index + 1)));
  // Comes last, so that nothing recorded during the setup counts as an entry of the test.
  _undoStack.length = 0;
});

describe("hidden columns", () => {
  // Without a stored version, a stored list gets "account" added to it; with version 2 it is taken
  // as it is. Unknown names, values that are not text, and "desc", which cannot be hidden, are
  // dropped. Broken JSON hides nothing, unlike missing JSON, which gives the defaults.
  test.each([
    ["at the first start", {}, ["week", "tags", "account"]],
    ["from before there were accounts", { quib_hidden_columns: '["date"]' }, ["date", "account"]],
    ["of this version", { quib_hidden_columns: '["date"]', quib_col_ver: "2" }, ["date"]],
    ["that do not exist", { quib_hidden_columns: '["desc", "x", 7]', quib_col_ver: "2" }, []],
    ["that cannot be read", { quib_hidden_columns: "{", quib_col_ver: "2" }, []],
  ])("%s", (_, prefs, hidden) => {
    // The setup before each test has already stored a version, which would keep the first two
    // cases from being what they claim.
    localStorage.clear();
    for (const [key, value] of Object.entries(prefs)) localStorage.setItem(key, value);
    _initHiddenCols();
    expect([...state.hiddenColumns]).toEqual(hidden);
    expect(localStorage.getItem("quib_col_ver")).toBe("2");
  });

  test("are shown again from the header's menu, which stays open, and by undo", async () => {
    await userEvent.click(header("date"), { button: "right" });
    await click("#columnContextMenu [data-col=account]");
    await click("#columnContextMenu [data-col=date]");
    expect(texts("#columnContextMenu.visible .col-menu-item")).toEqual([
      ...["Week", "✓Date", "✓Merchant", "✓Account", "✓Category", "Tags", "✓Amount"].map((text) =>
        text === "✓Date" ? "Date" : text,
      ),
    ]);
    expect(box(header("date")).width).toBe(0);
    // The order is that of insertion: account left the default set, and date was then added at its
    // end.
    expect(stored("quib_hidden_columns")).toEqual(["week", "tags", "date"]);
    expect(one<HTMLTableCellElement>(".vs-sentinel td").colSpan).toBe(6);
    await undoAction();
    expect(box(header("date")).width).toBeGreaterThan(0);
    await redoAction();
    expect(newEntries()).toEqual([
      ["TOGGLE_COLUMN", "Show Account"],
      ["TOGGLE_COLUMN", "Hide Date"],
    ]);
  });
});

describe("widths", () => {
  test("a drag of a header's edge resizes its column, and is one step to undo", async () => {
    const before = box(header("merchant")).width;
    const drag = await grab(handleOf("merchant"));
    await drag.moveBy(20);
    // Offsets count from where the edge was grabbed, not from the last position, so 20 and then 40
    // make the column 40 wider, not 60.
    await drag.moveBy(40);
    await drag.release();
    expect(box(header("merchant")).width).toBeCloseTo(before + 40, 0);
    // Storage holds a rounded number of pixels, without the unit.
    expect(stored("quib_col_widths")).toEqual({ merchant: Math.round(before + 40) });
    await undoAction();
    expect(box(header("merchant")).width).toBeCloseTo(before, 0);
    await redoAction();
    expect(newEntries()).toEqual([["RESIZE_COLUMN", "Resize merchant"]]);

    const narrowing = await grab(handleOf("merchant"));
    // Far more than the column's width, so the result stops at the minimum of 48 pixels.
    await narrowing.moveBy(-900);
    await narrowing.release();
    expect([widthOf("merchant"), newEntries().length]).toEqual(["48px", 1]);
    // A press without a move must neither add a history entry nor sort the table by the merchant.
    await (await grab(handleOf("merchant"))).release();
    expect([newEntries(), state.sortCol]).toEqual([[], "date"]);
  });

  test("a double click on the edge fits the column to its longest text", async () => {
    // 300 letters need more than the 600 pixels that fitting allows, so the width ends at that
    // limit.
    await showRows([row(1, { desc: "x".repeat(300), account: "A" }), row(2)]);
    toggleColumnVisibility("account");
    // Discards the entry of the toggle above, so that the next reading holds the fitting alone.
    newEntries();
    await userEvent.dblClick(handleOf("desc"));
    expect([widthOf("desc"), newEntries()]).toEqual([
      "600px",
      [["AUTOFIT_COLUMN", "Auto-fit desc"]],
    ]);
    // Fitting again gives the same 600 pixels, and a width that does not change records nothing.
    await userEvent.dblClick(handleOf("desc"));
    expect(newEntries()).toEqual([]);
    await userEvent.dblClick(handleOf("account"));
    await userEvent.dblClick(handleOf("cat"));
    for (const cell of [one(".account-cell", "Everyday"), one(".cat-pill")]) {
      // The two are equal when no text is cut off.
      expect(cell.scrollWidth).toBe(cell.clientWidth);
    }
  });

  test("Fit Columns gives every column a width, and a hidden one none until it is shown", async () => {
    await click("#viewMenuBtn");
    await click("#voptFit");
    // Fitting measures in an animation frame, so the widths are not set when the click returns.
    await frames();
    expect(all("#viewMenuPanel.open")).toEqual([]);
    expect(widthOf("week")).toBe("0px");
    expect(Number.parseFloat(widthOf("amount"))).toBeCloseTo(box(header("amount")).width, 0);
    const category = one(".cat-pill");
    expect(category.scrollWidth).toBe(category.clientWidth);
    toggleColumnVisibility("week");
    // The hidden column was measured as 0px. Showing it has to drop that width, or it would stay
    // invisible.
    expect(widthOf("week")).toBe("");
    expect(box(header("week")).width).toBeGreaterThan(40);
    const wrap = one("#tableWrap");
    expect(wrap.scrollWidth).toBe(wrap.clientWidth);
    // Takes back the toggle and then the fitting. Redoing both must again leave the week visible,
    // not at 0px.
    for (const step of [undoAction, undoAction]) await step();
    expect(widthOf("amount")).toBe("");
    for (const step of [redoAction, redoAction]) await step();
    expect(box(header("week")).width).toBeGreaterThan(40);
    await undoAction();
    expect(newEntries()).toEqual([["FIT_COLUMNS", "Fit Columns"]]);
  });

  test("stored ones that are none count as absent", () => {
    // Dropped are 30, which is below the minimum, "120" as text, null, and the unknown column x.
    // The 48 is kept, because the minimum itself is allowed.
    const widths = { date: 30, merchant: "120", cat: 48, amount: 200, desc: null, x: 100 };
    localStorage.setItem("quib_col_widths", JSON.stringify(widths));
    _loadColumnWidths();
    expect([...state.columnWidths]).toEqual([
      ["cat", "48px"],
      ["amount", "200px"],
    ]);
    // Has no expectation after it: the test fails if reading broken JSON throws.
    localStorage.setItem("quib_col_widths", "[");
    _loadColumnWidths();
  });
});

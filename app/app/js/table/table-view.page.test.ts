/*
 * Exercises the table view in a real browser, with real clicks, key presses and drags. Nearly
 * every test builds its view through one helper over the same four rows, acts on it through the
 * page or the view's methods, and then compares the drawn rows, the getters and the recorded
 * events. Recording has to begin before the action, because the emitter does not replay anything.
 * The width tests also share one localStorage entry, which they fill before creating the view
 * where its starting content matters.
 */
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { h } from "../lib/dom.ts";
import { all, box, click, fail, grab, loggedErrors, one, stage, texts } from "../ui/testing.ts";
import { createTableView, type TableEvents, type TableViewConfig } from "./table-view.ts";

interface Row {
  name: string;
  size: number | null;
}

/** Names serve as row keys here, and this one would break a CSS selector. */
const ODD = `d"']`;
const ROWS: Row[] = [
  { name: "b", size: 10 },
  { name: "a", size: 9 },
  { name: "c", size: null },
  { name: ODD, size: 0 },
];

/**
 * The given config is spread last, so it replaces the defaults here. Even an explicit `rowKey:
 * undefined` does so, and the table then falls back to positions as keys.
 */
function table(config: TableViewConfig<Row> = {}) {
  const view = createTableView(stage(), {
    rows: ROWS,
    columns: [{ key: "name", width: 200, maxWidth: 300 }, { key: "size" }],
    rowKey: ({ name }) => name,
    ...config,
  });
  // The returned array is live: it goes on filling after `record` returns, so a test can compare
  // it at several points. Payloads are added flat, without the event's name.
  const record = <E extends keyof TableEvents<Row>>(event: E) => {
    const payloads: unknown[] = [];
    view.on(event, (...payload) => void payloads.push(...payload));
    return payloads;
  };
  return { view, record };
}

const keys = (selector = ".tv-tr") => all(selector).map((row) => row.dataset.key);
/**
 * Looks the row up by a cell's text instead of its `data-key`, so that the odd name needs no
 * escaping in a selector.
 */
const row = (name: string) => one(".tv-td", name).parentElement as HTMLElement;
const header = (key: string) => one(`.tv-th[data-key=${key}]`);

describe("drawing", () => {
  test("values are text and never markup; a node is shown as it is", () => {
    const format = (size: unknown) => (size === 9 ? h("b", {}, "nine") : size);
    table({
      rows: [...ROWS, { name: "<i>x</i>", size: 1 }],
      columns: [
        { key: "name", className: (_, index) => (index === 1 ? "x  y" : undefined) },
        { key: "size", align: "right", format },
      ],
    });
    expect(texts(".tv-td:last-child")).toEqual(["10", "nine", "", "0", "1"]);
    // The tag in the last name makes no `i` element, while the node from `format` arrives as a
    // real `b`. The two spaces in "x  y" must still give two separate classes.
    expect([texts(".tv-td b"), texts(".tv-td i"), texts(".x.y")]).toEqual([["nine"], [], ["a"]]);
    expect(getComputedStyle(one(".tv-td", "10")).textAlign).toBe("right");
  });

  test("the empty text spans the columns that are shown", () => {
    const { view, record } = table({ rows: [], emptyText: "" });
    const changes = record("columns-changed");
    expect(one<HTMLTableCellElement>(".tv-empty", "No rows.").colSpan).toBe(2);
    // Hiding "size" works once, the second call changes nothing, and "none" is no column. Only the
    // two calls that return true emit an event. Hiding "name" as well leaves no column, yet the
    // placeholder's span stays at 1.
    const results = ["size", "size", "none", "name"].map((key) =>
      view.setColumnVisibility(key, false),
    );
    expect(results).toEqual([true, false, false, true]);
    expect(changes).toHaveLength(2);
    expect(one<HTMLTableCellElement>(".tv-empty").colSpan).toBe(1);
  });

  test("the rows stay where drawing the new ones fails", () => {
    const { view } = table({ columns: [{ key: "name", format: (name) => name || fail() }] });
    // The failure comes at the last of the four new rows, when the others have already been
    // formatted. A body that was emptied before drawing would be left without its old rows.
    expect(() => view.setRows([...ROWS.slice(1), { name: "", size: 1 }])).toThrow();
    expect(keys()).toEqual(["b", "a", "c", ODD]);
  });

  test("the header stays above the rows that scroll", () => {
    const { view } = table();
    view.el.style.height = "80px";
    one(".tv-scroll").scrollTop = 60;
    expect(box(header("name")).top).toBe(box(view.el).top);
    expect(box(row("b")).top).toBeLessThan(box(view.el).top);
  });

  test("a listener that throws stops nothing, and none is called after the end", () => {
    const errors = loggedErrors();
    const { view, record } = table();
    // Registered before the recording listener, so the recorded count proves that the emitter goes
    // on after an error.
    view.on("rows-changed", fail);
    const counts = record("rows-changed");
    view.setRows([]);
    view.destroy();
    // A destroyed view still accepts rows without throwing, but its listeners are gone, so the
    // count of 4 is not recorded.
    view.setRows(ROWS);
    expect([errors, counts]).toEqual([["[table-view rows-changed]"], [{ count: 0 }]]);
    expect(() => createTableView(null)).toThrow("createTableView: host element required");
  });
});

test("a header's clicks sort up, then down; another's starts upwards", async () => {
  const { view, record } = table();
  const sorts = record("sort");
  await userEvent.click(header("size"));
  // Null sorts below every number: null, 0, 9, 10. The descending order is the exact reverse, so
  // the row without a size then comes last.
  expect([keys(), texts(".tv-th")]).toEqual([
    ["c", ODD, "a", "b"],
    ["name", "size▲"],
  ]);
  await userEvent.click(header("size"));
  expect([keys(), header("size").ariaSort]).toEqual([["b", "a", ODD, "c"], "descending"]);
  await userEvent.click(header("name"));
  expect(sorts.at(-1)).toEqual({ key: "name", dir: "asc" });
  // Sorting works on the drawn order only. The given order survives, which is why a null sort can
  // bring it back.
  expect(view.getRows()).toEqual(ROWS);
  view.setSort(null);
  expect(keys()).toEqual(["b", "a", "c", ODD]);
});

describe("selecting", () => {
  type Held = ("Shift" | "Control" | "Meta")[];
  const press = (name: string, ...modifiers: Held) => userEvent.click(row(name), { modifiers });

  // Each case holds the clicks with their modifiers, the selected keys in the order they were
  // added, and the number of change events. A repeated click on the same row leaves the keys
  // equal, so it counts once. In the last case, Ctrl empties the selection but leaves "a" as the
  // anchor, and Shift then selects from "a" to "c".
  test.each<[string, [string, ...Held][], string[], number]>([
    ["the same row twice", [["a"], ["a"]], ["a"], 1],
    ["Ctrl toggles", [["c"], ["b", "Control"], ["a", "Meta"], ["c", "Control"]], ["b", "a"], 4],
    ["a second range replaces the first", [["a"], [ODD, "Shift"], ["b", "Shift"]], ["b", "a"], 3],
    ["Shift without an anchor", [["c", "Shift"]], ["c"], 1],
    ["both add a range", [["b"], [ODD, "Control"], ["c", "Shift", "Control"]], ["b", ODD, "c"], 3],
    ["a row taken out is the anchor", [["a"], ["a", "Control"], ["c", "Shift"]], ["a", "c"], 3],
  ])("several rows: %s", async (_, clicks, selected, changeCount) => {
    const { view, record } = table({ selectable: "multi" });
    const changes = record("selection-change");
    for (const clicked of clicks) await press(...clicked);
    expect([view.getSelectedKeys(), changes.length]).toEqual([selected, changeCount]);
    // Compared as sets, because the page lists rows in display order and the selection does not:
    // after b, Ctrl on the odd row and Ctrl+Shift on c, the keys end with c, which is drawn before
    // the odd row.
    expect(new Set(keys(".is-selected[aria-selected=true]"))).toEqual(new Set(selected));
    // A Shift click would normally extend the browser's text selection across the rows.
    expect(getSelection()?.toString()).toBe("");
  });

  test("one row, whatever is held; a double click activates it after two clicks", async () => {
    const { view, record } = table({ selectable: true });
    const [clicks, activations] = [record("row-click"), record("row-activate")];
    // A table for single selection keeps the first of several keys. The Shift click below likewise
    // selects just its own row, though the event still reports the modifier.
    view.setSelection(["c", "b"]);
    expect(view.getSelectedKeys()).toEqual(["c"]);
    await press("b", "Shift");
    await userEvent.dblClick(row("a"));
    const shown = { row: ROWS[1], index: 1, key: "a" };
    const plain = { ...shown, modifier: null };
    expect(clicks).toEqual([expect.objectContaining({ modifier: "shift" }), plain, plain]);
    expect([activations, view.getSelectedKeys()]).toEqual([[shown], ["a"]]);
  });

  test("keys outlive their rows, but no range begins at one that is gone", async () => {
    const { view, record } = table({ selectable: "multi" });
    const changes = record("selection-change");
    // Keys become strings and duplicates drop out, leaving "a" and "7" with "7" as the anchor. No
    // row has that key, so the Shift click finds no start for a range and changes nothing, whereas
    // with no anchor at all it would select "c".
    view.setSelection(["a", 7, "a"]);
    view.setRows(ROWS.slice(1));
    await press("c", "Shift");
    expect(changes).toEqual([{ keys: ["a", "7"], last: "7" }]);
    expect(keys(".is-selected")).toEqual(["a"]);
  });

  test("a table that is not selectable only tells of clicks", async () => {
    const { view, record } = table();
    const clicks = record("row-click");
    view.setSelection(["a"]);
    await press("b");
    expect([view.getSelectedKeys(), clicks.length]).toEqual([[], 1]);
  });

  test("a right click means the selection only where it is inside it", async () => {
    const { view } = table({ selectable: "multi" });
    const meant: string[][] = [];
    view.on("row-contextmenu", ({ selection }) => meant.push(selection));
    view.setSelection(["c", "b"]);
    // The first click lands inside the selection and means both keys; the second lands outside and
    // means its own row alone. Neither changes what is selected.
    for (const name of ["b", "a"]) await userEvent.click(row(name), { button: "right" });
    expect([meant, view.getSelectedKeys()]).toEqual([
      [["c", "b"], ["a"]],
      ["c", "b"],
    ]);
  });
});

test("the keyboard alone sorts, resizes, selects, activates and asks for the menu", async () => {
  const { view, record } = table({ selectable: "multi" });
  const [activations, menus] = [record("row-activate"), record("row-contextmenu")];
  const after = view.el.appendChild(h("button", {}, "After"));
  header("name").focus();
  // Shift with the arrow widens "name" from 200 to 210, the plain arrow moves on to "size", and
  // Enter twice sorts it up and then down.
  await userEvent.keyboard("{Shift>}{ArrowRight}{/Shift}{ArrowRight}{Enter}{Enter}");
  expect([view.getColumnWidths(), view.getSort()]).toEqual([
    { name: 210 },
    { key: "size", dir: "desc" },
  ]);

  // The rows now stand as b, a, the odd one, c. Tab enters at b, the arrow moves to a, and Shift
  // with End selects from there to the last row. Ctrl with the arrow then moves the focus without
  // selecting, so that Space takes out the odd row alone.
  await userEvent.keyboard("{Tab}{ArrowDown}{Shift>}{End}{/Shift}");
  expect(view.getSelectedKeys()).toEqual(["a", ODD, "c"]);
  await userEvent.keyboard("{Control>}{ArrowUp}{/Control} ");
  expect(view.getSelectedKeys()).toEqual(["a", "c"]);

  // The focus has to survive this redraw on the odd row. That row is no longer selected, so the
  // menu is asked for with its key only.
  view.setRows(ROWS.slice(1));
  await userEvent.keyboard("{Enter}{Shift>}{F10}{/Shift}");
  expect([activations, menus]).toMatchObject([[{ key: ODD }], [{ selection: [ODD] }]]);
  await userEvent.tab();
  expect(document.activeElement).toBe(after);
});

test("Tab stops in one row alone, and a redrawing keeps the focus with that row's record", async () => {
  const pressed: string[] = [];
  const format = (_: unknown, { name }: Row) =>
    h("button", { onclick: () => pressed.push(name) }, "Do");
  const { view } = table({ columns: [{ key: "name" }, { key: "do", format }] });
  const after = view.el.appendChild(h("button", {}, "After"));
  header("name").focus();
  // Goes to row b, to its button, down to row a and to the button there. Sorting by descending
  // name then moves a from second place to last, and Enter must still press its button.
  await userEvent.keyboard("{Tab}{Tab}{ArrowDown}{Tab}");
  view.setSort({ key: "name", dir: "desc" });
  await userEvent.keyboard("{Enter}");
  // With a's record gone, Enter must not press another row's button. Two more Tabs reach the
  // button after the table, which they could not if every row were a tab stop.
  view.setRows(ROWS.filter(({ name }) => name !== "a"));
  await userEvent.keyboard("{Enter}{Tab}{Tab}");
  expect([pressed, after.matches(":focus")]).toEqual([["a"], true]);
});

describe("widths", () => {
  const stored = () => JSON.parse(localStorage.getItem("widths") ?? "null");
  const handle = () => one(".tv-col-resize");

  test("a drag stays within the bounds, is stored at its end, and sorts nothing", async () => {
    const { view, record } = table({ widthsStorageKey: "widths" });
    const resizes = record("column-resize");
    const pointer = await grab(handle());
    await pointer.moveBy(250);
    // 200 + 250 is cut to the column's maximum of 300. During the drag the width is only shown:
    // nothing is stored and no event is sent.
    expect([box(header("name")).width, stored(), resizes]).toEqual([300, null, []]);
    // Released over the header cell, and not over the handle.
    await pointer.moveBy(-185);
    await pointer.release();
    // Measured from where the drag began, 200 - 185 gives 15, which is raised to the least width
    // of 40. The release also ends over the header cell, where a click would sort if it got
    // through.
    expect([stored(), resizes]).toEqual([{ name: 40 }, [{ key: "name", width: 40 }]]);
    expect([view.getSort(), all(".tv-col-resizing, .is-dragging")]).toEqual([null, []]);

    await userEvent.dblClick(handle());
    expect(resizes.at(-1)).toEqual({ key: "name", width: null, reset: true });
    expect([box(header("name")).width, stored(), view.getSort()]).toEqual([200, {}, null]);
  });

  test("a drag to the left narrows a column that the table has stretched", async () => {
    table({ columns: ["name", "size"].map((key) => ({ key, width: 100 })) });
    const pointer = await grab(handle());
    await pointer.moveBy(-10);
    await pointer.release();
    // The table stretches both columns beyond their 100 pixels, and "name" begins at about 294.
    // The drag must start from that drawn width, giving 284, and not from 100, which would give
    // 90.
    expect(box(header("name")).width).toBeCloseTo(284, 0);
  });

  test("a column without a width keeps some room, however much the others take", () => {
    const { view } = table({
      columns: [{ key: "name" }, { key: "size" }, { key: "x", width: "20%" }],
    });
    view.setColumnWidth("size", 1000);
    // A precision of -1 accepts anything less than 5 pixels away from 40.
    expect(box(header("name")).width).toBeCloseTo(40, -1);
  });

  test("stored widths are taken as they are, and those of other columns kept", () => {
    // The 500 stays although the column's maximum is 300. The text "90" and the 0 are not usable
    // widths, while "old" is kept although this table has no such column.
    localStorage.setItem("widths", JSON.stringify({ name: 500, size: "90", old: 70, none: 0 }));
    const { view } = table({ widthsStorageKey: "widths" });
    expect(box(header("name")).width).toBe(500);
    view.setColumnWidth("size", 1);
    view.setColumnWidth("none", 100);
    expect(stored()).toEqual({ name: 500, old: 70, size: 40 });
    view.resetColumnWidths();
    expect(stored()).toEqual({});
  });

  test("storage that fails, and an end in mid-drag, leave nothing broken", async () => {
    localStorage.setItem("widths", "{");
    const { view } = table({ widthsStorageKey: "widths" });
    // Reading has already met broken JSON, and now writing fails too. The new width must still
    // apply to the view itself.
    vi.spyOn(Storage.prototype, "setItem").mockImplementation(fail);
    view.setColumnWidth("name", 120);
    expect(view.getColumnWidths()).toEqual({ name: 120 });
    const pointer = await grab(handle());
    view.destroy();
    expect(all(".tv-col-resizing")).toEqual([]);
    await pointer.release();
  });
});

describe("the expansion", () => {
  test("follows its row with the focus in it, and goes silently with it", async () => {
    const { view, record } = table({ selectable: "multi" });
    const [clicks, collapses] = [record("row-click"), record("row-collapsed")];
    const onblur = vi.fn();
    const input = h("input", { onblur });
    view.expandRow(ODD, input);
    await click(".tv-expansion-cell input");
    view.setSort({ key: "size", dir: "asc" });
    view.setColumnVisibility("size", false);
    // The input has the focus, so the space and the arrow belong to it and must neither select a
    // row nor move the focus.
    await userEvent.keyboard("a b{ArrowUp}");
    // The odd key appears twice because the expansion's own row carries the key of the row above
    // it.
    expect(keys(".tv-tbody tr")).toEqual(["c", ODD, ODD, "a", "b"]);
    expect([input.value, input.closest("td")?.colSpan, clicks]).toEqual(["a b", 1, []]);
    expect(onblur).not.toHaveBeenCalled();
    view.setRows(ROWS.slice(0, 2));
    expect([view.getExpandedKey(), input.isConnected, collapses]).toEqual([null, false, []]);
  });

  test("is one at a time, and only for a row that is shown", () => {
    const { view } = table({ rowKey: undefined });
    const events: string[] = [];
    view.on("row-expanded", ({ key }) => events.push(`+${key}`));
    view.on("row-collapsed", ({ key }) => events.push(`-${key}`));
    const results = [0, "0", 1].map((key) => view.expandRow(key, h("p")));
    expect([results, view.collapseRow(0), view.isRowExpanded("1")]).toEqual([
      [true, false, true],
      false,
      true,
    ]);
    // Asking for row 9 first collapses row 1 and only then finds nothing to expand. That is where
    // the final "-1" event comes from, and why the following `collapseRow` has nothing left to do.
    expect([view.expandRow(9, h("p")), view.collapseRow()]).toEqual([false, false]);
    expect([events, all(".tv-expansion-row, .is-expanded")]).toEqual([
      ["+0", "-0", "+1", "-1"],
      [],
    ]);
  });
});

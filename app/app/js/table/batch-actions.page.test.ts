/*
 * Runs the batch actions on a real table in the browser, and compares the checked rows, the
 * emitted counts and the strip after clicks, sorting and row changes. The helper builds the parts
 * in the order they depend on each other: the batch first, since the view needs its column, then
 * `attach`, then the strip. Checks are looked up by a row's name, because a row's place on screen
 * differs from its default key.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { all, click, one, stage, texts } from "../ui/testing.ts";
import { type BatchOptions, createBatchActions } from "./batch-actions.ts";
import { createTableView } from "./table-view.ts";

interface Row {
  name: string;
}

/**
 * The order matters: by default b, c and a get the keys "0", "1" and "2", while the sorted table
 * shows a first.
 */
const [B, C, A] = [{ name: "b" }, { name: "c" }, { name: "a" }] as const;

/** The table shows a, b, c. */
function batchTable(options: BatchOptions<Row> = {}) {
  const batch = createBatchActions(options);
  const view = createTableView<Row>(stage(), {
    rows: [B, C, A],
    columns: [batch.selectionColumn(), { key: "name" }, { key: "other" }],
    defaultSort: { key: "name", dir: "asc" },
    selectable: "multi",
  });
  batch.attach(view);
  const { el: strip } = batch.mountStrip(view.el);
  // Gets one entry per event, so a test also sees when a change is told too often.
  const counts: number[] = [];
  batch.on("selection-change", ({ count }) => counts.push(count));
  return { batch, view, strip, counts };
}

const boxOf = (name: string) =>
  one(".tv-td", name).parentElement?.querySelector("input") as Element;
const checked = () => texts(".tv-tr:has(:checked)");
const headerBox = () => one<HTMLInputElement>(".tv-ba-cb-head input");

test("an action gets the rows that are checked, however the table is sorted", async () => {
  const run = vi.fn();
  const actions = [
    { id: "keep", label: "Keep", run, clearAfter: false },
    { id: "do", label: "Do", run },
  ];
  const { view, strip, counts } = batchTable({ actions });
  await userEvent.click(boxOf("a"));
  view.setSort({ key: "name", dir: "desc" });
  await userEvent.click(boxOf("c"));
  expect([checked(), texts(".tv-ba-count")]).toEqual([["c", "a"], ["2 selected"]]);
  await click(".tv-ba-btn", "Keep");
  await click(".tv-ba-btn", "Do");
  // Both runs get the rows in `getRows()` order, not in the order of the clicks (a, then c) or of
  // the screen.
  expect(run.mock.calls).toEqual([[[C, A]], [[C, A]]]);
  expect([counts, checked(), strip.hidden]).toEqual([[1, 2, 0], [], true]);
});

test("a position is dropped when another record comes to stand there", () => {
  const { batch, view, counts } = batchTable();
  batch.selectAllInView();
  view.setRows([B, A, C, { name: "d" }]);
  // Position 0 still holds b. Positions 1 and 2 swapped their rows, so both keys go, in a single
  // event: 3, then 1.
  expect([batch.getSelectedKeys(), checked(), counts]).toEqual([["0"], ["b"], [3, 1]]);
  // The unknown row stands at index 0 of this list, but must not pass for the checked key "0".
  expect(batch.getSelectedRows([{ name: "not the view's" }, B])).toEqual([B]);
  expect(all(".tv-tr input").map((box) => box.dataset.rowKey)).toEqual(["1", "0", "2", "3"]);
});

test("a key of the row's own stays for as long as a row has it", () => {
  const { batch, view, counts } = batchTable({ rowKey: ({ name }) => name });
  batch.selectAllInView();
  // New objects with the same keys drop nothing and emit nothing, so the counts go straight from 3
  // to 1.
  view.setRows([{ ...A }, { ...B }, { ...C }]);
  view.setRows([{ ...C }]);
  expect([batch.getSelectedRows(), checked(), counts]).toEqual([[C], ["c"], [3, 1]]);
});

test("the header's box tells of all, some or none, and is there after every redrawing", async () => {
  const { view } = batchTable();
  const state = () => [headerBox().checked, headerBox().indeterminate];
  await userEvent.click(boxOf("a"));
  view.setColumnVisibility("other", false);
  expect(state()).toEqual([false, true]);
  view.setSort(null);
  headerBox().focus();
  await userEvent.keyboard(" ");
  expect([state(), checked()]).toEqual([
    [true, false],
    ["b", "c", "a"],
  ]);
  await userEvent.click(headerBox());
  expect([state(), checked()]).toEqual([[false, false], []]);
  view.setRows([]);
  // With no rows there is nothing to check, so the box must fall back to unchecked after the
  // click.
  await userEvent.click(headerBox());
  expect(state()).toEqual([false, false]);
});

test("clicks on a box, two quick ones too, are not the row's", async () => {
  const { view, counts } = batchTable();
  const onRow = vi.fn();
  for (const event of ["row-click", "row-activate"] as const) view.on(event, onRow);
  await userEvent.dblClick(boxOf("a"));
  // The double click checks and unchecks the box, hence 1 and 0, and leaves the table's own
  // selection empty.
  expect([counts, onRow.mock.calls, view.getSelectedKeys()]).toEqual([[1, 0], [], []]);
});

/*
 * Drives the column picker with mouse and keyboard against a real table, and reads the result from
 * the header cells, the view and local storage. The helper's three columns cover the cases: a
 * cannot be hidden, b is shown and c starts hidden. Each call builds a new table with the same
 * storage key, which is how a remembered choice is tested.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { all, box, click, one, stage, texts, untilTheEnd } from "../ui/testing.ts";
import { type ColumnPickerOptions, createColumnPicker } from "./column-picker.ts";
import { createTableView } from "./table-view.ts";

function picker(options: Partial<ColumnPickerOptions> = {}) {
  const host = stage("margin-top: 50px");
  const columns = [
    { key: "a", hideable: false },
    { key: "b" },
    { key: "c", hidden: true, icon: "tag" },
  ];
  const view = createTableView(host, { columns });
  const made = createColumnPicker(host, { view, storageKey: "columns", ...options });
  return { view, picker: untilTheEnd(made), popup: one(".tv-cp-popup") };
}

test("a toggle shows at once, is stored for every column, and holds for the next table", async () => {
  // The text "false" is not a boolean, so b stays shown, and `old` names no column. The next write
  // drops that entry.
  localStorage.setItem("columns", JSON.stringify({ b: "false", old: true }));
  const first = picker();
  await click(".tv-cp-trigger");
  expect(texts(".tv-cp-row[aria-checked=true]")).toEqual(["b"]);
  await click(".tv-cp-row", "b");
  await click(".tv-cp-row", "c");
  expect([texts(".tv-th"), first.popup.hidden]).toEqual([["a", "c"], false]);
  expect(localStorage.getItem("columns")).toBe('{"a":true,"b":false,"c":true}');
  expect(picker().view.getColumnVisibility()).toEqual({ a: true, b: false, c: true });
});

test("works with the keyboard, and Escape gives the focus back", async () => {
  const { view, popup } = picker({ icon: "columns-3", chromeless: true });
  // Without a caret or slot around it, the icon is a direct child of the button.
  const trigger = one(".quib-icon-btn:has(> svg)");
  trigger.focus();
  await userEvent.keyboard("{Enter}{ArrowDown}{ArrowDown} ");
  expect([view.getColumnVisibility().c, trigger.ariaExpanded]).toEqual([true, "true"]);
  await userEvent.keyboard("{Escape}");
  expect([popup.hidden, trigger.ariaExpanded, document.activeElement]).toEqual([
    true,
    "false",
    trigger,
  ]);
});

test("a header's click opens it there, within the window; with Alt it sorts", async () => {
  const { view, popup, picker: made } = picker({ autoOpenOnHeaderClick: true });
  // This pushes b's header close to the right edge, where a list aligned with the cell would run
  // out of the window.
  view.setColumnWidth("a", window.innerWidth - 60);
  await click(".tv-th", "b");
  const top = Math.round(box(one(".tv-th")).bottom + 4);
  expect(box(popup)).toMatchObject({ top, left: window.innerWidth - 208 });
  await click(".tv-th", "a");
  // Clicking another header moves the open list there, and the click does not reach sorting.
  expect([box(popup).left, view.getSort()]).toEqual([4, null]);
  await userEvent.click(one(".tv-th"), { modifiers: ["Alt"] });
  expect([view.getSort()?.key, popup.hidden, popup.parentElement]).toEqual(["a", true, made.el]);

  made.openAt(one(".tv-th"));
  made.destroy();
  // Once the picker is destroyed, a plain click sorts again.
  await click(".tv-th", "b");
  expect([all(".tv-cp-popup"), view.getSort()?.key]).toEqual([[], "b"]);
});

/*
 * Types real keys at a table of 70 rows and checks where the cursor lands and which rows are
 * opened or selected. The cursor and the selection live in modules and outlast a test, so both are
 * reset before each one. The later tests cover who owns a key: a focused button, a text field, an
 * open menu or another section goes before the table.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { all, one } from "#js/ui/testing.ts";
import { clearSelection, selectAll } from "../../actions/selection.ts";
import { initSections, setSection } from "../../state/sections.ts";
import { row, showRows, state } from "../../testing.ts";
import { BatchEdit } from "../../tools/batch-edit.ts";
import { _kbClearSelection } from "./row-keys.ts";

beforeEach(async () => {
  localStorage.setItem("quib.section", "transactions");
  clearSelection();
  state.virtualScroll = true;
  // The ids fall from 70 to 1, so the row at index n has the id 70 - n, and moving down lowers the
  // id.
  await showRows(Array.from({ length: 70 }, (_, index) => row(70 - index)));
  initSections();
  _kbClearSelection();
  // A button that kept the focus from an earlier test would take Enter and Space for itself.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
});

const cursor = () => all("tr.kb-selected").map(({ dataset }) => Number(dataset.id));

test("the cursor moves over the rows, opens them and selects them", async () => {
  // Without a cursor there is no row to act on, so neither key does anything.
  await userEvent.keyboard("x{Enter}");
  expect([state.selectedIds.size, state.expandedRow]).toEqual([0, undefined]);
  // The first k goes from -1 to index 0, because the place is clamped. Two steps down reach index
  // 2, and the arrows cancel out: 70 - 2 is 68.
  await userEvent.keyboard("kjj{ArrowDown}{ArrowUp}");
  expect(cursor()).toEqual([68]);
  await userEvent.keyboard("{Enter}jx");
  expect([state.expandedRow, [...state.selectedIds]]).toEqual([68, [67]]);
  expect(all(".detail-row").length).toBe(1);

  await userEvent.keyboard("{Tab}");
  expect(document.activeElement).toBe(one('tr[data-id="67"] .row-check'));
  // The pair jk ends on the same row but takes the focus off its check mark. Shift+Tab goes to the
  // bar only while nothing is focused.
  await userEvent.keyboard("jk{Shift>}{Tab}{/Shift}");
  expect(document.activeElement?.id).toBe("bulkCategorize");
  // Escape works in two stages: the first clears the selection, and the second closes the details
  // and drops the cursor.
  await userEvent.keyboard("{Escape}");
  expect([state.selectedIds.size, state.expandedRow, cursor()]).toEqual([0, 68, [67]]);
  await userEvent.keyboard("{Escape}");
  expect([state.expandedRow, cursor(), all(".detail-row")]).toEqual([undefined, [], []]);
});

test("the cursor reaches rows that are loaded later", async () => {
  // Fifty steps from -1 end at index 49. Two more, once the rest is drawn, reach index 51, which
  // is row 19.
  await userEvent.keyboard("j".repeat(50));
  await expect.poll(() => all("tr[data-id]").length).toBe(70);
  await userEvent.keyboard("jjx");
  expect([...state.selectedIds]).toEqual([19]);
});

test("buttons, fields, menus and other sections keep their keys", async () => {
  await userEvent.keyboard("j");
  const onclick = vi.fn();
  const button = Object.assign(document.createElement("button"), { onclick });
  one("section[data-section=transactions]").append(button);
  button.focus();
  // The button takes both keys as clicks, so the row under the cursor stays closed.
  await userEvent.keyboard("{Enter} ");
  expect([onclick.mock.calls.length, state.expandedRow]).toEqual([2, undefined]);
  // Moving the cursor blurs the button, so this Enter opens row 69 instead.
  await userEvent.keyboard("j{Enter}");
  expect([onclick.mock.calls.length, state.expandedRow]).toEqual([2, 69]);
  // Closes row 69 and returns to row 70, where the checks below expect the cursor.
  await userEvent.keyboard("{Enter}k");
  button.remove();

  const field = document.createElement("input");
  one("section[data-section=transactions]").append(field);
  field.focus();
  await userEvent.keyboard("jx");
  expect([field.value, cursor(), state.selectedIds.size]).toEqual(["jx", [70], 0]);
  field.remove();

  // In the middle of the row, the press would focus one of its buttons.
  await userEvent.click(one('tr[data-id="69"] .date-cell'), { button: "right" });
  await userEvent.keyboard("{ArrowDown}x{Escape}");
  expect([cursor(), state.selectedIds.size]).toEqual([[70], 0]);

  setSection("bills");
  await userEvent.keyboard("jx{Enter}");
  setSection("transactions");
  expect([cursor(), state.selectedIds.size, state.expandedRow]).toEqual([[70], 0, undefined]);
});

test("E opens the batch editor, but not as part of a shortcut", async () => {
  const open = vi.spyOn(BatchEdit, "open").mockReturnValue();
  onTestFinished(() => open.mockRestore());
  await userEvent.keyboard("e");
  selectAll();
  // Rows are selected by now, so only the modifier keys can be what holds the editor back.
  await userEvent.keyboard("{Control>}e{/Control}{Alt>}e{/Alt}");
  expect(open).not.toHaveBeenCalled();
  await userEvent.keyboard("{Shift>}E{/Shift}");
  expect(open).toHaveBeenCalledOnce();
});

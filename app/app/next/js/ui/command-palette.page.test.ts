/*
 * Checks the palette as the keyboard and the mouse use it: which rows a query leaves, how headings
 * fall between them, and what happens around the run of a command. `fail` stands in for commands
 * that should not run, or whose failure is itself the point.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { all, click, fail, loggedErrors, one, stage, texts, untilTheEnd } from "#js/ui/testing.ts";
import { openCommandPalette, type PaletteCommand } from "./command-palette.ts";
import { openModal } from "./modal.ts";

const open = (commands?: PaletteCommand[]) => untilTheEnd(openCommandPalette({ commands }));
const labels = () => texts(".palette__label");
const type = (text: string) => userEvent.fill(one(".palette input"), text);

test("shows twelve at first and twenty of those that match, by their search text if they have one", async () => {
  const many = Array.from({ length: 30 }, (_, index) => ({ label: `Row ${index}`, run: fail }));
  open([...many, { group: "Theme", label: "Switch to <Dark>", search: "theme dark", run: fail }]);
  expect(labels()).toHaveLength(12);
  // This matches 30 rows, of which 20 are shown.
  await type("row");
  expect(labels()).toHaveLength(20);
  await type("  DARK ");
  expect([labels(), texts("mark")]).toEqual([["Switch to <Dark>"], ["Dark"]]);
  // The match is in `search` and not in the label, so the row is found but nothing in it is
  // marked.
  await type("theme");
  expect([labels().length, texts("mark")]).toEqual([1, []]);
  // Once a command has a search text, its label is no longer searched.
  await type("switch");
  await userEvent.keyboard("{Enter}");
  expect(texts(".palette .search-list")).toEqual(["No matches."]);
});

test("a group has a heading each time it begins, and a glyph for rows without their own", () => {
  open(["Go", "Go", "Txn", "Go", "Other"].map((group) => ({ group, label: "a", run: fail })));
  expect(texts(".palette__group")).toEqual(["Go", "Txn", "Go", "Other"]);
  // Three dividers for four headings, because none stands above the first. "Other" has no glyph of
  // its own and still gets one.
  expect([all(".palette__divider").length, all(".palette svg").length]).toEqual([3, 5]);
});

test("the arrows stop at the ends, and Enter runs the command after the palette has gone", async () => {
  const seen: string[] = [];
  const command = (label: string) => ({ label, run: () => seen.push(label + labels().length) });
  open(["a", "b", "c"].map(command));
  // From a: up stays on a, then b, c, still c, and back to b. The 0 in "b0" is the number of
  // labels left on the page when the command ran.
  await userEvent.keyboard("{ArrowUp}{ArrowDown}{ArrowDown}{ArrowDown}{ArrowUp}{Enter}");
  expect(seen).toEqual(["b0"]);
});

test("a second takes the place of the first, a failure is logged, and Escape spares a dialog", async () => {
  stage();
  const errors = loggedErrors();
  const onClose = vi.fn();
  untilTheEnd(openModal({ onClose }));
  open([{ label: "Old", run: fail }]);
  open([{ label: "New", run: fail }]);
  expect(labels()).toEqual(["New"]);
  await click(".palette__label", "New");
  open();
  await userEvent.keyboard("{Escape}");
  expect([all(".palette"), errors, onClose.mock.calls]).toEqual([[], ["[cmd] run failed"], []]);
});

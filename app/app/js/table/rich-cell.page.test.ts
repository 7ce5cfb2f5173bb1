/*
 * Tests the rich cell and the small icon as rendered by a browser, because image failures, text
 * cut by width, hover styles and double clicks need real layout and events. The last test puts a
 * cell in a table to check that its button and the row's handlers stay apart.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { h } from "../lib/dom.ts";
import { all, box, fail, loggedErrors, one, stage, texts } from "../ui/testing.ts";
import { createInCellIcon, createRichCell } from "./rich-cell.ts";
import { createTableView } from "./table-view.ts";

test("a letter stands where there is no image, or it does not load", async () => {
  const src = "data:image/png,broken";
  stage().append(
    createRichCell({ leading: { src, fallback: " costco" }, primary: "x" }),
    createRichCell({ leading: {}, primary: "🍕 place" }),
    createRichCell({ leading: { fallback: " " } }),
    createRichCell({ primary: "no tile" }),
    createInCellIcon({ src, label: h("b", {}, "visa") }),
  );
  // The expected letters follow the order of the cells: " costco" is trimmed and capitalised, the
  // emoji stays whole, a blank fallback gives "?", and the icon reads "visa" from inside its
  // element. The cell without a logo adds nothing.
  const letters = () => texts(".tv-rich__leading--fallback, .tv-in-cell-icon__fallback");
  // Polls because a broken image reports its failure only some time after it is inserted.
  await expect.poll(letters).toEqual(["C", "🍕", "?", "V"]);
  expect(all("img")).toEqual([]);
});

test("its lines are text, cut to the cell, and left out where they are empty", () => {
  const primary = `<b>${"long".repeat(100)}`;
  const cell = createRichCell({
    primary,
    secondary: "",
    subscript: ["a", h("i", {}, "b")],
    status: true,
  });
  stage("width: 200px").append(cell);
  // The tag in the text shows up literally, the empty second line has no element, and the
  // subscript parts are joined by a dot.
  expect(texts(".tv-rich__text > *")).toEqual([primary, "a · b"]);
  expect([box(one(".tv-rich__primary")).right, one(".tv-rich__status").ariaLabel]).toEqual([
    200,
    "Needs review",
  ]);
});

test("an action shows under the pointer, and its clicks never reach the row", async () => {
  const errors = loggedErrors();
  const format = () => createRichCell({ primary: "x", actions: [{ title: "Do", onClick: fail }] });
  const view = createTableView(stage("margin-top: 200px"), {
    rows: [{}],
    columns: [{ key: "a", format }],
  });
  const onRow = vi.fn();
  view.on("row-click", onRow);
  view.on("row-activate", onRow);
  expect(getComputedStyle(one(".tv-rich__actions")).opacity).toBe("0");
  await userEvent.hover(one(".tv-tr"));
  await userEvent.dblClick(one(".tv-rich__action"));
  // A double click contains two clicks, so the throwing handler runs and is logged twice.
  expect(errors).toEqual(["[rich-cell] action threw", "[rich-cell] action threw"]);
  expect(onRow).not.toHaveBeenCalled();
});

/*
 * Drives the picker in a real browser against the app's own category tree, from typing in its
 * field to the choice that reaches `onSelect`. The tests share `open`, which puts the focus on an
 * anchor button first, so that they can see where the focus goes when the picker closes. Positions
 * are measured in pixels and so depend on the size of the test window.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { CAT_TREE } from "#js/classify/category-tree.ts";
import { button } from "#js/lib/dom.ts";
import { pointAnchor } from "#js/lib/popover.ts";
import { all, box, click, one, stage, texts, untilTheEnd } from "#js/ui/testing.ts";
import { type CatPickerOptions, openCatPicker } from "./cat-picker.ts";

function open(options: Partial<CatPickerOptions> = {}) {
  const anchor = stage().appendChild(button({}, "Anchor"));
  const onSelect = vi.fn();
  anchor.focus();
  untilTheEnd(openCatPicker({ tree: CAT_TREE, anchor, onSelect, ...options }));
  return { anchor, chosen: onSelect.mock.calls };
}

const type = (text: string) => userEvent.fill(one(".cat-picker input"), text);
const rows = () => texts(".cat-picker [role=option]");
const active = () => one(".cat-picker .is-active");

test("finds subcategories through their category, and begins at the current one where it is shown", async () => {
  const { chosen, anchor } = open({ current: { cat: "Taxes", sub: "State" } });
  expect(active().textContent).toBe("Taxes›State");
  // The current row lies far down the list, so this holds only if opening has scrolled it into
  // view.
  expect(box(active()).bottom).toBeLessThan(box(one(".cat-picker")).bottom);
  await type(" PETS");
  expect(rows()).toEqual(["Pets", "Pets›Food/Supplies", "Pets›Veterinary"]);
  // No search text contains "pets x", so Enter has no row to choose and `chosen` must stay empty.
  await type("pets x");
  await userEvent.keyboard("{Enter}");
  expect(texts(".cat-picker .search-list")).toEqual(["No matches"]);
  // The category and the subcategory are searched as one text: "pets veterinary" contains "pets
  // v", "pets food/supplies" does not.
  await type("pets v");
  await userEvent.keyboard("{Enter}");
  expect([chosen, document.activeElement]).toEqual([
    [[{ cat: "Pets", sub: "Veterinary" }]],
    anchor,
  ]);
});

test("a category's own row names the subcategory without a value, so that it is cleared", async () => {
  const first = open();
  const second = open();
  await click("[role=option]", "Dining");
  // Opening the second picker closed the first, which reports nothing. `toStrictEqual` also
  // demands that the key `sub` is there, which `toEqual` would not.
  expect([first.chosen, second.chosen]).toStrictEqual([[], [[{ cat: "Dining", sub: undefined }]]]);
});

test("a press beside it closes it, and one on its anchor does not", async () => {
  const { anchor } = open();
  await userEvent.click(anchor);
  expect(all(".cat-picker")).toHaveLength(1);
  await userEvent.click(document.body, { position: { x: 900, y: 600 } });
  expect(all(".cat-picker")).toEqual([]);
});

test("in the window's corner it stands above its anchor, and stays there as it gets shorter", async () => {
  open({ anchor: pointAnchor(990, 690) });
  // The bottom is the point's 690 less the gap of 4. The shorter list must keep this bottom edge
  // and the width.
  const place = { right: 992, bottom: 686, width: box(one(".cat-picker")).width };
  expect(box(one(".cat-picker")).toJSON()).toMatchObject({ ...place, height: 360 });
  await type("taxes");
  expect(box(one(".cat-picker")).toJSON()).toMatchObject(place);
});

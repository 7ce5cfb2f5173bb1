/*
 * Drives the one shared panel `#quibPicker` with real keyboard and pointer input, then checks what
 * the callbacks receive, where the focus goes and where the panel is placed. Before each test a
 * new trigger is put on the stage and focused, because closing the panel hands the focus back to
 * it. The panel and its current use live in the picker's module and outlast a test, so each test
 * ends with the panel closed, by a choice, by Apply or by `close()`.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import { button } from "#js/lib/dom.ts";
import { MARKUP } from "#js/odd-rows.ts";
import { all, box, click, one, seriousAxeFindings, stage, texts } from "#js/ui/testing.ts";
import { picker } from "./picker.ts";

const node = (label: string, ...subs: string[]): CategoryTreeNode => ({
  label,
  color: "#f97316",
  expanded: false,
  subs: subs.map((sub) => ({ label: sub, sel: true })),
});
/**
 * The markup stands in for a label, so that a label inserted as HTML instead of text would show up
 * in the `.injected` check.
 */
const TREE = [node("Dining", "Coffee", "Pizza"), node(MARKUP), node("Pets", "Food")];

const press = (keys: string) => userEvent.keyboard(keys);
/**
 * Filtering hides rows but leaves them in the document, so visibility has to be checked as well.
 */
const shown = () =>
  all("#quibPicker [data-key]")
    .filter((row) => row.checkVisibility())
    .map((row) => row.textContent);

let trigger: HTMLElement;
beforeEach(() => {
  trigger = stage().appendChild(button({}, "Choose"));
  trigger.focus();
});

test("one category is found and chosen with the keyboard alone", async () => {
  // The check runs inside the callback: the picker closes and gives the focus back before it calls
  // `onSelect`.
  const onSelect = vi.fn(() => expect(document.activeElement).toBe(trigger));
  const current = { cat: "Dining", sub: "Pizza" };
  const open = () => picker.open({ mode: "category", trigger, tree: TREE, current, onSelect });
  open();
  expect(texts("#quibPicker header")).toEqual(["Category"]);
  expect(shown()).toEqual(["Dining", "Coffee", "Pizza", MARKUP, "Pets", "Food"]);
  expect(texts("#quibPicker [aria-current]")).toEqual(["Pizza"]);
  expect([all(".injected"), await seriousAxeFindings()]).toEqual([[], []]);
  await press("O");
  expect(shown()).toEqual(["Coffee", MARKUP, "Food"]);
  // The field now holds "Oo", which leaves Food alone, and Tab goes from the field past the hidden
  // rows to it.
  await press("o{Tab}");
  expect(shown()).toEqual(["Food"]);
  await press("{Enter}");
  expect([onSelect.mock.calls, picker.isOpen()]).toEqual([[[{ cat: "Pets", sub: "Food" }]], false]);

  open();
  await press("nothing");
  expect([shown(), one(".quib-picker__none").checkVisibility()]).toEqual([[], true]);
  await press("{Escape}");
  expect([picker.isOpen(), document.activeElement]).toEqual([false, trigger]);
  open();
  await click("#quibPicker [data-key]", "Dining");
  expect(onSelect).toHaveBeenLastCalledWith({ cat: "Dining", sub: "" });
});

test("the second half of a double click does not press what the panel had covered", async () => {
  const covered = vi.fn();
  trigger.parentElement?.addEventListener("click", covered);
  // The tall trigger and the panel moved to its top make the two overlap, so the second click of
  // the pair would land on the trigger once the first has closed the panel.
  trigger.style.height = "400px";
  picker.open({ mode: "list", trigger, items: ["a", "b"], onSelect() {} });
  one("#quibPicker").style.top = "8px";
  await userEvent.dblClick(one("#quibPicker [data-key=b]"));
  expect([picker.isOpen(), covered.mock.calls.length]).toEqual([false, 0]);
  // A later, separate click has to get through again.
  await userEvent.click(trigger);
  expect(covered).toHaveBeenCalledOnce();
});

test("several values are chosen, and are handed over only by Apply", async () => {
  const onApply = vi.fn();
  const items = ["a", "b", "constructor"];
  const open = () =>
    picker.open({ mode: "list", multi: true, trigger, items, selected: ["a"], onApply });
  trigger.addEventListener("click", open);
  await userEvent.click(trigger);
  await click("#quibPicker [data-key]", "b");
  // Opening again starts from `selected`, so the tick on "b" is dropped.
  await userEvent.click(trigger);
  expect(texts("#quibPicker [aria-checked=true]")).toEqual(["a"]);
  expect(await seriousAxeFindings()).toEqual([]);
  await userEvent.click(document.body);
  expect([picker.isOpen(), onApply.mock.calls]).toEqual([false, []]);

  open();
  // Space unticks "a", two tabs pass "b", and Enter ticks "constructor", which leaves one key.
  await press("{Tab} {Tab}{Tab}{Enter}");
  expect(texts("#quibPicker footer span")).toEqual(["1 selected"]);
  await click("#quibPicker button", "Apply");
  expect(onApply.mock.calls).toEqual([[new Set(["constructor"])]]);
});

test("a list offers none as well, unless several can be chosen", async () => {
  const onSelect = vi.fn();
  picker.open({ mode: "list", trigger, items: ["a"], onSelect });
  expect([shown(), texts("#quibPicker [aria-current]")]).toEqual([["— none —", "a"], ["— none —"]]);
  // The row for none has the key "", which is what `onSelect` receives.
  await press("none{Tab}{Enter}");
  expect(onSelect.mock.calls).toEqual([[""]]);
  picker.open({ mode: "list", multi: true, trigger, items: [], selected: [], onApply: onSelect });
  expect(one(".quib-picker__none").checkVisibility()).toBe(true);
  picker.close();
});

test("texts are typed, each once, and the last one need not be entered", async () => {
  const onApply = vi.fn();
  picker.open({ mode: "text", trigger, title: "text", textValues: ["x", "A"], onApply });
  // " a " is trimmed and added at the comma, "A" is already there, the comma after it finds an
  // empty field, and "last" stays in the field until Apply adds it.
  await press(" a ,A{Enter},b{Enter}last");
  expect(texts("#quibPicker .quib-chip > span")).toEqual(["x", "A", "a", "b"]);
  expect(await seriousAxeFindings()).toEqual([]);
  await click("#quibPicker [aria-label='Remove x']");
  expect(document.activeElement).toBe(one("#quibPickerTextInput"));
  await click("#quibPicker button", "Apply");
  expect(onApply.mock.calls).toEqual([[["A", "a", "b", "last"]]]);
});

test.each([
  ["0px", "0px", { x: 8, y: 24 }],
  ["100%", "calc(100vh - 20px)", { x: innerWidth - 260, y: innerHeight - 340 }],
])("keeps inside the window, under a trigger at %s %s", (left, top, place) => {
  trigger.style.cssText = `position: fixed; height: 20px; left: ${left}; top: ${top}`;
  picker.open({ mode: "list", trigger, items: [], onSelect() {} });
  expect(box(one("#quibPicker"))).toMatchObject(place);
  picker.close();
});

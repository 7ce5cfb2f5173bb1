/*
 * Drives the search field in a real browser page with key presses, clicks and changes of focus.
 * The tests build it through `search`, which mounts it on a stage and logs its callbacks in one
 * array, so that their order is compared too. The last test repeats the same steps in each initial
 * mode to show what collapses the field.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { button } from "../lib/dom.ts";
import { createSearchInput, type SearchInputOptions } from "./search-input.ts";
import {
  all,
  box,
  click,
  expectGone,
  fail,
  loggedErrors,
  one,
  stage,
  texts,
  untilTheEnd,
} from "./testing.ts";

/**
 * The empty section and the item without a value give no rows, so the tests see two suggestions
 * under one heading.
 */
const getDropdownItems = () => [
  { section: "Empty", items: [] },
  {
    section: "Recent",
    items: [{ value: "rent", hint: "last" }, {}, { value: "tea", label: "Tea" }],
  },
];

/**
 * `options` is spread last, so a test can replace a logging callback. The button stands before the
 * field to take the focus away and to give Tab a starting point.
 */
function search(options: SearchInputOptions = {}) {
  const told: string[] = [];
  const host = stage("padding: 20px");
  const before = host.appendChild(button({}, "Before"));
  const made = createSearchInput(host, {
    onInput: (value) => told.push(value),
    onClear: () => told.push("clear"),
    onEnter: (value) => told.push(`enter ${value}`),
    ...options,
  });
  return { ...untilTheEnd(made), told, before };
}

test("tells of every change; the clear button keeps the focus, and Escape leaves", async () => {
  const { input, told, setValue, focus } = search();
  let nativeEvents = 0;
  input.addEventListener("input", () => nativeEvents++);
  focus();
  await userEvent.keyboard("a{Enter}");
  await click(".quib-search-clear");
  expect([input.matches(":focus"), one(".quib-search-clear").checkVisibility()]).toEqual([
    true,
    false,
  ]);
  setValue(5);
  await userEvent.keyboard("{Escape}");
  // Escape sets the text and calls `tellInput` directly, without dispatching an event. So
  // `onInput` is told four values (a, empty, 5, empty), while the listener counts three events.
  expect(told).toEqual(["a", "enter a", "", "clear", "5", "", "clear"]);
  expect([nativeEvents, input.matches(":focus")]).toEqual([3, false]);
});

test("suggestions show under the empty field, and the keys go round them", async () => {
  const { el, input, told, focus, isDropdownOpen } = search({ getDropdownItems });
  focus();
  expect(texts(".quib-search-dropdown > *")).toEqual(["Recent", "rentlast", "Tea"]);
  expect(box(one(".quib-search-dropdown")).top).toBeCloseTo(box(el).bottom + 4, 0);
  await userEvent.keyboard("{Enter}{ArrowUp}{ArrowDown}");
  expect(texts(`#${input.getAttribute("aria-activedescendant")}.is-highlighted`)).toEqual([
    "rentlast",
  ]);
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect([told, isDropdownOpen()]).toEqual([["enter ", "tea"], false]);
  // Suggestions open on gaining the focus or through `openDropdown`. Emptying a field that already
  // has the focus opens nothing.
  await userEvent.clear(input);
  expect(isDropdownOpen()).toBe(false);
});

test("a press picks a suggestion; Escape, leaving and the end close them", async () => {
  const { input, before, focus, setValue, openDropdown, destroy } = search({ getDropdownItems });
  focus();
  await click("[data-value=rent]");
  expect([input.value, input.matches(":focus")]).toEqual(["rent", true]);
  setValue(null);
  openDropdown();
  await userEvent.keyboard("{Escape}");
  expect([all(".quib-search-dropdown"), input.matches(":focus")]).toEqual([[], true]);
  openDropdown();
  before.focus();
  // Losing the focus closes the suggestions in a timeout, so the test has to wait here, whereas
  // `destroy` closes them at once.
  await expectGone(".quib-search-dropdown");
  focus();
  destroy();
  expect(all(".quib-search-dropdown")).toEqual([]);
});

test("the field works on where the suggestions fail", () => {
  const errors = loggedErrors();
  const { focus, isDropdownOpen } = search({ getDropdownItems: fail });
  focus();
  expect([errors, isDropdownOpen()]).toEqual([["[search-input] getDropdownItems threw"], false]);
});

test.each([
  ["auto", true, true],
  ["collapsed", false, true],
  ["expanded", false, false],
] as const)(
  "%s: collapsed when left empty %s, by Escape %s",
  async (initialMode, left, escaped) => {
    const { el, input, before, setCollapsed, isCollapsed } = search({ initialMode });
    setCollapsed(true);
    await expect.poll(() => box(el).width).toBe(24);
    await userEvent.click(el);
    expect([isCollapsed(), input.matches(":focus")]).toEqual([false, true]);
    before.focus();
    // Only "auto" sets the mark that makes an empty field collapse on blur. The Tab below then
    // expands the field if it is collapsed.
    expect(isCollapsed()).toBe(left);
    await userEvent.tab();
    expect([isCollapsed(), input.matches(":focus")]).toEqual([false, true]);
    await userEvent.keyboard("{Escape}");
    expect(isCollapsed()).toBe(escaped);
  },
);

/*
 * Drives the tooltip with made-up pointer events and a fake clock, so that each delay can be
 * checked to the millisecond. Every test builds two buttons whose ids have a text, puts them at
 * opposite edges of the stage and wires them. The tooltip element is shared by the tests, so its
 * visible class is taken off after each one.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { button } from "#js/lib/dom.ts";
import { stage } from "#js/ui/testing.ts";
import { _tipExpand, tooltip, wireTooltips } from "./tooltip.ts";

let controls: HTMLButtonElement[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  const host = stage("display: flex; justify-content: space-between; width: 100%");
  const control = (id: string) => button({ id, title: "A native tooltip" }, id);
  controls = ["dateBtn", "acctBtn"].map(control);
  host.append(...controls, tooltip);
  wireTooltips();
  onTestFinished(() => tooltip.classList.remove("visible"));
});

function point(index: number, type: "pointerenter" | "pointerleave" | "click"): void {
  controls[index]?.dispatchEvent(new PointerEvent(type));
}

const isVisible = () => tooltip.matches(".visible");

function shownTexts(): (string | null)[] {
  const parts = [...tooltip.children].filter((part) => part.checkVisibility());
  return parts.map(({ textContent }) => textContent);
}

test("the control that the pointer rests on is explained, within the window", () => {
  point(0, "pointerenter");
  vi.advanceTimersByTime(399);
  expect(isVisible()).toBe(false);
  vi.advanceTimersByTime(1);
  // Centred under a button at the left edge, the tooltip would begin outside the window, so it is
  // held at the margin of 8 pixels.
  expect([isVisible(), tooltip.style.left, controls[0]?.title]).toEqual([true, "8px", ""]);

  point(0, "pointerleave");
  // Entering the second button cancels the hide timer that leaving the first one started.
  point(1, "pointerenter");
  vi.advanceTimersByTime(400);
  expect(shownTexts()).toEqual(["Filter by bank account.", "More"]);
  expect(tooltip.getBoundingClientRect().right).toBe(innerWidth - 8);
  _tipExpand();
  expect(shownTexts()).toEqual([
    "Filter by bank account.",
    expect.stringContaining('Use "Select all" or "Clear"'),
  ]);
  point(1, "pointerleave");
  vi.advanceTimersByTime(200);
  expect(isVisible()).toBe(false);
});

test("a control that was hidden in the meantime is not explained", () => {
  point(0, "pointerenter");
  controls[0]?.remove();
  vi.advanceTimersByTime(400);
  expect(isVisible()).toBe(false);
});

test("a click silences the tooltip for a moment", () => {
  point(0, "pointerenter");
  vi.advanceTimersByTime(400);
  point(0, "click");
  expect(isVisible()).toBe(false);
  point(0, "pointerenter");
  // The timer of this visit fires 400 ms after the click, inside the 1500 ms of silence, and shows
  // nothing. The next visit starts at 1499 and fires at 1899, when the silence is over.
  vi.advanceTimersByTime(1499);
  expect(isVisible()).toBe(false);
  point(0, "pointerenter");
  vi.advanceTimersByTime(400);
  expect(isVisible()).toBe(true);
});

/*
 * Drives the page's tooltip with a real pointer and a faked clock, so its delays can be checked to
 * the millisecond. `target` places an element at a known position, `restOn` moves the pointer
 * there and advances the time, and `shown` reads the visible text. The tooltip module keeps its
 * timer, current target and emptied title between tests, so each test ends by hiding the tooltip.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { h, type Props } from "../lib/dom.ts";
import { all, box, grab, one, pointAt, stage, texts } from "./testing.ts";
import { hideTooltip, initTooltips } from "./tooltip.ts";

beforeEach(async () => {
  initTooltips();
  await pointAt(900, 600);
  // Only these two functions are faked; animation frames, which the fade-in uses, keep running.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(hideTooltip);

/** Creates a target of 40 by 20 pixels, with a child in its left half. */
function target(props: Props, left = 200, top = 200, host = stage()): HTMLElement {
  const style = `position: fixed; left: ${left}px; top: ${top}px; width: 40px; height: 20px`;
  return host.appendChild(
    h("div", { style, ...props }, h("div", { style: "width: 20px; height: 20px" })),
  );
}

/**
 * An offset below 20 hits the target's child, and one from 20 to 39 hits the target itself.
 */
async function restOn(element: Element, time = 1500, offset = 5): Promise<void> {
  await pointAt(box(element).x + offset, box(element).y + 5);
  vi.advanceTimersByTime(time);
}

const shown = () => texts(".quib-tooltip[aria-hidden=false]");

test("shows after a rest, over its target, and goes shortly after the pointer", async () => {
  const el = target({ "data-tip": "Palette", "data-tip-kbd": "⌘K" });
  await restOn(el, 1000);
  // Moving from the child to the bare half stays within the target and does not restart the delay:
  // 1000 + 499 is one millisecond short of 1500.
  await restOn(el, 499, 30);
  expect(shown()).toEqual([]);
  vi.advanceTimersByTime(1);
  expect([shown(), texts(".quib-tooltip__kbd")]).toEqual([["Palette⌘K"], ["⌘K"]]);
  const tip = box(one(".quib-tooltip"));
  // The target's centre is 200 + 20 = 220, and the tooltip ends 8px above its top at 200.
  expect([tip.x + tip.width / 2, tip.bottom].map(Math.round)).toEqual([220, 192]);
  await pointAt(900, 600);
  vi.advanceTimersByTime(79);
  expect(shown()).toHaveLength(1);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual([]);
});

test("in the window's corner it stands below its target, and inside", async () => {
  // There is no room above a target at 10, so the tooltip goes below it, at 10 + 20 + 8 = 38.
  // Centring would push it past the left edge, so it is held at the margin of 4.
  await restOn(target({ "data-tip": "A text that is wider than its target" }, 0, 10));
  expect(box(one(".quib-tooltip"))).toMatchObject({ left: 4, top: 38 });
});

test("a title is silenced meanwhile, and comes back unless it was changed", async () => {
  const [first, second] = [target({ title: "First" }), target({ title: "Second" }, 240)];
  await restOn(first);
  expect([shown(), first.title]).toEqual([["First"], ""]);
  // The targets touch, so entering the second replaces the timer that would have hidden the first
  // tooltip, which stays until its successor is due.
  await restOn(second, 1499);
  expect(shown()).toEqual(["First"]);
  vi.advanceTimersByTime(1);
  second.title = "Changed";
  hideTooltip();
  expect([first.title, second.title, all(".quib-tooltip").length]).toEqual(["First", "Changed", 1]);
});

// An empty title is passed over and the search climbs to the parent. An empty `data-tip` ends the
// search with nothing to show, and so does a disabled target.
test.each([
  [{ title: "" }, ["Around"]],
  [{ "data-tip": "" }, []],
  [{ "data-tip": "Off", "aria-disabled": "true" }, []],
])("inside another target, one with %j shows %j", async (props, tips) => {
  const around = stage().appendChild(h("div", { "data-tip": "Around" }));
  await restOn(target(props, 200, 200, around));
  expect(shown()).toEqual(tips);
});

// Removal sends the tooltip no event: the timer still runs out, and the tooltip then finds its
// target disconnected. The other actions cancel the timer.
test.each<[string, (el: Element) => unknown]>([
  ["a press", async (el) => (await grab(el)).release()],
  ["scrolling", (el) => el.dispatchEvent(new Event("scroll"))],
  ["Escape", () => document.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }))],
  ["another application", () => window.dispatchEvent(new Event("blur"))],
  ["the target's removal", (el) => el.remove()],
])("%s keeps it from showing", async (_, act) => {
  const el = target({ "data-tip": "Tip" });
  await restOn(el, 1000, 25);
  await act(el);
  vi.advanceTimersByTime(1500);
  expect(shown()).toEqual([]);
});

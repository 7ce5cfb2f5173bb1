/*
 * Runs popovers in a browser page and checks where they land, what closes them and where the focus
 * goes. `popoverAt` sets up the reusable kind, `openOnce` the kind built for a single showing.
 * Both register a cleanup that closes the popover, because open overlays share one stack and a
 * leftover would still take Escape in a later test. The expected coordinates assume a viewport of
 * 1000 by 700 pixels.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { button, h } from "./dom.ts";
import {
  createPopover,
  type OpenPopoverOptions,
  openPopover,
  type Placement,
  pointAnchor,
} from "./popover.ts";

/** Creates a popover 200px wide. Its trigger is 40px wide and its bottom edge is at 120px. */
function popoverAt(left: number, align: Placement["align"] = "left") {
  const place = `position: absolute; top: 100px; left: ${left}px; width: 40px; height: 20px`;
  // `popover` is declared further down, which works because the handler runs only on a click.
  const trigger = button({ style: place, onclick: () => popover.toggle() }, "Open");
  // Placement writes `--at-top` and `--at-left`, and this style turns them into the position that
  // `corner` measures.
  const style = "width: 200px; top: var(--at-top); left: var(--at-left); translate: none";
  const el = h("div", { style }, button({}, "First"), button({}, "Last"));
  const onClose = vi.fn();
  const popover = createPopover(el, { trigger, placement: { align, variables: "--at" }, onClose });
  document.body.append(trigger);
  onTestFinished(() => {
    popover.destroy();
    trigger.remove();
    vi.useRealTimers();
  });
  const corner = () => [el.offsetLeft, el.offsetTop];
  return { trigger, el, popover, onClose, corner };
}

// The popover stays 8px from the window's sides: 50 - 200 = -150 becomes 8, and 950 becomes 1000 -
// 200 - 8 = 792. The top is 120 plus the gap of 6.
test.each([
  [300, "left", 300],
  [300, "right", 140],
  [10, "right", 8],
  [950, "left", 792],
] as const)("under a trigger at %i, aligned %s, it begins at %i", (left, align, start) => {
  const { popover, corner } = popoverAt(left, align);
  popover.open();
  expect(corner()).toEqual([start, 126]);
});

test("follows its anchor, and stays where it is when the anchor is no longer shown", async () => {
  const { trigger, popover, corner } = popoverAt(700);
  onTestFinished(() => page.viewport(1000, 700));
  popover.open();
  await page.viewport(800, 700);
  // Polls because the resize event may come after the viewport call has returned. The limit is now
  // 800 - 200 - 8 = 592.
  await expect.poll(corner).toEqual([592, 126]);
  trigger.style.top = "50px";
  // This event does not bubble, but the window listens in the capture phase, so the popover has
  // moved by the next line.
  trigger.dispatchEvent(new Event("scroll"));
  expect(corner()).toEqual([592, 76]);
  trigger.hidden = true;
  popover.place();
  expect(corner()).toEqual([592, 76]);
});

// If a press on the trigger counted as outside, it would close the popover and the click after it
// would open it again.
test("a press outside closes it, one inside does not, and one on the trigger only once", async () => {
  const { trigger, el, popover, onClose } = popoverAt(300);
  await userEvent.click(trigger);
  await userEvent.click(el);
  expect([popover.isOpen(), trigger.ariaExpanded]).toEqual([true, "true"]);
  await userEvent.click(trigger);
  expect([popover.isOpen(), trigger.ariaExpanded]).toEqual([false, "false"]);
  await userEvent.click(trigger);
  await userEvent.click(document.documentElement, { position: { x: 5, y: 5 } });
  popover.close();
  expect(onClose).toHaveBeenCalledTimes(2);
});

test("each Escape closes the last one opened, and the page finds it prevented", async () => {
  const [lower, upper] = [popoverAt(100), popoverAt(400)];
  const prevented: boolean[] = [];
  // Overlays handle the key in the capture phase, before this listener. The third Escape finds no
  // overlay left, hence the final false.
  const listener = (event: Event) => prevented.push(event.defaultPrevented);
  document.addEventListener("keydown", listener);
  onTestFinished(() => document.removeEventListener("keydown", listener));
  lower.popover.open();
  upper.popover.open();
  await userEvent.keyboard("{Escape}");
  expect([lower.popover.isOpen(), document.activeElement]).toEqual([true, upper.trigger]);
  await userEvent.keyboard("{Escape}{Escape}");
  expect([prevented, document.activeElement]).toEqual([[true, true, false], lower.trigger]);
});

test("Tab goes round it and its trigger, in both directions", async () => {
  const { popover } = popoverAt(100);
  // This button lies between "Open" and the popover in the DOM, so the browser's own Tab order
  // would stop at it.
  popoverAt(400).trigger.textContent = "Another";
  popover.open();
  const visited = [];
  for (const shift of [false, false, false, false, true, true]) {
    await userEvent.tab({ shift });
    visited.push(document.activeElement?.textContent);
  }
  expect(visited).toEqual(["First", "Last", "Open", "First", "Open", "Last"]);
});

test("it leaves the page once it has faded, unless it was opened again", () => {
  const { el, popover } = popoverAt(100);
  // Must come before `open`, so that the fade's frame and timeout use the fake clock.
  vi.useFakeTimers();
  popover.open();
  popover.close();
  vi.advanceTimersByTime(139);
  expect([el.isConnected, el.matches(".is-open")]).toEqual([true, false]);
  popover.open();
  vi.advanceTimersByTime(500);
  expect([el.isConnected, el.matches(".is-open")]).toEqual([true, true]);
  popover.close();
  vi.advanceTimersByTime(140);
  expect(el.isConnected).toBe(false);
});

/** Opens a popover of 200 by 100 pixels, from a button that has the focus. */
function openOnce(options: Partial<OpenPopoverOptions>) {
  const trigger = document.body.appendChild(button({}, "Open"));
  const el = h("div", { style: "width: 200px; height: 100px" }, button({}, "Only"));
  // Must come before `openPopover`, which notes the focus in order to return it on close.
  trigger.focus();
  const { close } = openPopover(el, { anchor: trigger, trigger, ...options });
  onTestFinished(() => {
    close();
    trigger.remove();
  });
  return { el, trigger };
}

// In the second case only 50 - 6 - 8 = 36px are free above, so the popover slides over the point
// to 8. In the last, "auto" flips it: 690 - 6 - 100 = 584.
test.each([
  ["above", "left", [300, 300], [300, 194]],
  ["above", "left", [990, 50], [792, 8]],
  ["below", "right", [300, 300], [100, 306]],
  ["below", "right", [20, 690], [8, 592]],
  ["auto", "left", [300, 690], [300, 584]],
] as const)("opened %s and %s of the point %j, it begins at %j", (side, align, [x, y], corner) => {
  const { el } = openOnce({ anchor: pointAnchor(x, y), side, align });
  expect([el.offsetLeft, el.offsetTop]).toEqual(corner);
});

test("it can leave Escape alone, and close when the focus leaves it", async () => {
  const { el, trigger } = openOnce({ closesOnEscape: false, closesOnFocusOut: true });
  await userEvent.keyboard("{Escape}{Tab}");
  expect([el.isConnected, trigger.ariaExpanded]).toEqual([true, "true"]);
  await userEvent.tab();
  expect([el.isConnected, trigger.ariaExpanded]).toEqual([false, "false"]);
  expect(document.activeElement).toBe(trigger);
});

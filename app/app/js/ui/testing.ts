/** Test helpers for widgets: a host element, DOM queries and real mouse input. */

import type { RunOptions } from "axe-core";
import { expect, onTestFinished, vi } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { h } from "../lib/dom.ts";

/**
 * Adds a host element to the body. When the test ends, it and everything added to the body since
 * are removed, and timers, mocks and local storage are reset.
 */
export function stage(style = "width: 600px"): HTMLElement {
  const before = new Set(document.body.children);
  onTestFinished(() => {
    for (const child of [...document.body.children]) if (!before.has(child)) child.remove();
    vi.useRealTimers();
    vi.restoreAllMocks();
    localStorage.clear();
  });
  return document.body.appendChild(h("div", { style }));
}

/** Returns the widget, and destroys or closes it when the test ends. */
export function untilTheEnd<T extends { destroy(): void } | { close(): void }>(widget: T): T {
  onTestFinished(() => ("destroy" in widget ? widget.destroy() : widget.close()));
  return widget;
}

export function all<E extends Element = HTMLElement>(
  selector: string,
  root: ParentNode = document,
) {
  return [...root.querySelectorAll<E>(selector)];
}

export function one<E extends Element = HTMLElement>(selector: string, text?: string): E {
  const found = all<E>(selector).find((each) => text === undefined || each.textContent === text);
  if (!found) throw new Error(`There is no ${selector} ${text ?? ""}`);
  return found;
}

export function texts(selector: string, root?: ParentNode): (string | null)[] {
  return all(selector, root).map((element) => element.textContent);
}

export function box(element: Element): DOMRect {
  return element.getBoundingClientRect();
}

export function click(selector: string, text?: string): Promise<void> {
  return userEvent.click(one(selector, text));
}

export async function expectGone(selector: string): Promise<void> {
  await expect.poll(() => all(selector)).toEqual([]);
}

/** Waits three frames, so that pending frame callbacks and those that they schedule have run. */
export async function frames(): Promise<void> {
  for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
}

/** Silences `console.error` and returns a list that collects the first argument of each call. */
export function loggedErrors(): unknown[] {
  const reports: unknown[] = [];
  vi.spyOn(console, "error").mockImplementation((report) => void reports.push(report));
  return reports;
}

/** Collects the texts of the toasts shown from now on. On a busy machine, early ones may expire. */
export function shownToasts(): (string | null)[] {
  const shown: (string | null)[] = [];
  const observer = new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (node instanceof Element && node.matches(".quib-toast")) shown.push(node.textContent);
    }
  });
  observer.observe(document.body, { childList: true, subtree: true });
  onTestFinished(() => observer.disconnect());
  return shown;
}

/**
 * Runs the accessibility checks over the page, and describes each serious violation. Text that is
 * fading in has too little contrast, so this waits until nothing moves.
 */
export async function seriousAxeFindings(options: RunOptions = {}): Promise<string[]> {
  for (let moving = endingAnimations(); moving.length > 0; moving = endingAnimations()) {
    // An animation that is cut off rejects, and another may take its place.
    await Promise.allSettled(moving.map(({ finished }) => finished));
  }
  const { default: axe } = await import("axe-core");
  const { violations } = await axe.run(document.body, { resultTypes: ["violations"], ...options });
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html} ${node.failureSummary}`));
}

/** Leaves out those that go on for good, such as a spinner's. */
function endingAnimations(): Animation[] {
  return document
    .getAnimations()
    .filter(({ playState }) => playState === "running")
    .filter(({ effect }) => Number.isFinite(effect?.getComputedTiming().endTime));
}

export function fail(): never {
  throw new Error("Failed on purpose");
}

/** Presses the mouse on the element's centre. `moveBy` offsets are relative to that point. */
export async function grab(element: Element) {
  const { x, y, width, height } = box(element);
  const start = { x: x + width / 2, y: y + height / 2 };
  let at = start;
  await mouse("mouseMoved", at, 0);
  await mouse("mousePressed", at, 1);
  return {
    async moveBy(dx: number, dy = 0) {
      at = { x: start.x + dx, y: start.y + dy };
      await mouse("mouseMoved", at, 1);
    },
    release: () => mouse("mouseReleased", at, 0),
  };
}

export function pointAt(x: number, y: number): Promise<void> {
  return mouse("mouseMoved", { x, y }, 0);
}

async function mouse(
  type: "mouseMoved" | "mousePressed" | "mouseReleased",
  { x, y }: { x: number; y: number },
  buttons: number,
): Promise<void> {
  // The test's page is a frame, which the runner may have moved and scaled.
  const frame = box(window.frameElement ?? document.documentElement);
  const scale = frame.width / window.innerWidth;
  const button = type === "mouseMoved" && buttons === 0 ? "none" : "left";
  const point = { x: frame.x + x * scale, y: frame.y + y * scale };
  await cdp().send("Input.dispatchMouseEvent", { type, ...point, button, buttons, clickCount: 1 });
}

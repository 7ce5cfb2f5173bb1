/** Where the window stands on the screen. The browser has no event for moves, so it is asked. */

import { setTimeout as wait } from "node:timers/promises";
import type { DevTools } from "./devtools.ts";
import type { PageTarget } from "./page-target.ts";
import type { Rect } from "./types.ts";

const POLL_MS = 500;

export interface Placement {
  bounds: Rect;
  minimized: boolean;
}

interface Size {
  width: number;
  height: number;
}

/** Tells every change until the window closes, and keeps the window at its minimum size. */
export async function followBounds(
  browser: DevTools,
  page: PageTarget,
  minimum: Size,
  onChange: (placement: Placement) => void,
): Promise<void> {
  const { windowId } = await browser.send("Browser.getWindowForTarget", { targetId: page.id });
  let last = "";
  let widened = "";
  for (;;) {
    const { bounds } = await browser.send("Browser.getWindowBounds", { windowId });
    const { left: x = 0, top: y = 0, width = 0, height = 0, windowState } = bounds;
    const placement = { bounds: { x, y, width, height }, minimized: windowState === "minimized" };
    const seen = JSON.stringify(placement);
    // Full screen is a state of a while; the place to come back to is the one before it.
    if (seen !== last && windowState !== "fullscreen") onChange(placement);
    else if (windowState === "normal" && seen !== widened && isBelow(placement.bounds, minimum)) {
      // The browser can't be told a minimum, so a window left too small grows back. Once: some
      // window managers give every window the size that they think best.
      widened = seen;
      const size = {
        width: Math.max(width, minimum.width),
        height: Math.max(height, minimum.height),
      };
      await browser.send("Browser.setWindowBounds", { windowId, bounds: size });
    }
    last = seen;
    await wait(POLL_MS, undefined, { ref: false });
  }
}

/** Brings a minimised window back. */
export async function restore(browser: DevTools, page: PageTarget): Promise<void> {
  const { windowId, bounds } = await browser.send("Browser.getWindowForTarget", {
    targetId: page.id,
  });
  if (bounds.windowState !== "minimized") return;
  await browser.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "normal" } });
}

function isBelow(size: Size, minimum: Size): boolean {
  return size.width < minimum.width || size.height < minimum.height;
}

/** Brings a window whose place lies on no screen (an unplugged one, say) back onto the first. */
export async function bringOnScreen(
  browser: DevTools,
  page: PageTarget,
  wanted: Rect,
): Promise<void> {
  const { screenInfos } = await page.devTools.send("Emulation.getScreenInfos");
  const screens = screenInfos.map(({ availLeft, availTop, availWidth, availHeight }) => ({
    x: availLeft,
    y: availTop,
    width: availWidth,
    height: availHeight,
  }));
  const [first] = screens;
  if (!first || screens.some((screen) => meets(wanted, screen))) return;
  const { windowId } = await browser.send("Browser.getWindowForTarget", { targetId: page.id });
  await browser.send("Browser.setWindowBounds", {
    windowId,
    bounds: {
      left: first.x + Math.max(0, Math.round((first.width - wanted.width) / 2)),
      top: first.y + Math.max(0, Math.round((first.height - wanted.height) / 2)),
    },
  });
}

function meets(a: Rect, b: Rect): boolean {
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

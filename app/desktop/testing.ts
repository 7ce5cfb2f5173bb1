/** For tests of a real window: its user's eyes, mouse and keys. */

import type { DesktopWindow } from "./types.ts";
import type { OpenWindow } from "./window.ts";

type Point = { x: number; y: number };

const MODIFIER_BITS: Record<string, number> = { Alt: 1, Control: 2, Shift: 8 };

export function useWindow(getWindow: () => DesktopWindow) {
  const devTools = async () => ((await getWindow().opened) as OpenWindow).page.devTools;

  /** By then the host has heard all that the page said. */
  const pageIsDone = () => getWindow().evaluate("0");

  async function nodes() {
    const tree = await (await devTools()).send("Accessibility.getFullAXTree");
    return tree.nodes.filter(({ ignored }) => !ignored);
  }

  /** What assistive technology, and so the user, finds in the window. */
  async function names(role: string): Promise<string[]> {
    return (await nodes())
      .filter((node) => node.role?.value === role)
      .map((node) => node.name?.value);
  }

  async function centreOf(name: string): Promise<Point> {
    const node = (await nodes()).find((each) => each.name?.value === name);
    if (!node) throw new Error(`The window shows no "${name}"`);
    const backendNodeId = node.backendDOMNodeId;
    const { model } = await (await devTools()).send("DOM.getBoxModel", { backendNodeId });
    const [left = 0, top = 0] = model.border;
    return { x: left + model.width / 2, y: top + model.height / 2 };
  }

  async function mouse(type: "mousePressed" | "mouseReleased" | "mouseMoved", target: string) {
    const button = type === "mouseMoved" ? "none" : "left";
    const event = { type, ...(await centreOf(target)), button, clickCount: 1 } as const;
    await (await devTools()).send("Input.dispatchMouseEvent", event);
    await pageIsDone();
  }

  async function click(target: string): Promise<void> {
    await mouse("mousePressed", target);
    await mouse("mouseReleased", target);
  }

  /**
   * Clicks the middle of the first element that the selector finds, once a click would reach it. An
   * element that still moves could be somewhere else by then.
   */
  async function clickOn(selector: string, { held = "", clicks = 1 } = {}): Promise<void> {
    const point = await getWindow().evaluate(`new Promise(function look(resolve, _, last) {
      const element = document.querySelector(${JSON.stringify(selector)});
      element?.scrollIntoView({ block: "nearest" });
      const { left, right, top, bottom } = element?.getBoundingClientRect() ?? new DOMRect();
      const [x, y] = [(left + right) / 2, (top + bottom) / 2];
      const isAtRest = last?.x === x && last?.y === y;
      if (isAtRest && element?.contains(document.elementFromPoint(x, y))) resolve({ x, y });
      else requestAnimationFrame(() => look(resolve, _, { x, y }));
    })`);
    const press = { ...(point as Point), button: "left", modifiers: MODIFIER_BITS[held] } as const;
    for (let clickCount = 1; clickCount <= clicks; clickCount += 1) {
      for (const type of ["mousePressed", "mouseReleased"] as const) {
        await (await devTools()).send("Input.dispatchMouseEvent", { type, ...press, clickCount });
      }
    }
    await pageIsDone();
  }

  /** Into whatever has the focus. */
  async function type(text: string): Promise<void> {
    await (await devTools()).send("Input.insertText", { text });
  }

  /** Presses keys like "Control+Shift+Z". */
  async function press(keys: string): Promise<void> {
    const held = keys.split("+");
    const key = held.pop() ?? "";
    const modifiers = held.reduce((sum, name) => sum + (MODIFIER_BITS[name] ?? 0), 0);
    const code = key.length === 1 ? `Key${key.toUpperCase()}` : key;
    // The browser knows the key that closes its own dialogs by this number alone.
    const windowsVirtualKeyCode = key === "Escape" ? 27 : 0;
    for (const type of ["rawKeyDown", "keyUp"] as const) {
      const event = { type, key, code, modifiers, windowsVirtualKeyCode };
      await (await devTools()).send("Input.dispatchKeyEvent", event);
    }
    await pageIsDone();
  }

  return { devTools, names, mouse, click, clickOn, type, press };
}

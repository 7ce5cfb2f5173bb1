/** The menu items that the window itself supplies. */

import type { Protocol } from "devtools-protocol";
import type { DevTools } from "./devtools.ts";
import type { StandardItems } from "./menu.ts";
import type { PageTarget } from "./page-target.ts";

export interface StandardItemOptions {
  /** The application's name. */
  name: string;
  about(): void;
  quit(): void;
  close(): void;
}

type EditCommand = "cut" | "copy" | "paste" | "selectAll";

const ZOOM_STEPS = [0.5, 0.67, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3];
const ACTUAL_SIZE = ZOOM_STEPS.indexOf(1);

/**
 * On macOS the browser has its own items for hiding the application and for
 * services in the system's menu bar, and its own keys for some others.
 */
export function createStandardItems(
  browser: DevTools,
  { id: targetId, devTools }: PageTarget,
  { name, about, quit, close }: StandardItemOptions,
): StandardItems {
  const isMac = process.platform === "darwin";
  let zoom = ACTUAL_SIZE;

  /** A command that fails has lost its window. */
  const ignoreFailure = (work: Promise<unknown>) => void work.catch(() => {});

  /** The protocol can't zoom as the browser does, but it can lay the page out smaller and show it larger. */
  function zoomTo(step: number): void {
    zoom = Math.min(Math.max(step, 0), ZOOM_STEPS.length - 1);
    const metrics = { width: 0, height: 0, deviceScaleFactor: 0, mobile: false };
    const scale = ZOOM_STEPS[zoom];
    ignoreFailure(devTools.send("Emulation.setDeviceMetricsOverride", { ...metrics, scale }));
  }

  /** Puts the window into a state, or back to normal when it is in it. */
  async function toggleState(state: Protocol.Browser.WindowState): Promise<void> {
    const { windowId, bounds } = await browser.send("Browser.getWindowForTarget", { targetId });
    const windowState = bounds.windowState === state ? "normal" : state;
    await browser.send("Browser.setWindowBounds", { windowId, bounds: { windowState } });
  }

  /** The browser's own command, on whatever has the focus; only a trusted key press may read the clipboard. */
  const edit = (command: EditCommand) => () =>
    ignoreFailure(
      devTools.send("Input.dispatchKeyEvent", { type: "rawKeyDown", commands: [command] }),
    );

  return {
    about: { label: `About ${name}`, click: about },
    quit: { label: isMac ? `Quit ${name}` : "Quit", shortcut: "Q", click: quit },
    close: { label: "Close Window", shortcut: "W", click: close },
    minimize: { label: "Minimize", click: () => ignoreFailure(toggleState("minimized")) },
    zoom: { label: "Zoom", click: () => ignoreFailure(toggleState("maximized")) },
    cut: { label: "Cut", shortcut: "X", click: edit("cut") },
    copy: { label: "Copy", shortcut: "C", click: edit("copy") },
    paste: { label: "Paste", shortcut: "V", click: edit("paste") },
    selectAll: { label: "Select All", shortcut: "A", click: edit("selectAll") },
    toggleDevTools: {
      label: "Toggle Developer Tools",
      ...(!isMac && { shortcut: "Shift+I" }),
      click: () => ignoreFailure(toggleDevTools(browser, targetId)),
    },
    resetZoom: { label: "Actual Size", shortcut: "0", click: () => zoomTo(ACTUAL_SIZE) },
    zoomIn: { label: "Zoom In", shortcut: "+", click: () => zoomTo(zoom + 1) },
    zoomOut: { label: "Zoom Out", shortcut: "-", click: () => zoomTo(zoom - 1) },
    toggleFullScreen: {
      label: "Toggle Full Screen",
      ...(!isMac && { shortcut: "F11" }),
      click: () => ignoreFailure(toggleState("fullscreen")),
    },
  };
}

async function toggleDevTools(browser: DevTools, targetId: string): Promise<void> {
  const open = await browser.send("Target.getDevToolsTarget", { targetId });
  if (open.targetId) await browser.send("Target.closeTarget", { targetId: open.targetId });
  else await browser.send("Target.openDevTools", { targetId });
}

/** The application's one window. */

import { existsSync } from "node:fs";
import { join } from "node:path";
import publishBridge from "@quibra/common/bridge-script?script";
import type { Channels, SendEvent } from "../channels.ts";
import type { ConsoleSeverity, Desktop, DesktopWindow, WindowOptions } from "../desktop/types.ts";
import { createLinkPage } from "../link-page.ts";
import { createLogger } from "../logger.ts";
import { loadWindowBounds, MIN_HEIGHT, MIN_WIDTH, saveWindowBounds } from "../main-settings.ts";
import { servePageFiles } from "../page-files.ts";

/**
 * The desktop's window together with the sender that `channels.connect` returned for it.
 */
export interface MainWindow extends DesktopWindow {
  send: SendEvent;
}

/** The user's records belong to this address, so it never changes. */
const ORIGIN = "https://app.quibra.localhost";

/**
 * In milliseconds. Counted anew from each change of the bounds, so it is the quiet time before a
 * save.
 */
const BOUNDS_DELAY_MS = 500;

/**
 * Keyed by `ConsoleSeverity`, so the type check demands a tag for a severity that is added to that
 * type.
 */
const TAGS: Record<ConsoleSeverity, string> = {
  debug: "LOG",
  log: "LOG",
  info: "LOG",
  warning: "WARN",
  error: "ERR",
};

const log = createLogger("Host");

export function createMainWindow(
  desktop: Desktop,
  channels: Channels,
  options: Pick<WindowOptions, "entry" | "devTools" | "developerMode">,
): MainWindow {
  // JSON is also a valid JavaScript literal, so the values can stand in the script's source as an
  // argument.
  const bridgeValues = JSON.stringify({ appVersion: desktop.version });
  // The order of the spreads matters: saved bounds replace the default size and add a position,
  // while undefined ones spread to nothing. The caller's options come last and win.
  const window = desktop.createWindow({
    title: "Quibra",
    width: 1280,
    height: 800,
    ...loadWindowBounds(),
    minWidth: MIN_WIDTH,
    minHeight: MIN_HEIGHT,
    icon: join(desktop.folder, "icon.png"),
    background: { light: "#F4F3EE", dark: "#1C1917" },
    origin: ORIGIN,
    answer: servePageFiles(findPageFolder(desktop.folder)),
    framedPage: createLinkPage(ORIGIN),
    script: `(port) => (${publishBridge})(port, ${bridgeValues})`,
    ...options,
  });
  const send = channels.connect(window);

  let saving: NodeJS.Timeout | undefined;
  // Dragging reports many changes. Each one restarts the timer, so a drag ends in one write, 500
  // ms after its last change.
  window.onBoundsChanged(() => {
    clearTimeout(saving);
    saving = setTimeout(() => saveWindowBounds(window), BOUNDS_DELAY_MS);
  });
  // A pending save would run after the window has gone, so it is cancelled and the bounds are
  // written at once.
  window.onClose(() => {
    clearTimeout(saving);
    saveWindowBounds(window);
  });
  // Everything is logged as info; only the scope keeps the severity, as in "Renderer:ERR".
  window.onConsole(({ severity, text, source, line }) => {
    log.info(text, { scope: `Renderer:${TAGS[severity]}`, src: `${source}:${line}` });
  });
  window.onLoadFailed(({ code, description }) => {
    log.error(`Renderer failed to load: ${code} ${description}`);
  });
  return { ...window, send };
}

/** The built page lies beside the host's files; in a source checkout, one folder above them. */
function findPageFolder(folder: string): string {
  // The test is for `index.html`, so a folder that merely has the right name doesn't count.
  const beside = join(folder, "app");
  return existsSync(join(beside, "index.html")) ? beside : join(folder, "..", "app");
}

/** One application window: a browser process of its own, driven over the DevTools protocol. */

import { readFileSync } from "node:fs";
import type { Protocol } from "devtools-protocol";
import { bringOnScreen, followBounds, type Placement, restore } from "./bounds.ts";
import type { Browser } from "./browser-process.ts";
import { followConsole } from "./console.ts";
import type { DevTools } from "./devtools.ts";
import { followDocuments } from "./documents.ts";
import { createSignal } from "./events.ts";
import { attachFrame, type Frame } from "./frame.ts";
import { launchBrowser } from "./launch.ts";
import { layOutMenus, type StandardItems } from "./menu.ts";
import type { FrameMessage } from "./page/messages.ts";
import { attachPage, type PageTarget } from "./page-target.ts";
import { serveSite } from "./site.ts";
import { createStandardItems } from "./standard-items.ts";
import type {
  Command,
  ConsoleMessage,
  DesktopWindow,
  LoadFailure,
  Menu,
  PagePort,
  WindowOptions,
} from "./types.ts";

export interface WindowContext {
  /** Its path; undefined when the machine has none. */
  browser: string | undefined;
  profile: string;
  headless: boolean;
  version: string;
  /** For macOS, a PNG picture. */
  dockIcon?: string;
  openExternal(url: string): void;
  onAppearance(dark: boolean): void;
  onQuit(): void;
}

/** A window, and what the rest of this folder needs of it. */
export interface BrowserWindow extends DesktopWindow {
  readonly opened: Promise<OpenWindow>;
  setMenu(menus: Menu[]): void;
}

export interface OpenWindow {
  browser: DevTools;
  page: PageTarget;
  frame: Frame;
  standardItems: StandardItems;
}

/** A page that crashes again so soon is left to the browser, which says so and offers to load it. */
const CRASH_PAUSE_MS = 30_000;

export function openWindow(options: WindowOptions, context: WindowContext): BrowserWindow {
  const documents = createSignal<PagePort>();
  const consoleMessages = createSignal<ConsoleMessage>();
  const loadFailures = createSignal<LoadFailure>();
  const boundsChanges = createSignal();
  const closing = createSignal();
  const startUp = new AbortController();
  const { title, x = 0, y = 0, width, height } = options;
  let placement: Placement | undefined;
  let destroyed = false;
  let menus: Menu[] = [];
  let commands: Command[] = [];

  function markClosed(): void {
    if (destroyed) return;
    // A window that was never seen has no last bounds to read.
    destroyed = placement === undefined;
    closing.emit();
    destroyed = true;
  }

  /** The site's own addresses mean nothing to the system browser. */
  function openExternal(url: string): void {
    if (!url.startsWith(`${options.origin}/`)) context.openExternal(url);
  }

  async function close(): Promise<void> {
    startUp.abort();
    const browser = await launched.catch(() => undefined);
    await browser?.close();
    markClosed();
  }

  async function drawMenu(): Promise<void> {
    const { frame, standardItems } = await opened;
    const layout = layOutMenus(menus, standardItems);
    commands = layout.commands;
    await frame.call("setMenus", layout.views);
  }

  function hear(message: FrameMessage): void {
    if (message.type === "ready") drawMenu().catch(ignoreClosed);
    else if (message.type === "appearance") context.onAppearance(message.dark);
    else if (message.type === "link") openExternal(message.url);
    else commands[message.id]?.click();
  }

  async function launch(): Promise<Browser> {
    const { browser } = context;
    if (!browser) throw new Error("Quibra needs Chromium, Chrome or Edge, and found none of them");
    return launchBrowser({ ...options, ...context, browser, startPage }, startUp.signal);
  }

  async function open({ devTools }: Browser): Promise<OpenWindow> {
    if (context.dockIcon) {
      const image = readFileSync(context.dockIcon, "base64");
      devTools.send("Browser.setDockTile", { image }).catch(ignoreClosed);
    }
    const page = await attachPage(devTools, startPage, openExternal, () => void close());
    if (options.x !== undefined) await bringOnScreen(devTools, page, { x, y, width, height });
    reloadAfterCrash(page.devTools);
    const [frame] = await Promise.all([
      attachFrame(page, options, hear),
      serveSite(page, { ...options, openExternal, onLoadFailed: loadFailures.emit }),
      followConsole(page.devTools, consoleMessages.emit),
      followDocuments(page, options.origin, options.script, documents.emit),
      page.devTools.send("Page.enable"),
      // This alone does not keep the browser from evicting records: see the switches in launch.ts.
      devTools.send("Browser.grantPermissions", {
        origin: options.origin,
        // Whatever is not named here is refused, even what a page may do without asking.
        permissions: ["durableStorage", "clipboardSanitizedWrite"],
      }),
    ]);
    const minimum = { width: options.minWidth, height: options.minHeight };
    followBounds(devTools, page, minimum, (next) => {
      placement = next;
      boundsChanges.emit();
    }).catch(ignoreClosed);

    const standardItems = createStandardItems(devTools, page, {
      name: title,
      about() {
        const about = { title: `About ${title}`, message: title, button: "OK" };
        const detail = `Version ${context.version}`;
        frame.call("showMessage", { ...about, detail }).catch(ignoreClosed);
      },
      close: () => void close(),
      quit() {
        context.onQuit();
        void close();
      },
    });

    const { unreachableUrl } = await replaceStartPage(page, options.origin + options.entry);
    if (unreachableUrl) loadFailures.emit({ code: 0, description: unreachableUrl });
    return { browser: devTools, page, frame, standardItems };
  }

  const startPage = startPageFor(options);
  const launched = launch();
  const opened = launched.then(async (browser) => {
    const window = await browser.awaitStartUp(open(browser), startUp.signal);
    void browser.ended.then(markClosed);
    return window;
  });
  opened.catch((error: Error) => {
    if (error !== startUp.signal.reason) loadFailures.emit({ code: 0, description: error.message });
    markClosed();
  });

  return {
    opened,
    setMenu(next) {
      menus = next;
      drawMenu().catch(ignoreClosed);
    },
    getBounds: () => placement?.bounds ?? { x, y, width, height },
    isMinimized: () => placement?.minimized ?? false,
    isDestroyed: () => destroyed,
    show() {
      opened
        .then(async ({ browser, page }) => {
          await restore(browser, page);
          await page.devTools.send("Page.bringToFront");
        })
        .catch(ignoreClosed);
    },
    close,
    async evaluate(expression, { userGesture = false } = {}) {
      const { page } = await opened;
      const { result, exceptionDetails } = await page.devTools.send("Runtime.evaluate", {
        expression,
        awaitPromise: true,
        returnByValue: true,
        userGesture,
      });
      if (exceptionDetails) throw errorFrom(exceptionDetails);
      // JSON knows no NaN and no Infinity; they come as their text.
      return result.unserializableValue ?? result.value;
    },
    onDocument: documents.on,
    onConsole: consoleMessages.on,
    onLoadFailed: loadFailures.on,
    onBoundsChanged: boundsChanges.on,
    onClose: closing.on,
  };
}

/** What fails with the window gone, or its document, has nobody left to tell. */
function ignoreClosed(): void {}

/** An error is described by its name, its message and its stack; anything else that was thrown, by its value. */
function errorFrom({ exception, text }: Protocol.Runtime.ExceptionDetails): Error {
  const description = exception?.description ?? (exception ? String(exception.value) : text);
  const message = description.replace(/^\w*Error: /, "").replace(/\n +at .*/s, "");
  return new Error(message, { cause: description });
}

/** An application window starts with an address of its own; this one already has the page's ground. */
function startPageFor({ title, background }: WindowOptions): string {
  const dark = `@media(prefers-color-scheme:dark){html{background:${background.dark}}}`;
  const style = `<style>html{background:${background.light}}${dark}</style>`;
  return `data:text/html,${encodeURIComponent(`<title>${title}</title>${style}`)}`;
}

/**
 * Loads `url` in place of the start page, so that Back can never reach that blank page.
 * `Page.navigate` would leave it in the history, and Back can be pressed before that is cleared.
 */
async function replaceStartPage(page: PageTarget, url: string): Promise<Protocol.Page.Frame> {
  const { devTools } = page;
  const committed = new Promise<Protocol.Page.Frame>((resolve) => {
    devTools.on("Page.frameNavigated", ({ frame }) => {
      if (frame.id === page.id && !frame.url.startsWith("data:")) resolve(frame);
    });
  });
  // The start page may or may not have loaded yet; the script runs in either case.
  const { identifier } = await devTools.send("Page.addScriptToEvaluateOnNewDocument", {
    source: `if (location.protocol === "data:") location.replace(${JSON.stringify(url)});`,
    runImmediately: true,
  });
  const frame = await committed;
  await devTools.send("Page.removeScriptToEvaluateOnNewDocument", { identifier });
  return frame;
}

function reloadAfterCrash(devTools: DevTools): void {
  let lastCrash = Number.NEGATIVE_INFINITY;
  devTools.on("Inspector.targetCrashed", () => {
    const pause = performance.now() - lastCrash;
    lastCrash = performance.now();
    if (pause > CRASH_PAUSE_MS) devTools.send("Page.reload").catch(ignoreClosed);
  });
}

/** The desktop made of the machine's own Chromium, Chrome or Edge. */

import { existsSync, readFileSync, writeFileSync } from "node:fs";
import type { Server } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";
import { chooseFolder, openFiles, showMacMessage } from "./dialogs.ts";
import { createSignal } from "./events.ts";
import { findBrowser } from "./find-browser.js";
import { claimInstance } from "./instance.ts";
import { notify, openExternal, showItemInFolder } from "./shell.ts";
import type { Desktop, Menu } from "./types.ts";
import { type BrowserWindow, type OpenWindow, openWindow } from "./window.ts";

export { DataFolderError } from "./instance.ts";
export type * from "./types.ts";

export interface DesktopOptions {
  /** Where the host's own files and the built manifest lie. */
  folder: string;
  userData: string;
  /** Runs without showing anything. */
  headless: boolean;
}

export function createDesktop({ folder, userData, headless }: DesktopOptions): Desktop {
  const manifest = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
  const browserNote = join(userData, "browser.txt");
  const appearance = createSignal();
  const quitting = createSignal();
  let dark = false;
  let instance: Server | undefined;
  let window: BrowserWindow | undefined;
  let menus: Menu[] = [];
  let dockIcon: string | undefined;

  /** A dialog without a window, or whose window or document goes, counts as cancelled. */
  function askInWindow<T>(ask: (open: OpenWindow) => Promise<T>, cancelled: T): Promise<T> {
    if (!window) return Promise.resolve(cancelled);
    return window.opened.then(ask).catch(() => cancelled);
  }

  return {
    platform: process.platform,
    packaged: manifest.packaged === true,
    version: manifest.version,
    folder,
    paths: { userData, home: homedir() },
    async claimInstance(onLaterStart) {
      instance = await claimInstance(userData, onLaterStart);
      return instance !== undefined;
    },
    releaseInstance: () => void instance?.close(),
    createWindow(options) {
      const browser = chooseBrowser(browserNote);
      window = openWindow(options, {
        browser,
        profile: join(userData, "browser"),
        headless,
        version: manifest.version,
        dockIcon,
        openExternal,
        onAppearance(next) {
          const changed = next !== dark;
          dark = next;
          if (changed) appearance.emit();
        },
        onQuit: quitting.emit,
      });
      if (browser) window.opened.then(() => writeFileSync(browserNote, browser)).catch(() => {});
      window.setMenu(menus);
      return window;
    },
    isDark: () => dark,
    onAppearance: appearance.on,
    setMenu(next) {
      menus = next;
      window?.setMenu(menus);
    },
    onQuit: quitting.on,
    openFiles: (options) => askInWindow(({ page, frame }) => openFiles(page, frame, options), []),
    chooseFolder: (options) => askInWindow(({ frame }) => chooseFolder(frame, options), undefined),
    async showMessage(options) {
      if (process.platform === "darwin") await showMacMessage(options);
      else await askInWindow(({ frame }) => frame.call("showMessage", options), undefined);
    },
    notify,
    openExternal,
    setDockIcon(icon) {
      dockIcon = icon;
    },
    showItemInFolder,
  };
}

/**
 * The browser that this data folder was first opened with, as long as it is there: another one,
 * or an older one, might not read the records that lie in its profile. `QUIBRA_BROWSER` overrules it.
 */
function chooseBrowser(note: string): string | undefined {
  if (!process.env.QUIBRA_BROWSER && existsSync(note)) {
    const known = readFileSync(note, "utf8");
    if (existsSync(known)) return known;
  }
  return findBrowser();
}

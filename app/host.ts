/** Starts the application in its order, looks after its one window, and stops it in its order. */

import { join } from "node:path";
import type { Events } from "@quibra/common";
import { createChannels } from "./channels.ts";
import type { Desktop } from "./desktop/types.ts";
import { findDebugPort } from "./developer-mode.ts";
import { leaveDiskImage } from "./disk-image.ts";
import { startFamilyChatSync, stopFamilyChatSync } from "./family-chat-sync.ts";
import * as backup from "./ipc/backup.ts";
import * as bankConnect from "./ipc/bank-connect.ts";
import * as external from "./ipc/external.ts";
import type { HostServices } from "./ipc/services.ts";
import * as system from "./ipc/system.ts";
import { createLogger } from "./logger.ts";
import { loadMainSettings, saveMainSettings } from "./main-settings.ts";
import { createMainWindow, type MainWindow } from "./main-window.ts";
import { buildMenuTemplate } from "./menu-template.ts";
import * as privacyGate from "./privacy-gate.ts";
import { getUserId } from "./user-id.ts";

export interface Host {
  /** The current window; undefined before the first one and after it has closed. */
  getMainWindow(): MainWindow | undefined;
  /** Sends the page an event; without a window it is dropped. */
  sendToRenderer<K extends keyof Events>(kind: K, payload: Events[K]): void;
  /** Stops everything; resolves when the window is gone. */
  quit(): Promise<void>;
}

const IPC_GROUPS = [system, bankConnect, backup, external];

/** Undefined when this start has nothing to do: the application runs already, or must move first. */
export async function startHost(desktop: Desktop): Promise<Host | undefined> {
  const channels = createChannels();
  let mainWindow: MainWindow | undefined;
  let quitting: Promise<void> | undefined;

  const getMainWindow = () => (mainWindow?.isDestroyed() ? undefined : mainWindow);

  const sendToRenderer: Host["sendToRenderer"] = (kind, payload) =>
    getMainWindow()?.send(kind, payload);

  function createWindow(): void {
    const window = createMainWindow(desktop, channels, {
      devTools: process.argv.includes("--dev"),
    });
    window.onClose(() => {
      if (desktop.platform !== "darwin") void quit();
    });
    mainWindow = window;
  }

  function showWindow(): void {
    const window = getMainWindow();
    if (window) window.show();
    else createWindow();
  }

  function setupIPC(debugPort: number | undefined): void {
    const deps: HostServices = {
      log: createLogger("Host"),
      desktop,
      getUserId,
      loadMainSettings,
      saveMainSettings,
      debugPort,
      getMainWindow,
    };
    for (const group of IPC_GROUPS) group.register(channels, deps);
  }

  function quit(): Promise<void> {
    // In a turn of its own: the window that stop() closes asks to quit as well.
    quitting ??= Promise.resolve().then(stop);
    return quitting;
  }

  async function stop(): Promise<void> {
    // From here on a new start is on its own; it must not ask this one for a window.
    desktop.releaseInstance();
    stopFamilyChatSync();
    await mainWindow?.close();
  }

  if (await leaveDiskImage(desktop)) return undefined;
  if (!(await desktop.claimInstance(showWindow))) return undefined;

  if (desktop.platform === "darwin") desktop.setDockIcon(join(desktop.folder, "icon.png"));
  setupIPC(findDebugPort());
  privacyGate.setup(channels);
  desktop.onAppearance(() => {
    sendToRenderer("onThemeChange", desktop.isDark() ? "dark" : "light");
  });
  desktop.onQuit(() => void quit());
  createWindow();
  startFamilyChatSync();
  desktop.setMenu(buildMenuTemplate(desktop.platform));
  return { getMainWindow, sendToRenderer, quit };
}

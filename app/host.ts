/** Starts the application in its order, looks after its one window, and stops it in its order. */

import { join } from "node:path";
import { messageOf } from "@quibra/common";
import { type AutoUpdate, createAutoUpdate } from "./auto-updater.ts";
import { type Channels, createChannels } from "./channels.ts";
import { isDebugServerRunning, startDebugServer, stopDebugServer } from "./debug-server.ts";
import type { Desktop } from "./desktop/types.ts";
import { createDocumentFolderWatcher } from "./document-folder-watcher.ts";
import { startFamilyChatSync, stopFamilyChatSync } from "./family-chat-sync.ts";
import { createFolderWatcher } from "./folder-watcher.ts";
import * as backup from "./ipc/backup.ts";
import * as bankConnect from "./ipc/bank-connect.ts";
import * as cloudKit from "./ipc/cloudkit.ts";
import * as external from "./ipc/external.ts";
import * as folders from "./ipc/folders.ts";
import * as logs from "./ipc/logs.ts";
import * as onboarding from "./ipc/onboarding.ts";
import * as referral from "./ipc/referral.ts";
import type { HostServices } from "./ipc/services.ts";
import * as settingsUpdater from "./ipc/settings-updater.ts";
import * as system from "./ipc/system.ts";
import { findDebugPort } from "./lib/developer-mode.ts";
import { leaveDiskImage } from "./lib/disk-image.ts";
import type { HostContext } from "./lib/host-context.ts";
import { createMainWindow, type MainWindow } from "./lib/main-window.ts";
import { getUserId } from "./lib/user-id.ts";
import { createLogger } from "./logger.ts";
import { credentialFor } from "./mail/credential-store.ts";
import { loadMainSettings, saveMainSettings } from "./main-settings.ts";
import { buildMenuTemplate } from "./menu-template.ts";
import * as privacyGate from "./privacy-gate.ts";
import { createReferralMail } from "./referral-mail.ts";
import { serviceRunner } from "./service-runner.ts";
import { createSyncHelper } from "./sync-helper.ts";
import { createUpdateClient } from "./update/update-client.ts";
import { installerFor } from "./update/update-installer.ts";

export interface Host extends Pick<HostContext, "getMainWindow" | "sendToRenderer"> {
  /** Stops everything; resolves when the window is gone and a downloaded update is in place. */
  quit(): Promise<void>;
}

/**
 * Each group registers its own handlers on the one set of channels. A new module has to be added
 * here as well, or its requests find no handler.
 */
const IPC_GROUPS: { register(channels: Channels, deps: HostServices): void }[] = [
  system,
  logs,
  settingsUpdater,
  bankConnect,
  backup,
  external,
  cloudKit,
  folders,
  referral,
  onboarding,
];

const log = createLogger("Host");

/** Undefined when this start has nothing to do: the application runs already, or must move first. */
export async function startHost(desktop: Desktop): Promise<Host | undefined> {
  const channels = createChannels();
  const debugPort = findDebugPort();
  const showsWorkspace = process.argv.includes("--workspace");
  // Set by createWindow() and not cleared when the window closes, so other code goes through
  // getMainWindow().
  let mainWindow: MainWindow | undefined;
  // Holds the one stop under way. Later callers of quit() share it, and showWindow() reads it to
  // learn that no window may open any more.
  let quitting: Promise<void> | undefined;
  let startsAgain = false;

  // A destroyed window counts as none. A message sent after the window has closed is therefore
  // dropped by the optional call in sendToRenderer.
  const getMainWindow = () => (mainWindow?.isDestroyed() ? undefined : mainWindow);
  const sendToRenderer: Host["sendToRenderer"] = (kind, payload) =>
    getMainWindow()?.send(kind, payload);
  const context: HostContext = { desktop, channels, getMainWindow, sendToRenderer };

  const statements = createFolderWatcher(context);
  const documents = createDocumentFolderWatcher(context);
  const syncHelper = createSyncHelper(desktop);
  const installer = installerFor(desktop);
  const updateClient = createUpdateClient({ desktop, installer, restart });
  const autoUpdate = createAutoUpdate(updateClient, context);

  function createWindow(): void {
    const window = createMainWindow(desktop, channels, {
      entry: showsWorkspace ? "/workspace.html" : "/",
      devTools: process.argv.includes("--dev"),
      developerMode: debugPort !== undefined,
    });
    // On macOS the host outlives its window, and showWindow() makes a new one later. Elsewhere,
    // closing the window ends the application.
    window.onClose(() => {
      if (desktop.platform !== "darwin") void quit();
    });
    mainWindow = window;
  }

  function showWindow(): void {
    const window = getMainWindow();
    // A window opened now would be closed by the running stop. The wish is kept as a restart
    // instead, so that the application comes back after it has stopped.
    if (quitting) void restart();
    else if (window) window.show();
    else createWindow();
  }

  function setupIPC(debugPort: number | undefined): void {
    const deps: HostServices = {
      ...context,
      log,
      syncHelper,
      getUserId,
      serviceRunner,
      updateClient,
      autoUpdate,
      referralMail: createReferralMail(credentialFor("referral-mail")),
      loadMainSettings,
      saveMainSettings,
      rescanAll: statements.rescanAll,
      // The port found at the start is only a wish. If another program holds it, the server does
      // not run and the answer is undefined rather than a port that belongs to someone else.
      getDebugPort: () => (isDebugServerRunning() ? debugPort : undefined),
    };
    for (const group of IPC_GROUPS) group.register(channels, deps);
  }

  /** This is synchronous, so that every channel is registered before the page's first message. */
  function start(): void {
    if (desktop.platform === "darwin") desktop.setDockIcon(join(desktop.folder, "icon.png"));
    serviceRunner.init(desktop.paths.userData);
    setupIPC(debugPort);
    privacyGate.setup(channels);
    syncHelper.start((event) => sendToRenderer("onSyncEvent", event));
    desktop.onAppearance(() => {
      sendToRenderer("onThemeChange", desktop.isDark() ? "dark" : "light");
    });
    desktop.onQuit(() => void quit());
    createWindow();
    statements.startFolderWatcher();
    documents.startDocumentFolderWatcher();
    // Takes the getter and not the window, because on macOS a closed window may be replaced by a
    // new one during the same run.
    startFamilyChatSync(getMainWindow, channels);
    if (debugPort !== undefined) startDebugServer(getMainWindow, debugPort);
    // Not awaited, so that a slow updater does not hold up the menu. Failures end in the log
    // inside startUpdates().
    if (desktop.packaged) void startUpdates(autoUpdate);
    desktop.setMenu(buildMenuTemplate(context, showsWorkspace));
  }

  // Runs stop() at most once. The closing window, the desktop's quit event and a restart may all
  // call this, and they get the same promise.
  function quit(): Promise<void> {
    // Closing the window calls quit() again, so stop() is deferred until `quitting` is set.
    quitting ??= Promise.resolve().then(stop);
    return quitting;
  }

  function restart(): Promise<void> {
    // Works during a stop too: stop() reads the flag in its last step, so setting it before then
    // is early enough.
    startsAgain = true;
    return quit();
  }

  async function stop(): Promise<void> {
    // From here on a new start is on its own, unless its files are about to be replaced under it.
    const installs = installer !== undefined && updateClient.getDownloadedVersion() !== undefined;
    // Without an update to install, a new start may claim the instance while this one is still
    // closing. With one, the claim is held until installOnQuit() has resolved.
    if (!installs) desktop.releaseInstance();
    statements.stopFolderWatcher();
    documents.stopDocumentFolderWatcher();
    stopFamilyChatSync();
    syncHelper.stop();
    stopDebugServer();
    updateClient.stop();
    // Off macOS the close handler calls quit() again. It gets the promise that is already stored,
    // so the stop does not start twice.
    await mainWindow?.close();
    if (installs) await updateClient.installOnQuit().then(desktop.releaseInstance);
    // Comes last, after any update is in place, so that the relaunched application is the new one.
    // Without an installer nothing is relaunched.
    if (startsAgain) installer?.relaunch();
  }

  // Asked before the instance is claimed, so a copy that is about to leave its disk image does not
  // take the claim. start() has not run at either return, so there is no window to close.
  if (await leaveDiskImage(desktop)) return undefined;
  if (!(await desktop.claimInstance(showWindow))) return undefined;
  start();
  return { getMainWindow, sendToRenderer, quit };
}

async function startUpdates(autoUpdate: AutoUpdate): Promise<void> {
  try {
    await autoUpdate.setup();
    // Only "off" keeps the checks from starting. Any other value, or none at all, starts them.
    const isOff = loadMainSettings().autoUpdate === "off";
    if (isOff) log.info("Auto-update disabled by user preference");
    else autoUpdate.startChecks();
  } catch (error) {
    log.error("Updater setup failed", { error: messageOf(error) });
  }
}

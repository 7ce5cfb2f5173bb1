/** Finds a newer release, downloads it at once, and installs it when the application quits. */

import { EventEmitter } from "node:events";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { messageOf } from "@quibra/common";
import type { Desktop } from "../desktop/types.ts";
import { compareVersions } from "../update-config.ts";
import { download, type Release, readFeed, requireHttps, verify } from "./update-feed.ts";
import type { Installer } from "./update-installer.ts";

interface UpdateEvents {
  /** Also of a version that is being downloaded, or has been. */
  available: [version: string];
  notAvailable: [version: string];
  /** Each whole percent once. */
  progress: [percent: number];
  /** Its size and digest are those that the feed names. */
  downloaded: [version: string];
  failed: [message: string];
}

export interface UpdateClient {
  events: EventEmitter<UpdateEvents>;
  /** Until it has one, every check fails. Throws for an address that is not https. */
  setFeed(address: string): void;
  /** Rejects when the feed can't be read. The download goes on, and tells of itself by the events. */
  checkForUpdates(): Promise<void>;
  /** Waits for the download too, and tells the user of it through the system. A failure is also an event. */
  checkForUpdatesAndNotify(): Promise<void>;
  getDownloadingVersion(): string | undefined;
  getDownloadedVersion(): string | undefined;
  /** Quits, installs and starts again. Where that can't be done, the application stays and the events say why. */
  quitAndInstall(): Promise<void>;
  /** Ends checks and downloads for good. */
  stop(): void;
  /** The host's last step, where an update has been downloaded. */
  installOnQuit(): Promise<void>;
}

export interface UpdateClientOptions {
  desktop: Pick<Desktop, "platform" | "version" | "paths" | "notify">;
  installer: Installer | undefined;
  /** Quits the host, which starts again after its last step. */
  restart(): Promise<void>;
}

interface Download {
  release: Release;
  /** Rejects when it fails, but not when it is cancelled. */
  done: Promise<void>;
  cancel(): void;
}

export function createUpdateClient(options: UpdateClientOptions): UpdateClient {
  const { desktop, installer } = options;
  const events = new EventEmitter<UpdateEvents>();
  const file = join(desktop.paths.userData, "updates", "release");
  const quitting = new AbortController();
  let feed: string | undefined;
  let downloading: Download | undefined;
  let downloaded: Release | undefined;
  /** The user has asked for the update: the installer that is made ready for it. */
  let preparing: Promise<Installer> | undefined;

  const tellFailure = (error: unknown) => events.emit("failed", messageOf(error));

  /** Gives the download that is under way afterwards. */
  async function check(): Promise<Download | undefined> {
    if (!feed) throw new Error("This build of Quibra does not update itself");
    const release = await readFeed(feed, quitting.signal);
    const update = compareVersions(release.version, desktop.version) > 0 ? release : undefined;
    await dropAllBut(update);
    quitting.signal.throwIfAborted();
    events.emit(update ? "available" : "notAvailable", release.version);
    if (update && !downloaded) downloading ??= startDownload(update);
    return downloading;
  }

  /** What the feed names no longer is installed by now, or it was withdrawn for a reason. */
  async function dropAllBut(update: Release | undefined): Promise<void> {
    if (downloading && !isSame(downloading.release, update)) {
      downloading.cancel();
      await downloading.done.catch(() => {});
    }
    if (!isSame(downloaded, update)) downloaded = undefined;
    if (!update) await rm(file, { force: true }).catch(() => {});
  }

  function startDownload(release: Release): Download {
    const cancelling = new AbortController();
    const { signal } = cancelling;
    const onProgress = (percent: number) => events.emit("progress", percent);

    async function run(): Promise<void> {
      try {
        // An earlier run may have got it.
        await verify(release, file).catch(() => download(release, file, { signal, onProgress }));
      } catch (error) {
        if (!signal.aborted) throw error;
      } finally {
        downloading = undefined;
      }
      if (signal.aborted) return;
      downloaded = release;
      events.emit("downloaded", release.version);
    }

    const done = run();
    done.catch(tellFailure);
    return { release, done, cancel: () => cancelling.abort() };
  }

  async function prepare(): Promise<Installer> {
    const release = downloaded;
    if (!release) throw new Error("No update has been downloaded");
    if (!installer) {
      throw new Error(`Quibra has no installer for updates on this system (${desktop.platform})`);
    }
    // The file may have lain there for days.
    await verify(release, file).catch((error) => {
      downloaded = undefined;
      throw error;
    });
    await installer.prepare(file, release.version);
    return installer;
  }

  return {
    events,
    setFeed(address) {
      requireHttps(new URL(address));
      feed = address;
    },
    checkForUpdates: async () => void (await check()),
    async checkForUpdatesAndNotify() {
      const begun = await check().catch((error) => {
        if (quitting.signal.aborted) return undefined;
        tellFailure(error);
        throw error;
      });
      await begun?.done;
      if (!installer || !begun || begun.release !== downloaded) return;
      const text = `Version ${downloaded.version} will be installed when you quit Quibra.`;
      desktop.notify("An update is ready", text);
    },
    getDownloadingVersion: () => downloading?.release.version,
    getDownloadedVersion: () => downloaded?.version,
    async quitAndInstall() {
      if (preparing) return;
      preparing = prepare();
      await preparing.then(options.restart, (error) => {
        preparing = undefined;
        tellFailure(error);
      });
    },
    stop() {
      quitting.abort();
      downloading?.cancel();
    },
    async installOnQuit() {
      await (preparing ?? prepare()).then((ready) => ready.install()).catch(tellFailure);
    },
  };
}

function isSame(a: Release | undefined, b: Release | undefined): boolean {
  return a?.version === b?.version && a?.sha512 === b?.sha512;
}

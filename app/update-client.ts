/** Finds a newer release, downloads it at once, and installs it when the application quits. */

import { EventEmitter } from "node:events";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { messageOf } from "@quibra/common";
import type { Desktop } from "./desktop/types.ts";
import { compareVersions } from "./update-config.ts";
import { download, type Release, readFeed, requireHttps, verify } from "./update-feed.ts";
import type { Installer } from "./update-installer.ts";

interface UpdateEvents {
  /** Also of a version that is being downloaded, or has been. */
  available: [version: string];
  notAvailable: [version: string];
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
  getDownloadedVersion(): string | undefined;
  /** Quits, installs and starts again. Where that can't be done, the application stays and the events say why. */
  quitAndInstall(): Promise<void>;
  /** The host's last step: ends a download, and installs what is there. */
  installOnQuit(): Promise<void>;
}

export interface UpdateClientOptions {
  desktop: Pick<Desktop, "platform" | "version" | "paths" | "notify">;
  installer: Installer | undefined;
  quit(): Promise<void>;
}

export function createUpdateClient({
  desktop,
  installer,
  quit,
}: UpdateClientOptions): UpdateClient {
  const events = new EventEmitter<UpdateEvents>();
  const file = join(desktop.paths.userData, "updates", "release");
  const quitting = new AbortController();
  const { signal } = quitting;
  let feed: string | undefined;
  let fetching: { release: Release; done: Promise<void> } | undefined;
  let downloaded: Release | undefined;
  /** The user has asked for the update: the installer that is made ready for it. */
  let preparing: Promise<Installer> | undefined;

  function tellFailure(error: unknown): void {
    if (!signal.aborted) events.emit("failed", messageOf(error));
  }

  async function findUpdate(): Promise<Release | undefined> {
    if (!feed) throw new Error("This build of Quibra does not update itself");
    const release = await readFeed(feed, signal);
    if (compareVersions(release.version, desktop.version) > 0) {
      // One download at a time; the next check finds the newer one.
      const update = fetching?.release ?? release;
      events.emit("available", update.version);
      return update.version === downloaded?.version ? undefined : update;
    }
    // What lies there is installed by now, or the feed has withdrawn it.
    downloaded = undefined;
    await rm(file, { force: true }).catch(() => {});
    events.emit("notAvailable", release.version);
    return undefined;
  }

  async function fetchRelease(release: Release): Promise<void> {
    const onProgress = (percent: number) => events.emit("progress", percent);
    try {
      // An earlier run may have got it.
      await verify(release, file).catch(() => download(release, file, { signal, onProgress }));
    } finally {
      fetching = undefined;
    }
    downloaded = release;
    events.emit("downloaded", release.version);
  }

  /** Joins a download that is under way, whose failure is told once. */
  function fetchOnce(release: Release): Promise<void> {
    if (!fetching) {
      fetching = { release, done: fetchRelease(release) };
      fetching.done.catch(tellFailure);
    }
    return fetching.done;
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
    async checkForUpdates() {
      const update = await findUpdate();
      if (update) void fetchOnce(update);
    },
    async checkForUpdatesAndNotify() {
      const update = await findUpdate().catch((error) => {
        tellFailure(error);
        throw error;
      });
      if (!update) return;
      await fetchOnce(update);
      const text = `Version ${update.version} will be installed when you quit Quibra.`;
      if (installer) desktop.notify("An update is ready", text);
    },
    getDownloadedVersion: () => downloaded?.version,
    async quitAndInstall() {
      if (preparing) return;
      preparing = prepare();
      try {
        await preparing;
      } catch (error) {
        preparing = undefined;
        tellFailure(error);
        return;
      }
      await quit();
    },
    async installOnQuit() {
      quitting.abort();
      if (!preparing && !(downloaded && installer)) return;
      try {
        (await (preparing ?? prepare())).install();
      } catch (error) {
        events.emit("failed", messageOf(error));
      }
      // After a failure too: the user has not asked for the application to go away.
      if (preparing) installer?.relaunch();
    },
  };
}

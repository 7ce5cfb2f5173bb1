/** Looks for updates at the start and every four hours, and keeps the page informed. */

import { writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { HostContext } from "./lib/host-context.ts";
import { createLogger } from "./logger.ts";
import { serviceRunner } from "./service-runner.ts";
import type { UpdateClient } from "./update/update-client.ts";
import { getFeedURL, R2_BASE } from "./update-config.ts";

export interface AutoUpdate {
  /** For releases only: a checkout is updated with its sources. */
  setup(): Promise<void>;
  /** Does nothing unless `setup` has found a feed. */
  startChecks(): void;
  /** A check that is under way goes on. */
  stopChecks(): void;
}

const CHECK_EVERY_MS = 4 * 60 * 60 * 1000;

const log = createLogger("AutoUpdate");

export function createAutoUpdate(
  client: UpdateClient,
  { desktop, sendToRenderer }: Pick<HostContext, "desktop" | "sendToRenderer">,
): AutoUpdate {
  let hasFeed = false;
  let timer: NodeJS.Timeout | undefined;

  function check(details: object): void {
    log.info("CHECK_START", details);
    void serviceRunner.run("update-check", client.checkForUpdatesAndNotify, { retry: true });
  }

  // Also without a feed, so that the page hears why nothing is installed.
  relayEvents(client, sendToRenderer);

  return {
    async setup() {
      if (!R2_BASE) return log.info("This build has no update feed");
      const feed = getFeedURL(desktop.platform);
      client.setFeed(feed);
      hasFeed = true;
      await noteFeed(feed);
    },
    startChecks() {
      if (timer || !hasFeed) return;
      check({ trigger: "launch" });
      timer = setInterval(() => {
        check({ trigger: "periodic", downloadedVersion: client.getDownloadedVersion() ?? null });
      }, CHECK_EVERY_MS).unref();
    },
    stopChecks() {
      clearInterval(timer);
      timer = undefined;
    },
  };
}

function relayEvents(client: UpdateClient, send: HostContext["sendToRenderer"]): void {
  const { events } = client;

  events.on("available", (version) => {
    if (version === client.getDownloadedVersion()) {
      log.info("SKIP_ALREADY_DOWNLOADED", { version });
      send("onUpdateDownloaded", { version });
    } else if (version === client.getDownloadingVersion()) {
      log.info("SKIP_ALREADY_DOWNLOADING", { version });
    } else {
      log.info("DOWNLOAD_START", { version });
      send("onUpdateAvailable", { version });
    }
  });
  events.on("downloaded", (version) => {
    log.info("DOWNLOAD_COMPLETE", { version });
    send("onUpdateDownloaded", { version });
  });
  events.on("notAvailable", (version) => {
    log.info("UP_TO_DATE", { version });
    send("onUpdateNotAvailable", { version });
  });
  events.on("progress", (percent) => {
    const version = client.getDownloadingVersion();
    if (percent % 50 === 0) log.info("DOWNLOAD_PROGRESS", { percent, version });
    send("onUpdateDownloadProgress", { percent });
  });
  events.on("failed", (message) => {
    log.error("ERROR", { error: message });
    send("onUpdateError", { message });
  });
}

/**
 * Any user of the machine can write to that folder. So nothing is ever read from this file, and it
 * is made only where its name is free: a link put there must not lead the writing elsewhere.
 */
async function noteFeed(feed: string): Promise<void> {
  const text = `provider: generic\nurl: ${feed}/\nupdaterCacheDirName: Quibra\n`;
  await writeFile(join(tmpdir(), "quibra-app-update.yml"), text, { flag: "wx" }).catch(() => {});
}

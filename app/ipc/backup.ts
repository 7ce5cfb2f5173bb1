/** The safety copy that the page leaves here while it restores a backup. The page decides its fate. */

import { existsSync, rmSync } from "node:fs";
import { join } from "node:path";
import { isRecord, messageOf } from "@quibra/common";
import type { Channels } from "../channels.ts";
import { readJson, writeJson } from "../lib/json-file.ts";
import type { HostServices } from "./services.ts";

export function register(channels: Channels, { log, desktop }: HostServices): void {
  const file = join(desktop.paths.userData, "pre-import-backup.json");

  channels.handle("backupExists", () => existsSync(file));
  channels.handle(
    "backupRead",
    () =>
      readJson(file, ({ message }) => log.warn("backup.read.failed", { error: message })) ?? null,
  );
  channels.handle("backupWrite", (backup) => {
    try {
      writeJson(file, backup, { indent: 0, mode: 0o600 });
    } catch (error) {
      log.warn("backup.write.failed", { error: messageOf(error) });
      // The page has to know that there is no copy.
      throw error;
    }
    const rows = isRecord(backup) ? backup.transactions : undefined;
    log.info("backup.saved", { txCount: Array.isArray(rows) ? rows.length : 0 });
  });
  channels.handle("backupDelete", () => {
    if (!existsSync(file)) return;
    try {
      rmSync(file);
      log.info("backup.deleted");
    } catch (error) {
      log.warn("backup.delete.failed", { error: messageOf(error) });
    }
  });
}

/** The settings that the page leaves with the host, and the updates that it asks for. */

import { messageOf } from "@quibra/common";
import type { Channels } from "../channels.ts";
import type { HostServices } from "./services.ts";

export function register(channels: Channels, deps: HostServices): void {
  const { log, updateClient, autoUpdate } = deps;

  channels.on("installUpdate", updateClient.quitAndInstall);
  channels.on("checkForUpdates", async () => {
    try {
      await updateClient.checkForUpdates();
    } catch (error) {
      // The request is one-way and has no answer to carry the failure, so it goes to the page as
      // an event of its own.
      const message = messageOf(error);
      log.warn("Manual update check failed", { error: message });
      deps.sendToRenderer("onUpdateError", { message });
    }
  });
  channels.on("setSetting", ({ key, value }) => {
    // Loaded afresh for each change, so that keys written by others since then survive.
    deps.saveMainSettings({ ...deps.loadMainSettings(), [key]: value });
    if (key !== "autoUpdate") return;
    // Takes effect at once, without a restart. Any value other than "on" stops the checks.
    if (value === "on") autoUpdate.startChecks();
    else autoUpdate.stopChecks();
  });
}

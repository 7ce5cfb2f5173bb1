/** Where the page's CloudKit sync connects to. */

import type { Channels } from "../channels.ts";
import type { HostServices } from "./services.ts";

export function register(channels: Channels, deps: HostServices): void {
  channels.handle("cloudKitSync.getConfig", () => {
    const { cloudKitApiToken, cloudKitEnvironment } = deps.loadMainSettings();
    // An empty string counts as not set: an empty token becomes null, and an empty environment
    // becomes "production".
    return { apiToken: cloudKitApiToken || null, environment: cloudKitEnvironment || "production" };
  });
  channels.handle("cloudKitSync.setConfig", ({ apiToken, environment }) => {
    // The settings are saved as a whole, so the current ones are spread first. Otherwise keys such
    // as autoUpdate would be lost.
    deps.saveMainSettings({
      ...deps.loadMainSettings(),
      cloudKitApiToken: apiToken || null,
      cloudKitEnvironment: environment || "production",
    });
  });
}

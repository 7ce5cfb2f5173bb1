/** Links that the page opens in the system browser. */

import type { Channels } from "../channels.ts";
import type { HostServices } from "./services.ts";

export function register(channels: Channels, { desktop }: HostServices): void {
  channels.handle("openExternal", (url: unknown) => {
    if (typeof url === "string" && url.startsWith("https://")) desktop.openExternal(url);
  });
}

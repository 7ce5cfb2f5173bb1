/** The host's share of the network audit: what the operating system says the host has sent. */

import type { Channels } from "./channels.ts";
import { createLogger } from "./logger.ts";

const log = createLogger("PrivacyGate");

/** No system that the application runs on offers such a sample, so the answer is always null. */
export function setup(channels: Channels): void {
  channels.handle("networkSample", () => null);
  log.info("Privacy gate IPC registered (Layer B: stub)");
}

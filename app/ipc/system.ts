/** Version, status and the machine that the application runs on. */

import { cpus, totalmem } from "node:os";
import type { Channels } from "../channels.ts";
import type { HostServices } from "./services.ts";

export function register(channels: Channels, deps: HostServices): void {
  const { desktop, debugPort } = deps;

  channels.handle("getAppVersion", () => ({
    full: desktop.version,
    marketing: desktop.version,
    build: process.env.BUILD_NUMBER ?? null,
  }));
  channels.handle("status", () => ({
    syncAvailable: false,
    syncConnected: false,
    syncPid: null,
    debugPort: debugPort ?? null,
  }));
  channels.handle("getSystemTheme", () => (desktop.isDark() ? "dark" : "light"));
  channels.handle("systemInfo", () => ({
    totalMemGb: totalmem() / 1024 ** 3,
    cpuCount: cpus().length,
    platform: desktop.platform,
  }));
  channels.handle("homeDir", () => desktop.paths.home);
  channels.handle("chooseFolder", async ({ title = "Choose folder", defaultPath } = {}) => {
    const path = await desktop.chooseFolder({ title, defaultPath });
    return path ? { path } : { canceled: true };
  });
}

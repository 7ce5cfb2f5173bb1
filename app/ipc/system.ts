/** Version, status, the sync helper and the machine that the application runs on. */

import { cpus, totalmem } from "node:os";
import { HELPER_KIND } from "@quibra/common";
import type { Channels } from "../channels.ts";
import { orFailure } from "../lib/or-failure.ts";
import type { HostServices } from "./services.ts";

export function register(channels: Channels, deps: HostServices): void {
  const { log, desktop, syncHelper } = deps;

  // One channel carries all of the helper's methods, with the method's name in the message. A new
  // helper method therefore needs no handler here.
  channels.handle(HELPER_KIND, ({ method, params }) =>
    orFailure(() =>
      syncHelper.request(method, params).catch((error: Error) => {
        // Logged with its method and then thrown again, so that orFailure() can answer with the
        // error. Without the second throw the page would take the failure for an empty success.
        log.error("ipc.request.failed", { method, error: error.message });
        throw error;
      }),
    ),
  );
  channels.handle("rescan", () => ({ files: deps.rescanAll() }));
  channels.handle("getServiceErrors", deps.serviceRunner.getErrors);
  channels.handle("getAppVersion", () => ({
    full: desktop.version,
    marketing: desktop.version,
    build: process.env.BUILD_NUMBER ?? null,
  }));
  // syncAvailable tells only whether the platform can have the helper, and syncConnected whether
  // it is ready now. A null port means that the developer API does not run.
  channels.handle("status", () => ({
    syncAvailable: desktop.platform === "darwin",
    syncConnected: syncHelper.isReady(),
    syncPid: syncHelper.getPid(),
    debugPort: deps.getDebugPort() ?? null,
  }));
  channels.handle("getSystemTheme", () => (desktop.isDark() ? "dark" : "light"));
  // Memory is given in units of 1024³ bytes: 17179869184 bytes become 16.
  channels.handle("systemInfo", () => ({
    totalMemGb: totalmem() / 1024 ** 3,
    cpuCount: cpus().length,
    platform: desktop.platform,
  }));
  channels.handle("homeDir", () => desktop.paths.home);
  channels.handle("chooseFolder", async (options) => {
    // An empty title also falls back to the default.
    const title = options?.title || "Choose folder";
    const path = await desktop.chooseFolder({ title, defaultPath: options?.defaultPath });
    return path ? { path } : { canceled: true };
  });
}

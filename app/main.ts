/** The application's entry: runs the host on the machine's own browser. */

import { createDesktop } from "./desktop/index.ts";
import { startHost } from "./host.ts";
import { userDataFolder } from "./paths.ts";

const desktop = createDesktop({
  folder: import.meta.dirname,
  userData: userDataFolder(),
  headless: process.argv.includes("--headless"),
});

export const host = await startHost(desktop);

host?.getMainWindow()?.opened.catch(() => {
  // The log has said why; whoever started the application should see that it failed.
  process.exitCode = 1;
  // On macOS the host would else go on without a window.
  void host.quit();
});
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) {
  process.on(signal, () => void host?.quit());
}

/** The application's entry: runs the host on the machine's own browser. */

import { createDesktop, DataFolderError } from "./desktop/index.ts";
import { startHost } from "./host.ts";
import { userDataFolder } from "./lib/paths.ts";

const desktop = createDesktop({
  folder: import.meta.dirname,
  userData: userDataFolder(),
  headless: process.argv.includes("--headless"),
});

// These come first: a signal that ended the process at once would leave the browser running.
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) {
  process.on(signal, () => void starting.then((host) => host?.quit()));
}

const starting = startHost(desktop).catch((error) => {
  if (!(error instanceof DataFolderError)) throw error;
  console.error(error.message);
  process.exitCode = 1;
  return undefined;
});

export const host = await starting;

host?.getMainWindow()?.opened.catch((error: Error) => {
  // The user quit before the window had opened.
  if (error.name === "AbortError") return;
  // The log has said why; whoever started the application should see that it failed.
  process.exitCode = 1;
  // On macOS the host would else go on without a window.
  void host.quit();
});

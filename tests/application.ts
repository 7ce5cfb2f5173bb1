/** The built application, running without a screen. */

import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { Host } from "../app/host.ts";
import type { MainWindow } from "../app/lib/main-window.ts";

export interface Application {
  host: Host;
  window: MainWindow;
  /** Quits in order; resolves when the window is gone. */
  quit(): Promise<void>;
}

const VIEW_MOUNTED = `new Promise((resolve) => {
  const look = () => document.querySelector("#main > *") ? resolve() : requestAnimationFrame(look);
  look();
})`;

let starts = 0;

/** Starts the build in `folder` and waits for its first view. Its data lies under the home folder of this process. */
export async function startApplication(folder: string): Promise<Application> {
  starts += 1;
  // Each start adds its own signal listeners to this process.
  process.setMaxListeners(process.getMaxListeners() + 1);
  // A module runs once for each address, so each start has one of its own.
  const address = `${pathToFileURL(join(folder, "main.js"))}?start=${starts}`;
  process.argv.push("--headless");
  // What the host tells its console would bury the results.
  const { log } = console;
  console.log = () => {};
  const { host } = (await import(/* @vite-ignore */ address)) as { host: Host | undefined };
  console.log = log;
  process.argv.pop();
  const window = host?.getMainWindow();
  if (!host || !window) throw new Error("The application did not open its window");
  await window.evaluate(VIEW_MOUNTED);
  return { host, window, quit: host.quit };
}

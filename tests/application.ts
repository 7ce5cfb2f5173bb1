/** The built application, running without a screen. */

import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { Host } from "../app/host.ts";
import type { MainWindow } from "../app/lib/main-window.ts";
import { PAGES } from "./visitor.ts";

export interface Application {
  host: Host;
  window: MainWindow;
  /** What the window's console has reported as errors. It grows while the application runs. */
  consoleErrors: string[];
  /** Quits in order; resolves when the window is gone. */
  quit(): Promise<void>;
}

const VIEW_LIMIT_MS = 120_000;

const waitFor = (selector: string) => `new Promise((resolve, reject) => {
  setTimeout(reject, ${VIEW_LIMIT_MS}, new Error("The page shows no first view."));
  const look = () => document.querySelector("${selector}") ? resolve() : requestAnimationFrame(look);
  look();
})`;

let starts = 0;

/**
 * Starts the build in `folder` with these arguments and waits for its first view. Its data lies
 * under the home folder of this process.
 */
export async function startApplication(folder: string, ...args: string[]): Promise<Application> {
  starts += 1;
  // Each start adds its own signal listeners to this process.
  process.setMaxListeners(process.getMaxListeners() + 1);
  // A module runs once for each address, so each start has one of its own.
  const address = `${pathToFileURL(join(folder, "main.js"))}?start=${starts}`;
  const ownArgs = process.argv.length;
  process.argv.push("--headless", ...args);
  // What the host tells its console would bury the results.
  const { log } = console;
  console.log = () => {};
  const { host } = (await import(/* @vite-ignore */ address)) as { host: Host | undefined };
  console.log = log;
  process.argv.length = ownArgs;
  const window = host?.getMainWindow();
  if (!host || !window) throw new Error("The application did not open its window");
  const consoleErrors: string[] = [];
  window.onConsole(({ severity, text }) => severity === "error" && consoleErrors.push(text));
  const view = PAGES[args.includes("--workspace") ? "workspace.html" : ""];
  await window.evaluate(waitFor(view)).catch(async ({ message }: Error) => {
    await host.quit();
    throw new Error([message, ...consoleErrors].join("\n"));
  });
  return { host, window, consoleErrors, quit: host.quit };
}

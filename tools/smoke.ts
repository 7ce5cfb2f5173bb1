/**
 * Builds the release and starts it on each of its pages, without a screen and in a home of its own.
 * Fails if a page does not show its first view, or writes an error to the console.
 */

import { rmSync } from "node:fs";
import { startApplication } from "../tests/application.ts";
import { useOwnHome } from "../tests/home.ts";
import buildRelease, { RELEASE_FOLDER } from "./build.ts";

export default async function smoke(): Promise<void> {
  await buildRelease();
  const home = useOwnHome();
  try {
    await openPage("The shell");
    await openPage("The workspace", "--workspace");
  } finally {
    rmSync(home, { recursive: true, force: true });
  }
}

async function openPage(name: string, ...args: string[]): Promise<void> {
  const { window, consoleErrors, quit } = await startApplication(RELEASE_FOLDER, ...args);
  // What the page left for later may fail too.
  await window.evaluate("new Promise(requestIdleCallback).then(() => {})");
  await quit();
  if (consoleErrors.length > 0) throw new Error([`${name} fails:`, ...consoleErrors].join("\n"));
  console.log(`${name} of the release shows its first view.`);
}

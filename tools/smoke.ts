/**
 * Builds the release and the demo, and opens both pages of each: the release's in the window, without
 * a screen, and then both builds' in a browser. Fails if a page does not show its first view, or
 * writes an error to the console.
 */

import { spawn } from "node:child_process";
import { once } from "node:events";
import { rmSync } from "node:fs";
import { join } from "node:path";
import { createInterface } from "node:readline";
import type { Readable } from "node:stream";
import { type Browser, chromium } from "playwright";
import { findBrowser } from "../app/desktop/find-browser.js";
import { startApplication } from "../tests/application.ts";
import { useOwnHome } from "../tests/home.ts";
import { type PagePath, visit } from "../tests/visitor.ts";
import buildRelease, { DEMO_FOLDER, RELEASE_FOLDER } from "./build.ts";

/** Resolves when the page has also done what it left for later. */
const IDLE = "new Promise(requestIdleCallback).then(() => {})";

/**
 * Runs before a web server. It takes a free port and prints it, because a server that is in use on
 * this machine may have the usual one.
 */
const FREE_PORT = `
  import { Server } from "node:net";
  const { listen } = Server.prototype;
  Server.prototype.listen = function (port, ...rest) {
    this.once("listening", () => console.log("port", this.address().port));
    return listen.call(this, 0, ...rest);
  };
`;

export default async function smoke(): Promise<void> {
  await buildRelease();
  await buildRelease(["--demo"]);
  const home = useOwnHome();
  const browser = await chromium.launch({ executablePath: findBrowser() });
  try {
    await check("The shell in the window", () => openWindow());
    await check("The workspace in the window", () => openWindow("--workspace"));
    await openSite(browser, "the web build", RELEASE_FOLDER);
    await openSite(browser, "the demo", DEMO_FOLDER);
  } finally {
    await browser.close();
    rmSync(home, { recursive: true, force: true });
  }
}

/** `open` returns what the page's console has reported as errors. */
async function check(name: string, open: () => Promise<string[]>): Promise<void> {
  const errors = await open().catch(({ message }: Error) => [message]);
  if (errors.length > 0) throw new Error([`${name} fails:`, ...errors].join("\n"));
  console.log(`${name} shows its first view.`);
}

async function openWindow(...args: string[]): Promise<string[]> {
  const { window, consoleErrors, quit } = await startApplication(RELEASE_FOLDER, ...args);
  await window.evaluate(IDLE).finally(quit);
  return consoleErrors;
}

/** Opens both pages in the browser while the web server of the build in `folder` runs. */
async function openSite(browser: Browser, name: string, folder: string): Promise<void> {
  const preload = `data:text/javascript,${encodeURIComponent(FREE_PORT)}`;
  const command = ["--import", preload, join(folder, "web.js")];
  const server = spawn(process.execPath, command, { stdio: ["ignore", "pipe", "inherit"] });
  const ended = once(server, "exit");
  try {
    const address = `http://quibra.localhost:${await readPort(server.stdout)}/`;
    const openPage = async (path: PagePath) => {
      const { page, consoleErrors } = await visit(browser, address, path);
      await page.evaluate(IDLE);
      return consoleErrors;
    };
    await check(`The shell of ${name}`, () => openPage(""));
    await check(`The workspace of ${name}`, () => openPage("workspace.html"));
  } finally {
    server.kill();
    await ended;
  }
}

async function readPort(output: Readable): Promise<string> {
  for await (const line of createInterface(output)) {
    const [, port] = /^port (\d+)$/.exec(line) ?? [];
    if (port) return port;
  }
  throw new Error("The web server did not start.");
}

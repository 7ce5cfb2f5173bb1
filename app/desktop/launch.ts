/** Starts the machine's browser as an application window. */

import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync } from "node:fs";
import type { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import { connectDevTools, type DevTools } from "./devtools.ts";

export interface LaunchOptions {
  browser: string;
  /** The browser's own data folder; the page's databases lie in it. */
  profile: string;
  /** Shown until the entry page loads. */
  startPage: string;
  headless: boolean;
  devTools: boolean;
  width: number;
  height: number;
  x?: number;
  y?: number;
}

export interface Browser {
  process: ChildProcess;
  /** Resolves when the process has ended. */
  ended: Promise<void>;
  devTools: DevTools;
}

/** The application talks to nobody on its own, so neither does its browser. */
const SWITCHES = [
  "--no-first-run",
  "--no-default-browser-check",
  "--no-pings",
  "--disable-background-networking",
  "--disable-breakpad",
  "--disable-client-side-phishing-detection",
  "--disable-component-update",
  "--disable-default-apps",
  "--disable-domain-reliability",
  "--disable-extensions",
  "--disable-quic",
  "--disable-sync",
  "--metrics-recording-only",
  "--hide-crash-restore-bubble",
  // When the disk runs low, the browser would else make room by deleting the user's records.
  "--unlimited-storage",
  // Without these two the browser may ask for the system's keyring; it stores no secret of ours.
  "--password-store=basic",
  "--use-mock-keychain",
  // Translate would offer itself over the user's statements; the other lets the page reach a
  // relay on this machine without a permission prompt.
  "--disable-features=Translate,LocalNetworkAccessChecks",
];

/** A browser that still closes the same profile ends a new one at once; how long to try again. */
const PROFILE_WAIT_MS = 10_000;

export async function launchBrowser(options: LaunchOptions): Promise<Browser> {
  mkdirSync(options.profile, { recursive: true });
  const until = Date.now() + PROFILE_WAIT_MS;
  for (;;) {
    const browser = start(options);
    try {
      await browser.devTools.send("Browser.getVersion");
      return browser;
    } catch (error) {
      const cannotRun = browser.process.pid === undefined;
      if (cannotRun || Date.now() > until) {
        throw new Error(`${options.browser} did not start: ${error}`);
      }
      await wait(300);
    }
  }
}

function start(options: LaunchOptions): Browser {
  const child = spawn(options.browser, switchesFor(options), {
    stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
  });
  // A browser that can't be run at all shows as a closed pipe.
  child.on("error", () => {});
  const ended = new Promise<void>((resolve) => child.once("exit", () => resolve()));
  const [, , , input, output] = child.stdio;
  const devTools = connectDevTools(input as Writable, output as Readable);
  return { process: child, ended, devTools };
}

function switchesFor(options: LaunchOptions): string[] {
  const { width, height, x, y } = options;
  const isRoot = process.getuid?.() === 0;
  return [
    `--app=${options.startPage}`,
    `--user-data-dir=${options.profile}`,
    "--remote-debugging-pipe",
    `--window-size=${width},${height}`,
    ...(x === undefined || y === undefined ? [] : [`--window-position=${x},${y}`]),
    ...SWITCHES,
    // A browser without the user's language pack would call them American, and the page reads
    // "03/04" in a statement by that.
    `--accept-lang=${new Intl.DateTimeFormat().resolvedOptions().locale}`,
    ...(options.headless ? ["--headless=new", "--screen-info={1920x1080}"] : []),
    ...(options.devTools ? ["--auto-open-devtools-for-tabs"] : []),
    // The browser's sandbox can't run as root; the second switch silences its warning bar.
    ...(isRoot ? ["--no-sandbox", "--test-type"] : []),
  ];
}

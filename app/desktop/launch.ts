/** Starts the machine's browser as an application window. */

import { setTimeout as wait } from "node:timers/promises";
import { type Browser, spawnBrowser } from "./browser-process.ts";
import { prepareProfile } from "./profile.ts";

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

const DISABLED_FEATURES = [
  // Translate would offer itself over the user's statements.
  "Translate",
  // The page must reach a relay on this machine without a permission prompt.
  "LocalNetworkAccessChecks",
  // These three contact their servers even when background networking is disabled.
  "AutofillServerCommunication",
  "OptimizationHints",
  "NetworkTimeServiceQuerying",
];

/** The browser refuses to connect to port 1, so requests to this address go nowhere. */
const NOWHERE = "http://127.0.0.1:1";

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
  // The browser may otherwise keep local storage in memory for minutes, and lose it in a crash. The
  // device's id is there, without which the household would take the user for somebody new.
  "--enable-aggressive-domstorage-flushing",
  // Without these two the browser may ask for the system's keyring; it stores no secret of ours.
  "--password-store=basic",
  "--use-mock-keychain",
  // No switch turns off the check for signed-in accounts or all component updates.
  `--gaia-url=${NOWHERE}`,
  `--component-updater=url-source=${NOWHERE}`,
  // A document restored from this cache would have lost its connection to the host.
  "--disable-back-forward-cache",
  // The browser reads only the last switch of this name, so there must be just one.
  `--disable-features=${DISABLED_FEATURES.join(",")}`,
];

/**
 * While an earlier browser is still closing the profile, a new one exits at once: with 0 or 24 if
 * it could reach the earlier one, and with 21 if it could not. It is then started again.
 */
const PROFILE_BUSY_CODES: (number | null)[] = [0, 21, 24];
const PROFILE_WAIT_MS = 10_000;
const RETRY_PAUSE_MS = 300;

/** Resolves once the browser answers. Aborting `signal` stops the browser and rejects. */
export async function launchBrowser(options: LaunchOptions, signal: AbortSignal): Promise<Browser> {
  prepareProfile(options.profile);
  const until = Date.now() + PROFILE_WAIT_MS;
  for (;;) {
    const browser = spawnBrowser(options.browser, switchesFor(options));
    try {
      await browser.awaitStartUp(browser.devTools.send("Browser.getVersion"), signal);
      return browser;
    } catch (error) {
      const { code } = await browser.ended;
      if (!PROFILE_BUSY_CODES.includes(code) || Date.now() > until) throw error;
    }
    await wait(RETRY_PAUSE_MS);
    signal.throwIfAborted();
  }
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

// @ts-check
/**
 * Finds the browser that the window is made of. Plain JavaScript, because the
 * project's set-up runs it before anything is installed.
 */

import { accessSync, constants, realpathSync } from "node:fs";
import { delimiter, join } from "node:path";

/** In order of preference; the first three are what Debian, Google and Microsoft call theirs. */
const NAMES = [
  "chromium",
  "google-chrome-stable",
  "microsoft-edge-stable",
  "google-chrome",
  "microsoft-edge",
  "chromium-browser",
];

const MAC_APPS = [
  "Google Chrome.app/Contents/MacOS/Google Chrome",
  "Microsoft Edge.app/Contents/MacOS/Microsoft Edge",
  "Chromium.app/Contents/MacOS/Chromium",
];

const WINDOWS_PROGRAMS = [
  "Google/Chrome/Application/chrome.exe",
  "Microsoft/Edge/Application/msedge.exe",
  "Chromium/Application/chrome.exe",
];

/**
 * The path of the machine's Chromium, Chrome or Edge, if there is one.
 * `QUIBRA_BROWSER` names one that lies elsewhere.
 * @param {NodeJS.ProcessEnv} [env]
 * @returns {string | undefined}
 */
export function findBrowser(env = process.env) {
  return [env.QUIBRA_BROWSER ?? "", ...candidates(env)].find(isUsable);
}

/** @param {NodeJS.ProcessEnv} env */
function candidates(env) {
  if (process.platform === "darwin") {
    const folders = ["/Applications", join(env.HOME ?? "", "Applications")];
    return folders.flatMap((folder) => MAC_APPS.map((app) => join(folder, app)));
  }
  if (process.platform === "win32") {
    const folders = [env.ProgramFiles, env["ProgramFiles(x86)"], env.LOCALAPPDATA];
    return folders.flatMap((folder) =>
      folder ? WINDOWS_PROGRAMS.map((program) => join(folder, program)) : [],
    );
  }
  const folders = (env.PATH ?? "").split(delimiter).filter(Boolean);
  return NAMES.flatMap((name) => folders.map((folder) => join(folder, name)));
}

/** @param {string} path */
function isUsable(path) {
  if (!path) return false;
  try {
    accessSync(path, constants.X_OK);
    // A browser from a snap can't read a profile in a hidden folder, where ours lies.
    return !realpathSync(path).endsWith("/snap");
  } catch {
    return false;
  }
}

// @ts-check
/** Installs the locked packages and a browser, where they are missing. */

import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findBrowser } from "../app/desktop/find-browser.js";

const ROOT = join(import.meta.dirname, "..");
const OLDEST_NODE = [20, 19];

/** Something that only the user can put right; its message says how. */
export class SetupError extends Error {
  /** @override */
  name = "SetupError";
}

export async function setUp() {
  checkNode();
  installPackages();
  installBrowser();
}

function checkNode() {
  const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
  const [oldestMajor = 0, oldestMinor = 0] = OLDEST_NODE;
  if (major > oldestMajor || (major === oldestMajor && minor >= oldestMinor)) return;
  throw new SetupError(
    `Quibra needs Node ${OLDEST_NODE.join(".")} or newer; this is ${process.versions.node}.`,
  );
}

/** The note holds the lock file that the packages were installed from. */
function installPackages() {
  const note = join(ROOT, "node_modules", ".quibra-lock");
  const lock = createHash("sha256").update(readFileSync(join(ROOT, "package-lock.json")));
  const wanted = lock.digest("hex");
  // An earlier version wrote the note after an install without the tools.
  if (read(note) === wanted && existsSync(join(ROOT, "node_modules", "tsx"))) return;
  console.log("Installing Quibra's packages …");
  // Under npm, its own script is run again: Windows can't start the npm command directly.
  const npm = process.env.npm_execpath;
  const [program, first] = npm ? [process.execPath, [npm]] : ["npm", []];
  // The commands need the build tools, which npm leaves out where NODE_ENV is "production".
  const args = ["ci", "--include=dev", "--no-audit", "--no-fund"];
  run(program, [...first, ...args], "The packages could not be installed.");
  writeFileSync(note, wanted);
}

function installBrowser() {
  if (findBrowser()) return;
  const isDebian = process.platform === "linux" && read("/etc/debian_version") !== undefined;
  if (!isDebian || process.getuid?.() !== 0) {
    const how = isDebian ? " (sudo apt install chromium)" : "";
    throw new SetupError(`Quibra needs Chromium, Chrome or Edge: please install one${how}.`);
  }
  console.log("Installing Chromium …");
  const failure = "Chromium could not be installed.";
  run("apt-get", ["update", "-qq"], failure);
  run("apt-get", ["install", "-y", "-qq", "--no-install-recommends", "chromium"], failure);
}

/**
 * @param {string} program
 * @param {string[]} args
 * @param {string} failure
 */
function run(program, args, failure) {
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  const { status, stdout, stderr } = spawnSync(program, args, { cwd: ROOT, env, encoding: "utf8" });
  if (status === 0) return;
  console.error(stdout, stderr);
  throw new SetupError(failure);
}

/** @param {string} path */
function read(path) {
  try {
    return readFileSync(path, "utf8");
  } catch {
    return undefined;
  }
}

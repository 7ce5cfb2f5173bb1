/** The host's logger: every entry is a line of `quibra.log`, the important ones also reach the console. */

import { appendFileSync, mkdirSync, renameSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { createLogCore, type LogEntry, plainData } from "@quibra/logger";
import { userDataFolder } from "./lib/paths.ts";

export { LEVELS, type LogEntry, type Logger } from "@quibra/logger";

const MAX_SIZE = 5 * 1024 * 1024;

let logPath: string | undefined;

export const { createLogger, setLogLevel, getLogLevel } = createLogCore(append);

/** The log file's path, the same for the life of the process. */
export function _getLogPath(): string {
  logPath ??= join(dataFolder(), "quibra.log");
  return logPath;
}

function dataFolder(): string {
  try {
    return userDataFolder();
  } catch {
    return tmpdir();
  }
}

/** Logging never fails its caller; an entry that can't be written is lost. */
function append(entry: LogEntry): void {
  try {
    const path = _getLogPath();
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    rotate(path);
    appendFileSync(path, `${JSON.stringify(plainData(entry))}\n`);
  } catch {
    // An unwritable folder, say.
  }
}

function rotate(path: string): void {
  const size = statSync(path, { throwIfNoEntry: false })?.size ?? 0;
  if (size < MAX_SIZE) return;
  attempt(() => rmSync(`${path}.3`, { force: true }));
  attempt(() => renameSync(`${path}.2`, `${path}.3`));
  attempt(() => renameSync(`${path}.1`, `${path}.2`));
  attempt(() => renameSync(path, `${path}.1`));
}

/** A step that fails, for want of the older file say, must not keep the next one from running. */
function attempt(step: () => void): void {
  try {
    step();
  } catch {}
}

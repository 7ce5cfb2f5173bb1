/** Reads the host's log, for the log viewer and the developer API. Older files are left out. */

import { readFileSync } from "node:fs";
import { _getLogPath } from "../logger.ts";
import { isMissing } from "./json-file.ts";

/** Its lines, oldest first; none where nothing has been logged yet. */
export function readLog(): { path: string; lines?: string[] } {
  const path = _getLogPath();
  try {
    return { path, lines: readFileSync(path, "utf8").trim().split("\n").filter(Boolean) };
  } catch (error) {
    if (isMissing(error)) return { path };
    throw error;
  }
}

export function tailOf<T>(entries: T[], count: number): T[] {
  return entries.slice(Math.max(entries.length - count, 0));
}

/** Reads the entries of the host's log file. */

import { isRecord } from "@quibra/common";
import { attempt } from "#js/lib/attempt.ts";

/** An entry of the page's log or of the host's. Any field of the latter can be missing. */
export interface LogRow {
  ts?: unknown;
  level?: unknown;
  scope?: unknown;
  msg?: unknown;
  data?: unknown;
}

/** The host logs every line of the page's console as "INFO", and tells its level by this scope. */
const PAGE_LEVELS = new Map<unknown, string>([
  ["Renderer:WARN", "WARN"],
  ["Renderer:ERR", "ERROR"],
]);

/** Returns a line that is no entry as the message of one. */
export function parseLogLine(line: string): LogRow {
  const entry: unknown = attempt(() => JSON.parse(line));
  if (!isRecord(entry)) return { level: "INFO", msg: line };
  const level = PAGE_LEVELS.get(isRecord(entry.data) && entry.data.scope);
  return level ? { ...entry, level } : entry;
}

/** The page's logger: a ring of recent entries, and one backend that gets every entry. */

import { createLogCore, LEVELS, type LevelName, type LogEntry, levelNamed } from "./core.ts";
import { plainData } from "./plain-data.ts";

const RING_SIZE = 500;

let ring: LogEntry[] = [];
let backend: ((entry: LogEntry) => void) | undefined;

const core = createLogCore((entry) => {
  ring.push(entry);
  if (ring.length > RING_SIZE) ring.shift();
  backend?.(entry);
});

export const { createLogger, setLogLevel, getLogLevel } = core;

/** Replaces the backend; called without a function, removes it. It must not throw. */
export function setLogBackend(fn?: ((entry: LogEntry) => void) | null): void {
  backend = fn ?? undefined;
}

/** The recent entries, oldest first: those from `minLevel` up, and of these the last `limit`. */
export function getLogBuffer(minLevel = "debug", limit = 0): LogEntry[] {
  const lowest = LEVELS[levelNamed(minLevel) ?? "debug"];
  const entries = ring.filter(({ level }) => LEVELS[level.toLowerCase() as LevelName] >= lowest);
  return limit ? entries.slice(-limit) : entries;
}

export function exportLogs(): string {
  return JSON.stringify(plainData(ring), null, 2);
}

export function clearLogBuffer(): void {
  ring = [];
}

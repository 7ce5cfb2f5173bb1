/** Routes log entries, console output and uncaught errors into the page's log store. */

import { type EntryLevel, type LogEntry, setLogBackend } from "@quibra/logger";
import { appendLog } from "../store/log-store.ts";
import { getDB } from "../store.ts";
import { entryForError, entryForRejection } from "./failure-entries.ts";

const CONSOLE_LEVELS = { log: "INFO", debug: "DEBUG", warn: "WARN", error: "ERROR" } as const;

/** Call this once, before the rest of the page loads. */
export function startLogCapture(): void {
  setLogBackend(appendLog);
  // Entries are buffered until the database opens, and the first view may never open it.
  getDB().catch(() => {});
  takeOverEarlyCapture();
  window.addEventListener("error", (event) => appendLog(entryForError(event)), true);
  window.addEventListener("unhandledrejection", (event) => appendLog(entryForRejection(event)));
  for (const [method, level] of Object.entries(CONSOLE_LEVELS)) {
    keepConsole(method as keyof typeof CONSOLE_LEVELS, level);
  }
}

function takeOverEarlyCapture(): void {
  const { __earlyLogs__, __earlyErrorHandler__, __earlyRejectionHandler__ } = globalThis;
  for (const entry of __earlyLogs__ ?? []) appendLog(entry);
  globalThis.__earlyLogs__ = null;
  if (__earlyErrorHandler__) window.removeEventListener("error", __earlyErrorHandler__, true);
  if (__earlyRejectionHandler__) {
    window.removeEventListener("unhandledrejection", __earlyRejectionHandler__);
  }
  globalThis.__earlyErrorHandler__ = null;
  globalThis.__earlyRejectionHandler__ = null;
}

function keepConsole(method: keyof typeof CONSOLE_LEVELS, level: EntryLevel): void {
  const print = console[method];
  console[method] = (...args: unknown[]) => {
    print.apply(console, args);
    appendLog(entryForConsole(method, level, args));
  };
}

/** A leading name in brackets, as in "[import] failed", becomes the entry's scope. */
function entryForConsole(method: string, level: EntryLevel, args: unknown[]): LogEntry {
  const [first] = args;
  const scope = typeof first === "string" ? /^\[([^\]]+)\]/.exec(first)?.[1] : undefined;
  const parts = scope ? args.slice(1) : args;
  const words = parts.filter((part) => typeof part !== "object").map((part) => String(part ?? ""));
  const data = parts.find((part) => typeof part === "object" && part !== null);
  return {
    ts: new Date().toISOString(),
    level,
    scope: scope ?? method,
    msg: words.join(" ") || (typeof first === "string" ? first : ""),
    ...(data !== undefined && { data }),
  };
}

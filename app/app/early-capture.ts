/**
 * Keeps errors from before logging is up, so that a script that fails to load
 * still leaves an entry. The page runs it ahead of everything else.
 */

import type { LogEntry } from "@quibra/logger";
import { entryForError, entryForRejection } from "#js/logging/failure-entries.ts";

declare global {
  /** Null once boot logging has taken the entries over. */
  var __earlyLogs__: LogEntry[] | null | undefined;
  var __earlyErrorHandler__: ((event: Event) => void) | null | undefined;
  var __earlyRejectionHandler__: ((event: PromiseRejectionEvent) => void) | null | undefined;
}

globalThis.__earlyLogs__ = [];
globalThis.__earlyErrorHandler__ = (event) => {
  globalThis.__earlyLogs__?.push(entryForError(event));
};
globalThis.__earlyRejectionHandler__ = (event) => {
  globalThis.__earlyLogs__?.push(entryForRejection(event));
};
// Resources that fail to load tell it in the capture phase only.
window.addEventListener("error", globalThis.__earlyErrorHandler__, true);
window.addEventListener("unhandledrejection", globalThis.__earlyRejectionHandler__);

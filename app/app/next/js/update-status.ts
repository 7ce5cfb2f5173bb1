/**
 * What the page knows about updates. The host's notices come at any time and cannot be
 * unsubscribed from, so the page subscribes once and keeps the last state for the About tab.
 */

import { attempt } from "#js/lib/attempt.ts";
import { createEmitter } from "#js/lib/emitter.ts";

export type UpdatePhase = "unknown" | "checking" | "downloading" | "ready" | "current" | "failed";

export interface UpdateStatus {
  phase: UpdatePhase;
  /** These two stay true through later checks. */
  hasDownloaded: boolean;
  hasFailed: boolean;
}

const changes = createEmitter<{ change: [] }>("updates");

let status: UpdateStatus = { phase: "unknown", hasDownloaded: false, hasFailed: false };

export function getUpdateStatus(): UpdateStatus {
  return status;
}

/** Returns a function that unsubscribes. */
export function onUpdateStatus(listener: () => void): () => void {
  return changes.on("change", listener);
}

/** Called once, when the page starts. */
export function watchUpdates(): void {
  const { quib } = globalThis;
  attempt(() => {
    quib?.onUpdateAvailable?.(() => enter("downloading"));
    // The host does not announce a running download again after another check or a reload.
    quib?.onUpdateDownloadProgress?.(() => enter("downloading"));
    quib?.onUpdateDownloaded?.(() => enter("ready"));
    quib?.onUpdateNotAvailable?.(() => enter("current"));
    quib?.onUpdateError?.(() => enter("failed"));
  }, "[updates] subscribing failed");
}

export function checkForUpdates(): void {
  if (!globalThis.quib?.checkForUpdates) return;
  enter("checking");
  attempt(() => globalThis.quib?.checkForUpdates?.(), "[updates] check failed");
}

/** The host quits, installs the downloaded update and starts again. */
export function installUpdate(): void {
  attempt(() => globalThis.quib?.installUpdate?.(), "[updates] install failed");
}

function enter(phase: UpdatePhase): void {
  if (phase === status.phase) return;
  status = {
    phase,
    hasDownloaded: status.hasDownloaded || phase === "ready",
    hasFailed: status.hasFailed || phase === "failed",
  };
  changes.emit("change");
}

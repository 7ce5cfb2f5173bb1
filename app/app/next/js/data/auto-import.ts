/**
 * Takes the files that the host finds in watched folders. Until it can store
 * them it registers for none, so that they wait in the host.
 */

export interface AutoImportOptions {
  /** Shows the mounted view afresh after stored data changed. */
  onRefresh(): void;
}

export function startAutoImport(_options: AutoImportOptions): void {}

/** The shell is up: files that arrived meanwhile may be stored now. */
export function markAutoImportReady(): void {}

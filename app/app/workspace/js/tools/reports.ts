/** What the tools that change many payments report, so that the change can be undone. */

import type { BatchChanges, BatchSnapshot } from "#js/batch-changes.ts";

export interface EditReport {
  /** The ids of the rows that changed. */
  changed: readonly number[];
  oldValues: readonly BatchSnapshot[];
  descReplaceUsed: boolean;
}

export interface BatchEditReport extends EditReport {
  changes: BatchChanges;
}

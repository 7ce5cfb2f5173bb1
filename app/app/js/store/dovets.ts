/** Stores dovets, which are the workbench's tasks, and imports them from the earlier tracker. */

import { isRecord, messageOf } from "@quibra/common";
import type { WorkbenchRecord } from "./workbench.ts";
import { createRepository, isAmong, type WorkbenchFilters } from "./workbench-repository.ts";

export interface Dovet extends WorkbenchRecord {
  /** The dovet's id in the earlier tracker, if it was imported from there. */
  legacyId?: string;
  /** "open", "in_progress", "waiting", "needs_review", "done" or "archived" */
  status?: string;
  assignee?: string;
  /** Markdown. */
  body?: string;
}

export interface DovetFilters extends WorkbenchFilters {
  status?: string | readonly string[];
  assignee?: string;
}

export interface DovetMigrationResult {
  total: number;
  inserted: number;
  updated: number;
  errors: { legacyId: string | undefined; message: string }[];
}

export interface DovetMigrationOptions {
  /** Called after every row, including one that failed. */
  onProgress?(done: number, total: number, legacyId: string | undefined): void;
}

const DEFAULT_BUNDLE_VERSION = 1;

const dovets = createRepository<Dovet, DovetFilters>({
  store: "dovets",
  entityType: "Dovet",
  passes: (row, { status, assignee }) =>
    isAmong(row.status, status) && isAmong(row.assignee, assignee),
});

export const {
  save: saveDovet,
  get: getDovet,
  list: listDovets,
  count: countDovets,
  patch: patchDovet,
  softDelete: softDeleteDovet,
  restore: restoreDovet,
} = dovets;

/** Finds a dovet by its code or, failing that, by its id in the earlier tracker. */
export function getDovetByCode(codeOrLegacy: string): Promise<Dovet | null> {
  return dovets.find(["code", "legacyId"], codeOrLegacy, "byCode");
}

/**
 * Imports a bundle from the earlier tracker: `{ bundleVersion: 1, dovets: [{ legacyId, … }] }`.
 * Importing it again updates the same dovets. A row that fails does not stop the others.
 */
export async function applyDovetMigration(
  bundle: unknown,
  { onProgress }: DovetMigrationOptions = {},
): Promise<DovetMigrationResult> {
  const rows = rowsOf(bundle);
  const result: DovetMigrationResult = { total: rows.length, inserted: 0, updated: 0, errors: [] };
  for (const [index, row] of rows.entries()) {
    try {
      const action = await importRow(row);
      result[action] += 1;
    } catch (error) {
      result.errors.push({ legacyId: row.legacyId, message: messageOf(error) });
    }
    onProgress?.(index + 1, rows.length, row.legacyId);
  }
  return result;
}

function rowsOf(bundle: unknown): Partial<Dovet>[] {
  if (!isRecord(bundle)) throw new Error("applyDovetMigration: bundle is required");
  if (bundle.bundleVersion !== DEFAULT_BUNDLE_VERSION) {
    throw new Error(`applyDovetMigration: unsupported bundleVersion ${bundle.bundleVersion}`);
  }
  if (!Array.isArray(bundle.dovets)) {
    throw new Error("applyDovetMigration: bundle.dovets must be an array");
  }
  return bundle.dovets.map((row) => (isRecord(row) ? row : {}));
}

function importRow(row: Partial<Dovet>): Promise<"inserted" | "updated"> {
  return dovets.withWriteLock(async (save) => {
    const { legacyId } = row;
    if (legacyId === undefined || legacyId === "") throw new Error("The row has no legacyId");
    // Search `legacyId` only: a dovet whose code happens to equal this id is unrelated.
    const earlier = await dovets.find(["legacyId"], legacyId, "byLegacy");
    await save(earlier ? { ...row, id: earlier.id, code: earlier.code } : row);
    return earlier ? "updated" : "inserted";
  });
}

/** Records which statement files were imported and how many rows each one added. */

import { descending } from "../lib/text.ts";
import { idbGetAll, read, write } from "./connection.ts";

export interface ImportHistoryEntry {
  id: number;
  filename: string;
  account: string;
  format: string;
  added: number;
  /** The number of rows that were already stored. */
  skipped: number;
  importedAt: string;
}

export async function recordImport(
  entry: Omit<ImportHistoryEntry, "id" | "importedAt">,
): Promise<void> {
  const { filename, account, format, added, skipped } = entry;
  const importedAt = new Date().toISOString();
  await write(["import_history"], (history) =>
    history.add({ filename, account, format, added, skipped, importedAt }),
  );
}

/** Returns the entries, newest first. */
export async function getImportHistory(): Promise<ImportHistoryEntry[]> {
  const entries = await read(["import_history"], idbGetAll<ImportHistoryEntry>);
  // Reversing first puts the later entry on top when two have the same timestamp.
  return entries.reverse().sort((a, b) => descending(a.importedAt, b.importedAt));
}

export async function clearImportHistory(): Promise<void> {
  await write(["import_history"], (history) => history.clear());
}

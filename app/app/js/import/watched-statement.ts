import type { AutoImportMessage } from "@quibra/common";
import { type ImportOptions, importText, type StatementResult } from "./import-text.ts";

/**
 * Imports a statement from a watched folder, and tells the host once whether that succeeded. The
 * host offers a file that failed again at its next start. Whatever the caller does with the result
 * comes too late to change the answer.
 */
export async function importWatchedStatement(
  { csvText = "", accountName, bookmarkKey = "" }: Partial<AutoImportMessage>,
  options?: ImportOptions,
): Promise<StatementResult> {
  let isImported = false;
  try {
    const result = await importText(csvText, accountName, options);
    isImported = true;
    return result;
  } finally {
    globalThis.quib?.autoImportDone?.(bookmarkKey, isImported);
  }
}

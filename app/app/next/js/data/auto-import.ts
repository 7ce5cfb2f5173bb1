/** Stores the statements and notes that the host hands over, and tells it how each of them fared. */

import {
  type AutoImportMessage,
  createQueue,
  type DocFileRemovedMessage,
  type DocImportMessage,
  messageOf,
} from "@quibra/common";
import { withContent } from "#js/import/host-file.ts";
import { importText } from "#js/import/import-text.ts";
import { importWatchedStatement } from "#js/import/watched-statement.ts";
import { attempt } from "#js/lib/attempt.ts";
import { listOf } from "#js/lib/lists.ts";
import { withoutExtension } from "#js/lib/text.ts";
import { ingestDocumentFile, markFileStale } from "./document-ingestor.ts";
import {
  createBatchReporter,
  type ImportReporter,
  tellFailure,
  tellImported,
  tellUnreadable,
} from "./import-notices.ts";

export interface AutoImportOptions {
  /** Called after stored data has changed. */
  onRefresh?(): void;
}

/** Deals with one of the host's notices, never fails, and tells whether stored data changed. */
type Task<Notice> = (notice: Notice) => Promise<boolean>;

let becomeReady: () => void;
const ready = new Promise<void>((resolve) => {
  becomeReady = resolve;
});

/** What arrives from now on waits for `markAutoImportReady`. In a plain browser nothing does. */
export function startAutoImport({ onRefresh }: AutoImportOptions = {}): void {
  // Each kind in the order of its arrival, but a thousand notes keep no statement waiting.
  const [statements, notes] = [createQueue(), createQueue()];
  const queued =
    <Notice>(queue: typeof notes, task: Task<Notice>) =>
    (notice: Notice) =>
      void queue(async () => {
        await ready;
        if (await task(notice)) attempt(() => onRefresh?.(), "[AutoImport] refresh failed");
      });

  const report = createBatchReporter(statements);
  const { quib } = globalThis;
  quib?.onAutoImport?.(queued(statements, (message) => importWatchedFile(message, report)));
  quib?.onMenuImport?.(queued(statements, importChosenFiles));
  quib?.docs?.onAutoImport?.(queued(notes, ingestNote));
  quib?.docs?.onFileRemoved?.(queued(notes, noteRemoval));
}

/** The shell is up: files that arrived meanwhile may be stored now. */
export function markAutoImportReady(): void {
  becomeReady();
}

async function importWatchedFile(
  message: Partial<AutoImportMessage> | undefined,
  report: ImportReporter,
): Promise<boolean> {
  const { csvText, fileName, relativePath = "" } = message ?? {};
  try {
    const result = await importWatchedStatement(message ?? {});
    const { added, duplicates, skipped, unreadable } = result;
    console.log(`[AutoImport] ${relativePath} → +${added} (${duplicates} dup, ${skipped} skipped)`);
    report(fileName ?? relativePath, result);
    tellUnreadable(relativePath, unreadable);
    return added > 0;
  } catch (error) {
    console.error("[AutoImport] failed", fileName, error);
    // A browser leaves an empty file in the folder while it downloads the real one.
    if (csvText) tellFailure(relativePath, error);
    return false;
  }
}

async function importChosenFiles(paths?: string[]): Promise<boolean> {
  let total = 0;
  for (const path of listOf(paths)) {
    try {
      total += await importChosenFile(path);
    } catch (error) {
      console.error("[MenuImport] failed", path, error);
      tellFailure(path, error);
    }
  }
  return total > 0;
}

/** Gives the number of new rows. */
async function importChosenFile(path: string): Promise<number> {
  const file = withContent(await globalThis.quib?.readFile?.(path));
  if ("error" in file) {
    console.warn("[MenuImport] read failed", path, file.error);
    tellFailure(path, file.error);
    return 0;
  }
  const result = await importText(file.content, withoutExtension(file.name));
  console.log(`[MenuImport] ${file.name} → +${result.added} (${result.duplicates} dup)`);
  tellImported(file.name, result);
  tellUnreadable(file.name, result.unreadable);
  return result.added;
}

async function ingestNote(message?: Partial<DocImportMessage>): Promise<boolean> {
  if (!message?.absolutePath) return false;
  const { absolutePath, relativePath } = message;
  const result = await ingestDocumentFile(message).catch((error) => {
    console.error("[DocImport] failed", relativePath, error);
    globalThis.quib?.docs?.autoImportDone?.(absolutePath, false, messageOf(error));
  });
  if (!result) return false;
  globalThis.quib?.docs?.autoImportDone?.(absolutePath, true);

  const told = `[DocImport] ${result.action} ${relativePath}`;
  if (result.action === "aliased" || result.action === "dovet") console.log(told);
  if (result.action !== "inserted" && result.action !== "updated") return false;
  console.log(`${told} → ${result.code || result.id}`);
  return true;
}

async function noteRemoval(message?: Partial<DocFileRemovedMessage>): Promise<boolean> {
  if (!message?.absolutePath) return false;
  const result = await markFileStale(message.absolutePath).catch((error) => {
    console.error("[DocImport] mark-stale failed", error);
  });
  if (!result || result.alreadyStale) return false;
  console.log(`[DocImport] marked stale: ${message.absolutePath}`);
  return true;
}

/** Makes Documents of the files in watched note folders, and keeps them up to date. */

import type { DocImportMessage } from "@quibra/common";
import { isPresent } from "#js/lib/records.ts";
import {
  codeFromFilename,
  inferFromPath,
  isSupportedDocFile,
  shouldIgnore,
  titleFromPath,
} from "./document-path-rules.ts";
import { applyFrontmatterOverride, parseFrontmatter } from "./front-matter.ts";
import { type Reconciliation, saveDocumentReconciled } from "./store-adapter.ts";

export { markDocumentFileStale as markFileStale } from "./store-adapter.ts";

export type DocIngestResult =
  | Reconciliation
  | { action: "skipped"; reason: "missing-fields" | "unsupported-path" | "no-rule-match" }
  | { action: "dovet"; reason: "handed-to-dovet-adapter" };

export type IngestTally = Record<DocIngestResult["action"], number>;

/** A file that is no note is skipped. It rejects only when the store fails. */
export async function ingestDocumentFile(
  message: Partial<DocImportMessage> = {},
): Promise<DocIngestResult> {
  const { absolutePath, relativePath, fileText, rootId, mtime, sha256 } = message;
  if (!absolutePath || !relativePath || !isPresent(fileText)) {
    return { action: "skipped", reason: "missing-fields" };
  }
  if (shouldIgnore(relativePath) || !isSupportedDocFile(relativePath)) {
    return { action: "skipped", reason: "unsupported-path" };
  }
  const shape = inferFromPath(relativePath);
  if (!shape) return { action: "skipped", reason: "no-rule-match" };
  if ("handler" in shape) return { action: "dovet", reason: "handed-to-dovet-adapter" };

  const { frontmatter, body } = parseFrontmatter(fileText);
  const merged = applyFrontmatterOverride(shape, frontmatter);
  merged.code ??= codeFromFilename(relativePath) ?? undefined;
  return saveDocumentReconciled({
    merged,
    fileMeta: { absolutePath, rootId, mtime, sha256, body },
    titleFallback: titleFromPath(relativePath),
  });
}

/** For a caller with a whole scan at hand. A file that fails counts as skipped. */
export async function ingestBatch(
  messages: readonly Partial<DocImportMessage>[],
): Promise<IngestTally> {
  const tally = { inserted: 0, updated: 0, unchanged: 0, aliased: 0, skipped: 0, dovet: 0 };
  for (const message of messages) {
    const result = await ingestDocumentFile(message).catch((error) => {
      console.error("[doc-ingest] failed", message.relativePath, error);
    });
    tally[result?.action ?? "skipped"] += 1;
  }
  return tally;
}

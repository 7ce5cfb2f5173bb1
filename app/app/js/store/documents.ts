/** Stores the workbench's notes and other texts, including those from watched folders. */

import { listOf } from "../lib/lists.ts";
import { withFields } from "../lib/records.ts";
import { isBlank } from "../lib/text.ts";
import { getDB } from "./connection.ts";
import type { WorkbenchRecord } from "./workbench.ts";
import { createRepository, holds, isAmong, type WorkbenchFilters } from "./workbench-repository.ts";

export interface Document extends WorkbenchRecord {
  /** For a file, this is the text after its front matter. */
  body?: string;
  format: string;
  /** The Document's kinds, such as "note", "kb" or "doc". */
  intent: string[];
  tags: string[];
  sections: unknown[];
  /** The digest of the whole file, as it was last stored. */
  originalSha256?: string;
  source?: DocumentSource;
  /** This is set only while the Document is archived. */
  archivedAt?: string;
}

/** The file that a Document comes from. */
export interface DocumentSource {
  origin?: "imported-file";
  /** The absolute path. It becomes "<stale:…>" once the file has been removed. */
  path: string;
  /** The watched folder. */
  rootId?: string;
  mtime?: number;
  importedAt?: string;
  /** Other places where the same content was found. */
  aliasPaths?: string[];
}

export interface DocumentFilters extends WorkbenchFilters {
  includeArchived?: boolean;
  intent?: string;
  format?: string | readonly string[];
}

/** A file from a watched folder. */
export interface DocumentFile {
  /**
   * Metadata from the path and the front matter. Except for `code`, only a new Document uses it.
   */
  merged: Partial<Pick<Document, "intent" | "format" | "tags" | "code" | "title">>;
  fileMeta: {
    absolutePath: string;
    rootId?: string;
    mtime?: number;
    sha256?: string;
    body: string;
  };
  titleFallback?: string;
}

export interface Reconciliation {
  action: "inserted" | "updated" | "unchanged" | "aliased";
  id: string;
  code: string;
}

const STALE_PREFIX = "<stale:";

/** The fields that match a file to its Document. */
type FileFacts = Pick<Document, "id" | "source" | "originalSha256">;

/**
 * Caches the `FileFacts` of all Documents. These fields have no index, and rereading every Document
 * for each file of a large folder would take minutes.
 */
let known: { db: IDBDatabase; facts: Map<string, FileFacts> } | undefined;

const documents = createRepository<Document, DocumentFilters>({
  store: "documents",
  entityType: "Document",
  defaults: ({ format, intent, tags, sections }) => ({
    format: format || "markdown",
    intent: listOf(intent),
    tags: listOf(tags),
    sections: listOf(sections),
  }),
  onSaved: noteFacts,
  passes: (row, { includeArchived, intent, format }) =>
    (includeArchived || !row.archivedAt) &&
    holds(row.intent, intent) &&
    isAmong(row.format, format),
});

export const {
  save: saveDocument,
  get: getDocument,
  list: listDocuments,
  count: countDocuments,
  patch: patchDocument,
  softDelete: softDeleteDocument,
  restore: restoreDocument,
} = documents;

/** Finds deleted and archived Documents too. */
export function getDocumentByCode(code: string): Promise<Document | null> {
  return documents.find(["code"], code, "byCode");
}

export function archiveDocument(id: string): Promise<Document | null> {
  return documents.patch(id, { archivedAt: new Date().toISOString() });
}

export function unarchiveDocument(id: string): Promise<Document | null> {
  return documents.patch(id, { archivedAt: undefined });
}

/** Updates the file's Document, or creates one. Concurrent calls run one at a time. */
export function saveDocumentReconciled(file: DocumentFile): Promise<Reconciliation> {
  return documents.withWriteLock(async (save) => {
    const outcome = await reconcile(file);
    const { id, code } = "record" in outcome ? await save(outcome.record) : outcome.stored;
    return { action: outcome.action, id, code };
  });
}

/** Marks a removed file's Document as stale. Returns null if no Document has that path. */
export async function markDocumentFileStale(
  absolutePath: string,
): Promise<{ id: string; alreadyStale: boolean } | null> {
  if (!absolutePath) return null;
  return documents.withWriteLock(async (save) => {
    const match = await findLive(({ source }) => source?.path === absolutePath);
    if (!match) return null;
    if (parseSourcePath(absolutePath).isStale) return { id: match.id, alreadyStale: true };
    await save({ ...match, source: { ...match.source, path: stalePath(absolutePath) } });
    return { id: match.id, alreadyStale: false };
  });
}

/** Splits a stored source path into the file's own path and whether that file has gone. */
export function parseSourcePath(stored: string): { path: string; isStale: boolean } {
  const isStale = stored.startsWith(STALE_PREFIX);
  return { path: isStale ? stored.slice(STALE_PREFIX.length, -1) : stored, isStale };
}

function stalePath(absolutePath: string): string {
  return `${STALE_PREFIX}${absolutePath}>`;
}

/** Either the record to save, or the stored row if nothing needs saving. */
type Outcome = Pick<Reconciliation, "action"> &
  ({ record: Partial<Document> } | { stored: Document });

/** Matches a file by its code, then its path, then its content, and last a removed file's path. */
async function reconcile(file: DocumentFile): Promise<Outcome> {
  const { absolutePath, sha256, body } = file.fileMeta;
  const byCode = file.merged.code ? await getDocumentByCode(file.merged.code) : null;
  if (byCode) return refresh(byCode, file);

  const stale = stalePath(absolutePath);
  const byPath = await findLive(
    ({ source, originalSha256 }) =>
      source?.path === absolutePath ||
      source?.aliasPaths?.includes(absolutePath) ||
      (source?.path === stale && sha256 && sha256 === originalSha256),
  );
  if (byPath) return refresh(byPath, file);

  // Every note starts out empty, so two blank files do not count as the same note.
  const twin = sha256 && !isBlank(body) && (await findLive((row) => row.originalSha256 === sha256));
  if (twin) {
    const aliasPaths = [...listOf(twin.source?.aliasPaths), absolutePath];
    const source = { path: absolutePath, ...twin.source, aliasPaths };
    return { action: "aliased", record: { ...twin, source } };
  }

  // A renamed note lives on under its alias, so a new file with its old name must not replace it.
  const removed = await findLive(
    ({ source }) => source?.path === stale && !source.aliasPaths?.length,
  );
  return removed ? refresh(removed, file) : { action: "inserted", record: newDocument(file) };
}

function refresh(stored: Document, { fileMeta }: DocumentFile): Outcome {
  const { absolutePath: path, mtime, sha256, body } = fileMeta;
  if (sha256 && sha256 === stored.originalSha256) {
    const { source } = stored;
    if (source?.path === stalePath(path)) {
      return { action: "unchanged", record: { ...stored, source: { ...source, path, mtime } } };
    }
    return source && source.mtime !== mtime
      ? { action: "unchanged", record: { ...stored, source: { ...source, mtime } } }
      : { action: "unchanged", stored };
  }
  const rootId = stored.source?.rootId || fileMeta.rootId || undefined;
  const source = withFields<DocumentSource>({ ...stored.source, path }, { mtime, rootId });
  return { action: "updated", record: { ...stored, body, originalSha256: sha256, source } };
}

function newDocument({ merged, fileMeta, titleFallback }: DocumentFile): Partial<Document> {
  const { title, format, intent, tags, code } = merged;
  const { absolutePath: path, rootId, mtime, sha256, body } = fileMeta;
  const importedAt = new Date().toISOString();
  return {
    title: title || titleFallback || "Untitled",
    body,
    format,
    intent,
    tags,
    originalSha256: sha256,
    source: { origin: "imported-file", path, ...(rootId && { rootId }), mtime, importedAt },
    code,
  };
}

/**
 * Returns the matching Document with the lowest id, ignoring deleted ones. The caller must hold the
 * write lock.
 */
async function findLive(matches: (facts: FileFacts) => unknown): Promise<Document | undefined> {
  const db = await getDB();
  if (known?.db !== db) {
    const all = await listDocuments({ includeArchived: true, includeDeleted: true });
    known = { db, facts: new Map() };
    for (const row of all) noteFacts(row);
  }
  const ids = [...known.facts.values()].filter(matches).map(({ id }) => id);
  for (const id of ids.sort()) {
    const row = await getDocument(id);
    if (row && !row.deletedAt && matches(row)) return row;
  }
  return undefined;
}

function noteFacts({ id, source, originalSha256 }: Document): void {
  known?.facts.set(id, { id, source, originalSha256 });
}

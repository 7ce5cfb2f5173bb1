/** The workbench's notes and other texts, those from watched folders among them. */

import { listOf } from "../lib/lists.ts";
import { withFields } from "../lib/records.ts";
import { isBlank } from "../lib/text.ts";
import { getDB } from "./connection.ts";
import type { WorkbenchRecord } from "./workbench.ts";
import { createRepository, holds, isAmong, type WorkbenchFilters } from "./workbench-repository.ts";

export interface Document extends WorkbenchRecord {
  /** Of a file, the text after its front matter. */
  body?: string;
  format: string;
  /** What it is: "note", "kb", "doc" and the like. */
  intent: string[];
  tags: string[];
  sections: unknown[];
  /** The digest of the whole file, as it was last stored. */
  originalSha256?: string;
  source?: DocumentSource;
  /** There only while the Document is archived. */
  archivedAt?: string;
}

/** The file that a Document comes from. */
export interface DocumentSource {
  origin?: "imported-file";
  /** Absolute; "<stale:…>" once the file has gone. */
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
  /** What its path and its front matter say. But for the code, it counts only for a new Document. */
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

/** What a file is known by. */
type FileFacts = Pick<Document, "id" | "source" | "originalSha256">;

/** Of all Documents. These have no index, and reading them all for each of many files takes minutes. */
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

/** Brings the file's Document up to date, or makes one. Files that arrive at once take turns. */
export function saveDocumentReconciled(file: DocumentFile): Promise<Reconciliation> {
  return documents.inTurn(async (save) => {
    const outcome = await reconcile(file);
    const { id, code } = "record" in outcome ? await save(outcome.record) : outcome.stored;
    return { action: outcome.action, id, code };
  });
}

/** The file has gone. Its Document stays, and says so. Null when no Document has that path. */
export async function markDocumentFileStale(
  absolutePath: string,
): Promise<{ id: string; alreadyStale: boolean } | null> {
  if (!absolutePath) return null;
  return documents.inTurn(async (save) => {
    const match = await findLive(({ source }) => source?.path === absolutePath);
    if (!match) return null;
    await save({ ...match, source: { ...match.source, path: stalePath(absolutePath) } });
    return { id: match.id, alreadyStale: false };
  });
}

function stalePath(absolutePath: string): string {
  return `${STALE_PREFIX}${absolutePath}>`;
}

/** What there is to save, or the row that stays as it is. */
type Outcome = Pick<Reconciliation, "action"> &
  ({ record: Partial<Document> } | { stored: Document });

/** A file is known by its code, its path, its content, or last by the path of a removed file. */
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

  // All notes begin empty. That makes no two of them the same note.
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

/** Of those that match and are not deleted, the one with the lowest id. For whoever has the turn. */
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

/**
 * Reads and writes the payments that the phone app keeps in the user's private CloudKit database, for
 * computers without the native sync helper. Nothing starts it yet. A caller configures it, signs the
 * user in, runs a sync, and stores the result. The page's security policy must then allow the library.
 */

import { CLOUDKIT_CONTAINER } from "@quibra/common/build-settings";
import { readJsonPref, removePref, writeJsonPref } from "../lib/prefs.ts";
import { fieldOf, textOf } from "../lib/records.ts";
import {
  type CKResponse,
  type Container,
  type Database,
  type Environment,
  type Library,
  loadLibrary,
  NOT_SET_UP,
} from "./library.ts";
import {
  type CKRecord,
  type CloudTransaction,
  mapCKRecordToTransaction,
  mapTransactionToCKRecord,
  RECORD_TYPE,
} from "./records.ts";

export {
  type CKRecord,
  type CloudTransaction,
  mapCKRecordToTransaction,
  mapTransactionToCKRecord,
} from "./records.ts";
export { decodeBplistStringArray, encodeBplistStringArray } from "./string-arrays.ts";

/** Gets the payments of one page, and how many there have been so far. */
export type OnBatch = (batch: CloudTransaction[], total: number) => void;

export interface SyncState {
  /** Where the next sync goes on. Without it, the next sync fetches everything. */
  syncToken: string | null;
  lastSyncAt: string | null;
}

export interface SyncResult {
  transactions: CloudTransaction[];
  /** The names of the deleted records. A full sync does not tell them. */
  deleted: string[];
  isFullSync: boolean;
}

/** Thrown when the record has been changed elsewhere since it was read. */
export class ConflictError extends Error {
  readonly code = "CONFLICT";
  readonly serverRecord: CloudTransaction;

  constructor(serverRecord: CloudTransaction) {
    super("Conflict: server record is newer");
    this.serverRecord = serverRecord;
  }
}

const STATE_KEY = "cloudkit_sync_state";

let library: Library | undefined;
let container: Container | undefined;

/** Loads Apple's library if need be. Call this first, and again to change the settings. */
export async function configure(
  apiToken: string,
  env: Environment = "production",
): Promise<Container> {
  if (CLOUDKIT_CONTAINER === "") throw new Error(NOT_SET_UP);
  library ??= globalThis.CloudKit ?? (await loadLibrary());
  library.configure({
    containers: [
      {
        containerIdentifier: CLOUDKIT_CONTAINER,
        apiTokenAuth: { apiToken, persist: true },
        environment: env,
      },
    ],
  });
  container = library.getDefaultContainer();
  return container;
}

export function isConfigured(): boolean {
  return container !== undefined;
}

/** Signs the user in. Returns null if the user cancels. */
export async function authenticate(): Promise<unknown> {
  if (!container) throw new Error("CloudKit not configured — set API token first");
  return identityIn(await container.setUpAuth());
}

/** Returns the identity of the user who is signed in, or null. */
export async function getAuthStatus(): Promise<unknown> {
  try {
    return identityIn(await container?.fetchCurrentUserIdentity());
  } catch {
    return null;
  }
}

export async function signOut(): Promise<void> {
  await container?.signOut();
}

/** Fetches every payment. */
export async function fetchTransactions(
  onBatch?: OnBatch,
): Promise<{ transactions: CloudTransaction[]; cursor: null }> {
  const { transactions } = await readPages(null, queryPage, onBatch);
  return { transactions, cursor: null };
}

/** Fetches one page of the changes since the token was given, or since the beginning. */
export async function fetchChanges(syncToken: string | null): Promise<{
  transactions: CloudTransaction[];
  deletedRecordNames: string[];
  nextSyncToken: string | null;
  moreComing: boolean;
}> {
  const from = syncToken ? { syncToken } : {};
  const response = await database().fetchRecordChanges(RECORD_TYPE, from);
  checkResponse(response, "changes");
  return {
    transactions: transactionsIn(response),
    deletedRecordNames: (response.deletedRecords ?? []).map(({ recordName }) => recordName),
    nextSyncToken: response.syncToken ?? null,
    moreComing: response.moreComing ?? false,
  };
}

/**
 * Saves the payment over the record that it was read from, or as a new one, and returns the saved
 * record. Throws a `ConflictError` if the record has changed since.
 */
export async function saveTransaction(
  transaction: Partial<CloudTransaction>,
): Promise<CKRecord | undefined> {
  const records = database();
  const { _ck_recordName, _ck_changeTag } = transaction;
  const record = mapTransactionToCKRecord(transaction, _ck_recordName, _ck_changeTag);
  const response = await records.saveRecords([record]);
  const [error] = (response.hasErrors && response.errors) || [];
  if (error?.ckErrorCode === "SERVER_RECORD_CHANGED") {
    throw new ConflictError(mapCKRecordToTransaction(error.serverRecord ?? {}));
  }
  checkResponse(response, "save");
  return response.records?.[0];
}

export function loadSyncState(): SyncState {
  const stored = readJsonPref(STATE_KEY);
  return {
    syncToken: textOf(fieldOf(stored, "syncToken")) || null,
    lastSyncAt: textOf(fieldOf(stored, "lastSyncAt")) || null,
  };
}

export function saveSyncState(state: SyncState): void {
  writeJsonPref(STATE_KEY, state);
}

/** Makes the next sync a full one. */
export function clearSyncState(): void {
  removePref(STATE_KEY);
}

/**
 * Fetches what has changed since the last sync, or everything if there is no token to go on from or
 * `force` is true. If it fails, the next sync starts from the same place.
 */
export async function runSync({
  force = false,
  onBatch,
}: {
  force?: boolean;
  onBatch?: OnBatch;
} = {}): Promise<SyncResult> {
  const { syncToken } = loadSyncState();
  const isFullSync = force || syncToken === null;
  const deleted: string[] = [];
  const changesPage = async (from: string | null): Promise<Page> => {
    const { transactions, deletedRecordNames, nextSyncToken, moreComing } =
      await fetchChanges(from);
    deleted.push(...deletedRecordNames);
    return { transactions, next: nextSyncToken, moreComing };
  };
  // A query gives no token for later changes, so the sync after a full one is a full one too.
  const { transactions, next } = isFullSync
    ? { ...(await fetchTransactions(onBatch)), next: null }
    : await readPages(syncToken, changesPage, onBatch);
  saveSyncState({ syncToken: next, lastSyncAt: new Date().toISOString() });
  return { transactions, deleted, isFullSync };
}

interface Page {
  transactions: CloudTransaction[];
  /** Where the next page begins. */
  next: string | null;
  moreComing: boolean;
}

/** Reads page after page. `next` of the result is that of the last page. */
async function readPages(
  start: string | null,
  readPage: (from: string | null) => Promise<Page>,
  onBatch?: OnBatch,
): Promise<Omit<Page, "moreComing">> {
  const transactions: CloudTransaction[] = [];
  const starts = new Set([null, start]);
  for (let from = start; ; ) {
    const { transactions: batch, next, moreComing } = await readPage(from);
    transactions.push(...batch);
    onBatch?.(batch, transactions.length);
    if (!moreComing) return { transactions, next };
    // Reading the same pages again would never end.
    if (starts.has(next)) throw new Error("CloudKit did not say where the next records begin");
    starts.add(next);
    from = next;
  }
}

async function queryPage(continuationMarker: string | null): Promise<Page> {
  const response = await database().performQuery({
    recordType: RECORD_TYPE,
    ...(continuationMarker && { continuationMarker }),
  });
  checkResponse(response, "query");
  return {
    transactions: transactionsIn(response),
    next: response.continuationMarker ?? null,
    moreComing: response.moreComing ?? false,
  };
}

function transactionsIn({ records = [] }: CKResponse): CloudTransaction[] {
  return records.map(mapCKRecordToTransaction);
}

function checkResponse({ hasErrors, errors }: CKResponse, what: string): void {
  if (!hasErrors) return;
  const { ckErrorCode, reason } = errors?.[0] ?? {};
  throw new Error(`CloudKit ${what} error: ${ckErrorCode} — ${reason}`);
}

function database(): Database {
  if (!container) throw new Error("CloudKit not configured");
  return container.privateCloudDatabase;
}

function identityIn(response: unknown): unknown {
  return fieldOf(response, "userIdentity") ?? null;
}

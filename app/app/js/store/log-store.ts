/**
 * Keeps the page's recent log in the database. Both console output and the logger feed into this
 * module, so it must never log, print or throw.
 */

import { type LogEntry, plainData } from "@quibra/logger";
import { DAY_MS } from "../lib/days.ts";
import { idbComplete, inTransaction, openTransaction, requestResult } from "../lib/idb.ts";

export interface StoredLogEntry extends LogEntry {
  id: number;
}

export interface LogFilter {
  /** The level's exact name, or "all". */
  level?: string;
  /** Matches any part of the scope, ignoring case. */
  scope?: string;
  /** The number of most recent entries to return, or 0 for all. */
  limit?: number;
}

const MAX_ENTRIES = 5000;
/** Pruning removes this many extra entries, so that not every append has to prune. */
const PRUNE_BATCH = 500;
const MAX_AGE_MS = 14 * DAY_MS;
const APPENDS_PER_AGE_PRUNE = 200;

let db: IDBDatabase | undefined;
let queue: LogEntry[] = [];
let writing = false;
let appendsSinceAgePrune = 0;

/** Connects the log to the database and writes, in order, the entries queued so far. */
export function initLogStore(connection: IDBDatabase): void {
  db = connection;
  void writeQueue();
  void pruneOlderThan(MAX_AGE_MS);
}

export function appendLog({ ts, level, scope, msg, data }: LogEntry): void {
  const entry = { ts, level, scope, msg };
  queue.push(data === undefined ? entry : { ...entry, data: plainData(data) });
  if (queue.length > MAX_ENTRIES) queue.splice(0, 1 + PRUNE_BATCH);
  void writeQueue();
}

/** Returns the matching stored entries, oldest first. */
export async function getLogHistory(filter: LogFilter = {}): Promise<StoredLogEntry[]> {
  const { level = "all", scope = "", limit = MAX_ENTRIES } = filter;
  const entries = await withLogs<StoredLogEntry[]>("readonly", [], (logs) =>
    requestResult(logs.getAll()),
  );
  const wanted = scope.toLowerCase();
  return entries
    .filter((entry) => level === "all" || entry.level === level)
    .filter((entry) => (entry.scope ?? "").toLowerCase().includes(wanted))
    .slice(-limit);
}

export function getLogCount(): Promise<number> {
  return withLogs("readonly", 0, (logs) => requestResult(logs.count()));
}

export async function clearLogs(): Promise<void> {
  queue = [];
  await withLogs("readwrite", undefined, (logs) => requestResult(logs.clear()));
}

export async function pruneOlderThan(ms: number): Promise<void> {
  await withLogs("readwrite", undefined, async (logs) => {
    const older = IDBKeyRange.upperBound(new Date(Date.now() - ms).toISOString(), true);
    for (const id of await requestResult(logs.index("ts").getAllKeys(older))) logs.delete(id);
  });
}

/**
 * Runs one transaction on the log. Returns `otherwise` if there is no database or the work fails.
 */
async function withLogs<T>(
  mode: IDBTransactionMode,
  otherwise: T,
  work: (logs: IDBObjectStore) => Promise<T>,
): Promise<T> {
  // Transactions run in the order they are opened, so ours will see everything logged so far.
  void writeBatch();
  if (!db) return otherwise;
  const done = inTransaction(db, ["logs"], { mode }, (tx) => work(tx.objectStore("logs")));
  return done.catch(() => otherwise);
}

/** Writes the queue one batch at a time. Entries logged during a write go into the next batch. */
async function writeQueue(): Promise<void> {
  if (writing || !db) return;
  writing = true;
  // Wait a microtask, so that entries logged together also share the first transaction.
  await null;
  while (db && queue.length > 0) await writeBatch();
  writing = false;
}

async function writeBatch(): Promise<void> {
  if (!db || queue.length === 0) return;
  let tx: IDBTransaction;
  try {
    tx = openTransaction(db, ["logs"], { mode: "readwrite" });
  } catch {
    // The connection was closed; the entries wait for the next one.
    db = undefined;
    return;
  }
  const entries = queue;
  queue = [];
  const logs = tx.objectStore("logs");
  for (const entry of entries) {
    try {
      logs.add(entry);
    } catch {
      // Skip an entry that cannot be stored, such as one nested too deeply, and keep the others.
    }
  }
  await Promise.all([pruneExcess(logs), idbComplete(tx)]).catch(() => {});

  appendsSinceAgePrune += entries.length;
  if (appendsSinceAgePrune < APPENDS_PER_AGE_PRUNE) return;
  appendsSinceAgePrune = 0;
  void pruneOlderThan(MAX_AGE_MS);
}

async function pruneExcess(logs: IDBObjectStore): Promise<void> {
  const excess = (await requestResult(logs.count())) - MAX_ENTRIES;
  if (excess <= 0) return;
  const oldest = await requestResult(logs.getAllKeys(null, excess + PRUNE_BATCH));
  logs.delete(IDBKeyRange.upperBound(oldest.at(-1)));
}

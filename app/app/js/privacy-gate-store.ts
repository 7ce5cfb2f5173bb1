/** The stored windows of the network audit, and the types of their records. */

import { DAY_MS } from "./lib/days.ts";
import { idbEach, idbGetAll, inTransaction, requestResult } from "./lib/idb.ts";

/** One request. */
export interface CallRecord {
  /** The request's place in its window, from 0. */
  id: number;
  /** "(unknown)" for the page's own files. */
  hostname: string;
  endpoint: string;
  method: string;
  bytes_out: number;
  /** What the answer's header announces. The answer itself is not measured. */
  bytes_in: number;
  /** "ok" for any answer, whatever its HTTP status. */
  status: "ok" | "error";
  http_status: number | null;
  /** When the request ended. */
  timestamp: string;
  duration_ms: number;
}

export type Violation =
  | { kind: "unexpected_host"; host: string; call_count: number; bytes_total: number }
  | { kind: "excessive"; bytes_out: number; soft_cap: number };

/** The requests that followed one action of the user. */
export interface ActionWindow {
  window_id: string;
  /** The action's type, or "unattributed". */
  trigger_action: string;
  started_at: string;
  closed_at: string;
  calls: CallRecord[];
  /** Kept for a byte count of the operating system. Nothing supplies one. */
  os_delta: null;
  bytes_in_total: number;
  bytes_out_total: number;
  violations: Violation[];
}

const STORE = "privacy_windows";
const RETENTION_DAYS = 30;

let db: IDBDatabase | undefined;

/** Called with each new connection of the main database. Without one, nothing is stored. */
export function initPrivacyGateStore(connection: IDBDatabase): void {
  db = connection;
}

/** Returns the windows that were opened last, newest first. */
export async function recentWindows(limit = 50): Promise<ActionWindow[]> {
  const windows = await inStore("readonly", (store) =>
    idbGetAll<ActionWindow>(store.index("started_at")),
  );
  return (windows ?? []).toReversed().slice(0, limit);
}

/** Returns the latest windows with violations, newest first, out of the last `5 * limit` windows. */
export async function recentViolations(limit = 50): Promise<ActionWindow[]> {
  const windows = await recentWindows(5 * limit);
  return windows.filter(({ violations }) => violations.length > 0).slice(0, limit);
}

/** Never rejects: a failure is only reported to the console. */
export async function storeWindow(record: ActionWindow): Promise<void> {
  try {
    await inStore("readwrite", (store) => requestResult(store.put(record)));
  } catch (error) {
    console.warn("[privacy-gate] IDB persist failed:", error);
  }
}

/** Deletes the windows of more than 30 days ago. Never rejects. */
export async function pruneWindows(): Promise<void> {
  const cutoff = new Date(Date.now() - RETENTION_DAYS * DAY_MS).toISOString();
  try {
    await inStore("readwrite", async (store) => {
      const old = store.index("started_at").getAllKeys(IDBKeyRange.upperBound(cutoff));
      await idbEach(await requestResult(old), (key) => store.delete(key));
    });
  } catch (error) {
    console.warn("[privacy-gate] Prune failed:", error);
  }
}

export async function clearWindows(): Promise<void> {
  await inStore("readwrite", (store) => requestResult(store.clear()));
}

async function inStore<T>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => Promise<T>,
): Promise<T | undefined> {
  if (!db) return undefined;
  return inTransaction(db, [STORE], { mode, label: "privacy-gate" }, (tx) =>
    work(tx.objectStore(STORE)),
  );
}

/**
 * Which records this install has changed, in order, for a sync to catch up from. An entry only
 * points at its record, and is appended after that record's own write has committed.
 */

import { idbEach } from "../lib/idb.ts";
import { getDB, idbCount, idbGetAll, read, write } from "./connection.ts";
import { getDeviceId } from "./device-id.ts";

export interface Change {
  recordType: "transaction" | "dovet" | "document";
  recordId: string | number;
  op: "insert" | "update" | "softDelete" | "restore";
  /** Now and this install, unless they are given. */
  timestamp?: string;
  deviceId?: string;
}

export interface ChangeLogEntry extends Required<Change> {
  recordId: string;
  /** Rises with each entry and is never used again. */
  seq: number;
}

const STORE = "change_log";

/** Gives the entry's `seq`, or -1 in a database without a change log. */
export async function appendChangeLog(change: Change): Promise<number> {
  const [seq = -1] = await appendChanges([change]);
  return seq;
}

/** Many entries in one transaction. */
export async function appendChanges(changes: readonly Change[]): Promise<number[]> {
  if (changes.length === 0 || !(await hasChangeLog())) return [];
  const now = new Date().toISOString();
  const entryOf = (change: Change): Omit<ChangeLogEntry, "seq"> => ({
    recordType: change.recordType,
    recordId: String(change.recordId),
    op: change.op,
    timestamp: change.timestamp ?? now,
    deviceId: change.deviceId ?? getDeviceId(),
  });
  const keys = await write([STORE], (log) => idbEach(changes, (each) => log.add(entryOf(each))), {
    label: "change-log.append",
    durability: "relaxed",
  });
  return keys as number[];
}

export async function changeLogSince(afterSeq: number): Promise<ChangeLogEntry[]> {
  if (!(await hasChangeLog())) return [];
  return read([STORE], (log) => idbGetAll(log, IDBKeyRange.lowerBound(afterSeq, true)));
}

export async function pruneChangeLog(beforeSeq: number): Promise<void> {
  if (!(await hasChangeLog())) return;
  await write([STORE], (log) => log.delete(IDBKeyRange.upperBound(beforeSeq, true)), {
    label: "change-log.prune",
  });
}

export async function changeLogCount(): Promise<number> {
  return (await hasChangeLog()) ? read([STORE], idbCount) : 0;
}

async function hasChangeLog(): Promise<boolean> {
  return (await getDB()).objectStoreNames.contains(STORE);
}

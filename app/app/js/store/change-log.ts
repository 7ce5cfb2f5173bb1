/**
 * Lists in order the records that this install has changed, so that a sync can catch up. An entry
 * holds only a reference to its record, and is appended after the record's own write has committed.
 */

import { idbEach } from "../lib/idb.ts";
import { getDB, idbCount, idbGetAll, read, write } from "./connection.ts";
import { getDeviceId } from "./device-id.ts";

export interface Change {
  recordType: "transaction" | "dovet" | "document";
  recordId: string | number;
  op: "insert" | "update" | "softDelete" | "restore";
  /** `timestamp` defaults to the current time, and `deviceId` to this install's id. */
  timestamp?: string;
  deviceId?: string;
}

export interface ChangeLogEntry extends Required<Change> {
  recordId: string;
  /** The sequence number increases with each entry and is never reused. */
  seq: number;
}

const STORE = "change_log";

/** Returns the entry's `seq`, or -1 if the database has no change log. */
export async function appendChangeLog(change: Change): Promise<number> {
  const [seq = -1] = await appendChanges([change]);
  return seq;
}

/** Appends the entries in one transaction and returns their sequence numbers. */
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

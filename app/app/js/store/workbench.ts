/** Provides the short codes, stamps and change log entries that Documents and dovets share. */

import { messageOf } from "@quibra/common";
import { randomUuid } from "../lib/uuid.ts";
import { appendChangeLog } from "./change-log.ts";
import { getDeviceId } from "./device-id.ts";
import { SCHEMA_VERSION, type SyncStamps } from "./sync-stamps.ts";

export type EntityType = keyof typeof PREFIX;

export interface WorkbenchRecord extends SyncStamps {
  /** A UUID. */
  id: string;
  /** The short code shown to people, such as "dc-1vjpb". It is not guaranteed to be unique. */
  code: string;
  title?: string;
  tags?: string[];
  /** Both clock stamps consist of the time, "-0-" and the writer's device id. */
  createdHlc: string;
  updatedHlc: string;
  history: unknown[];
  /** This is set only while the record is soft-deleted. The row itself is never removed. */
  deletedAt?: string;
}

export interface WorkbenchChange {
  entityType: Lowercase<EntityType>;
  id: string;
  op: "insert" | "update" | "restore";
}

const PREFIX = { Dovet: "dv-", Document: "dc-" };
/** This base-32 alphabet omits i, l, o and u, which are easily misread. */
const CROCKFORD = "0123456789abcdefghjkmnpqrstvwxyz";
const HASH_BODY_LEN = 5;
const SYNOPSIS_LEN = 80;

/** Derives a code from a hash of the record's title, its creation time and this install's id. */
export async function mintWorkbenchCode(what: {
  entityType: EntityType;
  record: Partial<Pick<WorkbenchRecord, "title" | "createdAt">>;
}): Promise<string> {
  const { entityType, record } = what;
  if (!Object.hasOwn(PREFIX, entityType)) {
    throw new Error(`mintWorkbenchCode: unknown entityType '${entityType}'`);
  }
  const synopsis = String(record.title ?? "").slice(0, SYNOPSIS_LEN);
  const origin = `${synopsis}|${record.createdAt || new Date().toISOString()}|${getDeviceId()}`;
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(origin));
  return PREFIX[entityType] + crockford32(new DataView(digest).getBigUint64(0), HASH_BODY_LEN);
}

/** Stamps the record in place. `existing` is the stored row that it will replace. */
export function stampWorkbenchMetadata<T extends WorkbenchRecord>(
  record: Partial<T>,
  { existing }: { existing?: WorkbenchRecord } = {},
): T {
  const now = new Date().toISOString();
  const device = getDeviceId();
  const hlc = `${now}-0-${device}`;
  const first = existing ?? record;
  return Object.assign(record, {
    id: first.id || randomUuid(),
    code: record.code || existing?.code,
    createdAt: first.createdAt || now,
    createdHlc: first.createdHlc || hlc,
    updatedAt: now,
    updatedHlc: hlc,
    lastModifiedBy: device,
    schemaVersion: SCHEMA_VERSION,
    history: [record.history, existing?.history].find(Array.isArray) ?? [],
  }) as T;
}

/** Never rejects: the record is already committed, so a change log failure is only a warning. */
export async function appendWorkbenchChange(change: WorkbenchChange): Promise<void> {
  const { entityType, id, op } = change;
  try {
    await appendChangeLog({ recordType: entityType, recordId: id, op });
  } catch (error) {
    console.warn("[workbench] change-log append failed", { ...change, error: messageOf(error) });
  }
}

/** Returns the last `length` base-32 digits of a 64-bit number. */
function crockford32(number: bigint, length: number): string {
  if (length > 12) {
    throw new Error(`crockford32 length ${length} exceeds 12-char single-digest budget`);
  }
  const digitAt = (place: number) => CROCKFORD[Number((number >> BigInt(5 * place)) & 31n)];
  return Array.from({ length }, (_, index) => digitAt(length - 1 - index)).join("");
}

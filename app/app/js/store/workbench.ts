/** What Documents and dovets share: their short codes, their stamps and their change-log entries. */

import { messageOf } from "@quibra/common";
import { randomUuid } from "../lib/uuid.ts";
import { appendChangeLog } from "./change-log.ts";
import { getDeviceId } from "./device-id.ts";
import { SCHEMA_VERSION, type SyncStamps } from "./sync-stamps.ts";

export type EntityType = keyof typeof PREFIX;

export interface WorkbenchRecord extends SyncStamps {
  /** A UUID. */
  id: string;
  /** What people call it, such as "dc-1vjpb". Two records may share one. */
  code: string;
  title?: string;
  tags?: string[];
  /** Clock stamps: the time, "-0-" and the writer's device id. */
  createdHlc: string;
  updatedHlc: string;
  history: unknown[];
  /** There only while the record is deleted. Its row is never removed. */
  deletedAt?: string;
}

export interface WorkbenchChange {
  entityType: Lowercase<EntityType>;
  id: string;
  op: "insert" | "update" | "restore";
}

const PREFIX = { Dovet: "dv-", Document: "dc-" };
/** Without i, l, o and u, which are mistaken for others. */
const CROCKFORD = "0123456789abcdefghjkmnpqrstvwxyz";
const HASH_BODY_LEN = 5;
const SYNOPSIS_LEN = 80;

/** A code follows from the record's title, its time of creation and the install that makes it. */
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

/** Stamps the record itself. `existing` is the stored row that it is going to replace. */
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

/** The record is stored by now, and stays so: this never rejects. */
export async function appendWorkbenchChange(change: WorkbenchChange): Promise<void> {
  const { entityType, id, op } = change;
  try {
    await appendChangeLog({ recordType: entityType, recordId: id, op });
  } catch (error) {
    console.warn("[workbench] change-log append failed", { ...change, error: messageOf(error) });
  }
}

/** The lowest digits of a 64-bit number, five bits each. */
function crockford32(number: bigint, length: number): string {
  if (length > 12) {
    throw new Error(`crockford32 length ${length} exceeds 12-char single-digest budget`);
  }
  const digitAt = (place: number) => CROCKFORD[Number((number >> BigInt(5 * place)) & 31n)];
  return Array.from({ length }, (_, index) => digitAt(length - 1 - index)).join("");
}

/** Sync stamps say when a record was written and by which install, for syncing between installs. */

import { getDeviceId } from "./device-id.ts";

export interface SyncStamps {
  /** Both times are ISO 8601 in UTC with milliseconds, so they can be compared as strings. */
  createdAt: string;
  updatedAt: string;
  /** The writer's device id. */
  lastModifiedBy: string;
  schemaVersion: string;
}

export const SCHEMA_VERSION = "1.1.0";

/** The placeholder time and device id for rows that were stored before sync stamps existed. */
export const EPOCH = "1970-01-01T00:00:00.000Z";
export const ZERO_DEVICE = "00000000-0000-4000-8000-000000000000";

/** Stamps the record in place as written by this install. An existing `createdAt` is kept. */
export function stampSyncMetadata<T extends object>(
  record: T & { createdAt?: unknown },
  now = new Date().toISOString(),
): T & SyncStamps {
  return Object.assign(record, {
    createdAt: typeof record.createdAt === "string" ? record.createdAt : now,
    updatedAt: now,
    lastModifiedBy: getDeviceId(),
    schemaVersion: SCHEMA_VERSION,
  });
}

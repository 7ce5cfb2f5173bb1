/** What a record says about its own writing, for a sync with the user's other installs. */

import { getDeviceId } from "./device-id.ts";

export interface SyncStamps {
  /** Both in ISO-8601 UTC with milliseconds, so they compare as text. */
  createdAt: string;
  updatedAt: string;
  /** The writer's device id. */
  lastModifiedBy: string;
  schemaVersion: string;
}

export const SCHEMA_VERSION = "1.1.0";

/** The time and the writer of rows that are older than their stamps. */
export const EPOCH = "1970-01-01T00:00:00.000Z";
export const ZERO_DEVICE = "00000000-0000-4000-8000-000000000000";

/** Stamps the record itself as written by this install. Its time of creation outlives every edit. */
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

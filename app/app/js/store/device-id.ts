/** The device id identifies the install that wrote a record. It says nothing about the user. */

import { readPref, removePref, writePref } from "../lib/prefs.ts";
import { isUuid, randomUuid } from "../lib/uuid.ts";

const KEY = "quib.deviceId.v1";

let deviceId: string | undefined;

/** Returns the same id for the lifetime of the page, even if the id cannot be saved. */
export function getDeviceId(): string {
  if (deviceId) return deviceId;
  const stored = readPref(KEY) ?? "";
  deviceId = isUuid(stored) ? stored : randomUuid();
  if (deviceId !== stored) writePref(KEY, deviceId);
  return deviceId;
}

/** Forgets the id, so that the next `getDeviceId` generates a new one. */
export function resetDeviceIdForTests(): void {
  deviceId = undefined;
  removePref(KEY);
}

/** The id of this install, which tells who wrote a record. It says nothing about the user. */

import { readPref, removePref, writePref } from "../lib/prefs.ts";
import { isUuid, randomUuid } from "../lib/uuid.ts";

const KEY = "quib.deviceId.v1";

let deviceId: string | undefined;

/** The same for the page's whole life, also where it cannot be stored. */
export function getDeviceId(): string {
  if (deviceId) return deviceId;
  const stored = readPref(KEY) ?? "";
  deviceId = isUuid(stored) ? stored : randomUuid();
  if (deviceId !== stored) writePref(KEY, deviceId);
  return deviceId;
}

/** The install counts as a new device afterwards. */
export function resetDeviceIdForTests(): void {
  deviceId = undefined;
  removePref(KEY);
}

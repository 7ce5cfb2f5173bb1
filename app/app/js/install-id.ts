/** The anonymous id of this install. It goes with analytics events and training examples. */

import { readPref, writePref } from "./lib/prefs.ts";
import { randomUuid } from "./lib/uuid.ts";

const KEY = "quib_analytics_id";

/**
 * Creates the id if there is none yet. Call it only for something that is about to be sent: an install
 * that sends nothing has no id.
 */
export function installId(): string {
  const stored = readPref(KEY);
  if (stored) return stored;
  const id = `quib_${randomUuid()}`;
  writePref(KEY, id);
  return id;
}

/**
 * Carries family messages between the page and the household's shared folder.
 * The exchange itself is still to come: no folder is ever found.
 */

import { homedir } from "node:os";
import { join } from "node:path";

export function startFamilyChatSync(): void {
  const parent = join(homedir(), "Library/Mobile Documents/com~apple~CloudDocs/quib");
  console.log("[FamilyChatSync] iCloud Drive parent not found; sync disabled:", parent);
  console.log("[FamilyChatSync] skipped (iCloud not available)");
}

export function stopFamilyChatSync(): void {}

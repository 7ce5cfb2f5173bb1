/** Looks into folders. */

import { type Dirent, readdirSync } from "node:fs";

export function entriesOf(folder: string): Dirent[] {
  return readdirSync(folder, { withFileTypes: true });
}

/** What a scan finds, for those to whom a folder that can't be listed is an empty one. */
export function orNothing<T>(scan: () => T[]): T[] {
  try {
    return scan();
  } catch {
    return [];
  }
}

/** Their names; a link to a folder does not count. */
export function subfoldersOf(folder: string): string[] {
  return orNothing(() => entriesOf(folder))
    .filter((entry) => entry.isDirectory())
    .map(({ name }) => name);
}

/** The host's small state files: JSON, read tolerantly and written whole. */

import {
  closeSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { dirname } from "node:path";
import { messageOf } from "@quibra/common";

/** Files that could not be read. What they hold may still be wanted, so a write sets them aside. */
const unreadable = new Set<string>();

/** The file's value; undefined when there is none, or none that can be read, which `onFailure` hears. */
export function readJson(path: string, onFailure: (error: Error) => void = () => {}): unknown {
  unreadable.delete(path);
  try {
    return JSON.parse(readFileSync(path, "utf8"));
  } catch (error) {
    if (!isMissing(error)) {
      unreadable.add(path);
      onFailure(error as Error);
    }
    return undefined;
  }
}

/** The file holds JSON, but not what it should. The next write sets it aside, as one that can't be read. */
export function keepBeforeWrite(path: string): void {
  unreadable.add(path);
}

export interface WriteOptions {
  /** Blanks of indentation; 0 gives compact JSON. */
  indent?: number;
  mode?: number;
  /** False fails where the folder is missing. */
  makeFolder?: boolean;
}

/** A crash or a full disk leaves the old file as it was: the new one takes its name when it is complete. */
export function writeJson(path: string, value: unknown, options: WriteOptions = {}): void {
  const { indent = 2, mode = 0o666, makeFolder = true } = options;
  if (makeFolder) mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  const unfinished = `${path}.new`;
  rmSync(unfinished, { force: true });
  const file = openSync(unfinished, "wx", mode);
  try {
    writeFileSync(file, JSON.stringify(value, null, indent));
    fsyncSync(file);
  } catch (error) {
    // On a full disk, the part that was written would keep it full.
    rmSync(unfinished, { force: true });
    throw error;
  } finally {
    closeSync(file);
  }
  if (unreadable.delete(path) && existsSync(path)) renameSync(path, `${path}.bad`);
  renameSync(unfinished, path);
  syncFolder(dirname(path));
}

/** For what the host can go on without: a failure reaches `onFailure`, and nobody else. */
export function tryWriteJson(
  path: string,
  value: unknown,
  onFailure: (message: string) => void = () => {},
  options?: WriteOptions,
): void {
  try {
    writeJson(path, value, options);
  } catch (error) {
    onFailure(messageOf(error));
  }
}

/** A new name outlasts a power cut only once its folder has reached the disk. */
function syncFolder(path: string): void {
  let folder: number | undefined;
  try {
    folder = openSync(path, "r");
    fsyncSync(folder);
  } catch {
    // Windows and some network drives do not offer it.
  } finally {
    if (folder !== undefined) closeSync(folder);
  }
}

export function isMissing(error: unknown): boolean {
  return error instanceof Error && "code" in error && error.code === "ENOENT";
}

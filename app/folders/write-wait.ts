/** Tells when a file is written to its end, by the only sign there is: it has stopped changing. */

import { stat } from "node:fs/promises";

export interface WriteWait {
  /** How long the file has to stay as it is, in milliseconds. */
  quietMs: number;
  pollMs: number;
}

export interface Writes {
  /** The file has appeared or changed. While it is followed, that only makes the wait longer. */
  follow(path: string): void;
  forget(path: string): void;
  stop(): void;
}

export const DEFAULT_WRITE_WAIT: WriteWait = { quietMs: 800, pollMs: 200 };

export function waitForWrites(wait: WriteWait, onWritten: (path: string) => void): Writes {
  /** Each file's size as last seen, and since when nothing has happened to it. */
  const files = new Map<string, { size?: number; quietSince: number }>();
  let timer: NodeJS.Timeout | undefined;

  /** One file after the other: a folder of thousands must not flood a slow disk. */
  async function look(): Promise<void> {
    for (const [path, file] of [...files]) {
      const size = await sizeOf(path);
      if (files.get(path) !== file) continue;
      if (size !== file.size) files.set(path, { size, quietSince: performance.now() });
      else if (performance.now() - file.quietSince >= wait.quietMs) {
        files.delete(path);
        onWritten(path);
      }
    }
    timer = files.size > 0 ? setTimeout(look, wait.pollMs) : undefined;
  }

  return {
    follow(path) {
      files.set(path, { size: files.get(path)?.size, quietSince: performance.now() });
      timer ??= setTimeout(look);
    },
    forget: (path) => void files.delete(path),
    stop() {
      files.clear();
      clearTimeout(timer);
      timer = undefined;
    },
  };
}

/** Of a file that can't be looked at there is none; whoever reads it then learns why. */
async function sizeOf(path: string): Promise<number | undefined> {
  return (await stat(path).catch(() => undefined))?.size;
}

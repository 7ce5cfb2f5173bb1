/** Puts a downloaded release into the place of the running one. */

import { execFile, spawn } from "node:child_process";
import { existsSync, mkdirSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { isRecord } from "@quibra/common";
import type { Desktop } from "./desktop/types.ts";
import { readJson } from "./json-file.ts";

export interface Installer {
  /** Does all that can be done, and can fail, while the application still runs. */
  prepare(file: string, version: string): Promise<void>;
  /** Makes the prepared release the one that starts next. */
  install(): void;
  relaunch(): void;
}

/** Windows has none: it does not let a folder go that a program runs from. */
export function installerFor(desktop: Pick<Desktop, "platform" | "folder">): Installer | undefined {
  return ["darwin", "linux"].includes(desktop.platform)
    ? createFolderInstaller(desktop.folder)
    : undefined;
}

/** A release is a folder, and an update is a tar archive of its contents. The old one stays beside it. */
function createFolderInstaller(folder: string): Installer {
  const next = `${folder}.next`;
  const previous = `${folder}.previous`;
  const remove = (path: string) => rmSync(path, { recursive: true, force: true });

  return {
    async prepare(file, version) {
      remove(next);
      mkdirSync(next);
      try {
        await promisify(execFile)("tar", ["-xf", file, "--no-same-owner", "-C", next]);
        if (!isRelease(next, version))
          throw new Error(`The update does not hold Quibra ${version}`);
      } catch (error) {
        remove(next);
        throw error;
      }
    },
    install() {
      remove(previous);
      renameSync(folder, previous);
      try {
        renameSync(next, folder);
      } catch (error) {
        renameSync(previous, folder);
        throw error;
      }
    },
    relaunch() {
      const args = [join(folder, "main.js"), ...process.argv.slice(2)];
      spawn(process.execPath, args, { cwd: folder, detached: true, stdio: "ignore" }).unref();
    },
  };
}

/** A release that calls itself by another version would be fetched and installed at every start. */
function isRelease(folder: string, version: string): boolean {
  const manifest = readJson(join(folder, "package.json"));
  return isRecord(manifest) && manifest.version === version && existsSync(join(folder, "main.js"));
}

/** Puts a downloaded release into the place of the running one. */

import { execFile, spawn } from "node:child_process";
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { isRecord } from "@quibra/common";
import type { Desktop } from "../desktop/types.ts";
import { readJson } from "../lib/json-file.ts";

export interface Installer {
  /** Does all that can be done, and can fail, while the application still runs. */
  prepare(file: string, version: string): Promise<void>;
  /** Makes the prepared release the one that starts next. */
  install(): void;
  relaunch(): void;
}

/** Windows has none: it does not let files go that a running program has loaded. */
export function installerFor(desktop: Pick<Desktop, "platform" | "folder">): Installer | undefined {
  return ["darwin", "linux"].includes(desktop.platform)
    ? createFolderInstaller(desktop.folder)
    : undefined;
}

/**
 * A release is a folder, and an update is a tar archive of its contents. Only what the archive
 * names is replaced: the user may keep other things in that folder.
 */
function createFolderInstaller(folder: string): Installer {
  const work = join(folder, ".quibra-update");
  const [next, old] = [join(work, "next"), join(work, "old")];
  const tidyUp = () => rmSync(work, { recursive: true, force: true });

  return {
    async prepare(file, version) {
      tidyUp();
      try {
        for (const path of [next, old]) mkdirSync(path, { recursive: true });
        const ownRights = ["--no-same-owner", "--no-same-permissions"];
        await promisify(execFile)("tar", ["-xf", file, ...ownRights, "-C", next]);
        if (!isRelease(next, version))
          throw new Error(`The update does not hold Quibra ${version}`);
      } catch (error) {
        tidyUp();
        throw error;
      }
    },
    install() {
      const moves = readdirSync(next).flatMap((name) => [
        { from: join(folder, name), to: join(old, name) },
        { from: join(next, name), to: join(folder, name) },
      ]);
      moveAllOrNone(moves.filter(({ from }) => existsSync(from)));
      tidyUp();
    },
    relaunch() {
      const args = [join(folder, "main.js"), ...process.argv.slice(2)];
      const child = spawn(process.execPath, args, { cwd: folder, detached: true, stdio: "ignore" });
      // The user can still start it by hand.
      child.on("error", () => {}).unref();
    },
  };
}

/** A release that calls itself by another version would be fetched and installed at every start. */
function isRelease(folder: string, version: string): boolean {
  const manifest = readJson(join(folder, "package.json"));
  return isRecord(manifest) && manifest.version === version && existsSync(join(folder, "main.js"));
}

function moveAllOrNone([move, ...rest]: { from: string; to: string }[]): void {
  if (!move) return;
  renameSync(move.from, move.to);
  try {
    moveAllOrNone(rest);
  } catch (error) {
    renameSync(move.to, move.from);
    throw error;
  }
}

/** Lets the page look through the statement folders, and through nothing else. */

import { existsSync, mkdirSync, statSync } from "node:fs";
import { isAbsolute, join, relative, resolve, sep } from "node:path";
import type { AccountSidecar, ImportFileInfo, ImportSubfolder } from "@quibra/common";
import type { Channels } from "../channels.ts";
import { orNothing, subfoldersOf } from "../folders/folder-scan.ts";
import {
  getTransactionRoots,
  readStatementFile,
  statementsIn,
} from "../folders/statement-files.ts";
import { readJson, writeJson } from "../lib/json-file.ts";
import { orFailure } from "../lib/or-failure.ts";
import type { HostServices } from "./services.ts";

const SIDECAR = ".quibra-account.json";
const OK = { ok: true } as const;

export function register(channels: Channels, { desktop }: HostServices): void {
  // The roots are fixed at registration, but "folders.list" looks at each call whether they exist.
  // A root created later therefore shows up without a restart.
  const roots = getTransactionRoots(desktop);

  // The type is checked first, because the page may send null, on which the path functions would
  // throw.
  const isAllowed = (path: unknown) =>
    typeof path === "string" && roots.some((root) => contains(root.path, path));

  /** The path as it was judged: past a link, ".." would lead the system elsewhere. */
  function allowed(path: string): string {
    // The handlers call this inside orFailure(), which turns the error into an answer for the
    // page.
    if (!isAllowed(path)) throw new Error("The path lies outside the import folders");
    return resolve(path);
  }

  channels.handle("folders.list", () =>
    roots
      .filter(({ path }) => existsSync(path))
      .map((root) => ({ ...root, children: accountFolders(root.path) })),
  );
  channels.handle("folders.files", (folder) => orFailure(() => statementFiles(allowed(folder))));
  // Reading gives no error for a path outside: the page gets null, just as for a folder without
  // details.
  channels.handle("folders.metaRead", (folder) => (isAllowed(folder) ? readSidecar(folder) : null));
  channels.handle("folders.metaWrite", (folder, meta) =>
    orFailure(() => {
      // With makeFolder off, details for a folder that does not exist fail with ENOENT instead of
      // creating an account folder.
      writeJson(join(allowed(folder), SIDECAR), meta, { makeFolder: false });
      return OK;
    }),
  );
  channels.handle("folders.importFile", (path) =>
    orFailure(() => readStatementFile(allowed(path))),
  );
  channels.handle("folders.create", (root, name) =>
    orFailure(() => {
      // Judged twice, because the name may climb as well. With the root "Downloads/quibra", the
      // name "../elsewhere" joins to "Downloads/elsewhere" and is refused.
      const path = allowed(join(allowed(root), name));
      // With recursive set, a folder that exists already is no error, and a missing root is
      // created along with it.
      mkdirSync(path, { recursive: true });
      return { ...OK, path };
    }),
  );
  channels.handle("folders.reveal", (path) =>
    orFailure(() => {
      desktop.showItemInFolder(allowed(path));
      return OK;
    }),
  );
}

/** By the parts of the paths: "quibra-old" does not lie in "quibra", and "..notes" does. */
function contains(folder: string, path: string): boolean {
  // From "/d/quibra" to "/d/quibra-old" the way is "../quibra-old", whose first part is ".."; to
  // "/d/quibra/..notes" it is "..notes". The folder itself gives an empty way and counts as
  // inside. On Windows the way to another drive is an absolute path, hence the second test.
  const way = relative(folder, path);
  return way.split(sep)[0] !== ".." && !isAbsolute(way);
}

const isShown = (name: string) => !name.startsWith(".");

function accountFolders(root: string): ImportSubfolder[] {
  return subfoldersOf(root)
    .filter(isShown)
    .map((name) => {
      const path = join(root, name);
      const fileCount = orNothing(() => statementsIn(path)).length;
      return { name, path, fileCount, meta: readSidecar(path) };
    });
}

/** The newest first. */
function statementFiles(folder: string): ImportFileInfo[] {
  return statementsIn(folder)
    .filter((entry) => entry.isFile() && isShown(entry.name))
    .map(({ name }) => {
      const path = join(folder, name);
      const { size, mtimeMs } = statSync(path);
      return { name, path, size, modified: mtimeMs };
    })
    .sort((a, b) => b.modified - a.modified);
}

/** The page wrote it, and gets it back as it stands. */
function readSidecar(folder: string): AccountSidecar | null {
  // A missing or torn file becomes null, so one bad sidecar does not keep the other folders from
  // being listed.
  return (readJson(join(folder, SIDECAR)) ?? null) as AccountSidecar | null;
}

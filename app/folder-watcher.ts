/**
 * Offers the page every statement that is saved into an account's folder. A file that the page has
 * stored is bookmarked, and not offered again while it stays as it is.
 */

import { mkdirSync, statSync } from "node:fs";
import { stat } from "node:fs/promises";
import { extname, join, relative, sep } from "node:path";
import { type AutoImportAck, accountNameOfFolder, isRecord, messageOf } from "@quibra/common";
import {
  type ExpandedRoot,
  isIgnoredPath,
  startWatching,
  type WatchController,
} from "./folder-watcher-base.ts";
import { entriesOf, orNothing } from "./folders/folder-scan.ts";
import {
  getTransactionRoots,
  isSupportedImportFile,
  readStatementFile,
  type StatementRoot,
  statementsIn,
} from "./folders/statement-files.ts";
import type { HostContext } from "./lib/host-context.ts";
import { readJson, tryWriteJson } from "./lib/json-file.ts";

export interface FolderWatcher {
  startFolderWatcher(): void;
  /** What the page acknowledges afterwards is still bookmarked. */
  stopFolderWatcher(): void;
  /** Forgets every bookmark, offers every statement again, and tells how many those are. */
  rescanAll(): number;
}

const TAG = "[FolderWatcher]";

export function createFolderWatcher(host: HostContext): FolderWatcher {
  const roots = getTransactionRoots(host.desktop);
  const bookmarksFile = join(host.desktop.paths.userData, "import-bookmarks.json");
  let bookmarks = new Set<string>();
  let controller: WatchController<StatementRoot> | undefined;

  function saveBookmarks(): void {
    // At worst files are offered again, and the page knows their rows.
    tryWriteJson(bookmarksFile, { version: 1, entries: [...bookmarks] }, (error) => {
      console.error(`${TAG} bookmarks not saved`, error);
    });
  }

  function acknowledge({ bookmarkKey, success }: AutoImportAck): void {
    if (success !== true || typeof bookmarkKey !== "string") return;
    bookmarks.add(bookmarkKey);
    saveBookmarks();
    console.log(`${TAG} Bookmarked: ${bookmarkKey.split("|")[0]}`);
  }

  async function offer(path: string, root: ExpandedRoot<StatementRoot>): Promise<void> {
    const relativePath = relative(root.expandedPath, path);
    const [folder = "", ...rest] = relativePath.split(sep);
    if (rest.length !== 1) return;
    const stats = await stat(path).catch(() => undefined);
    if (!stats?.isFile()) return;
    const bookmarkKey = `${relativePath}|${stats.size}|${stats.mtimeMs}`;
    if (bookmarks.has(bookmarkKey)) return;

    const file = await readStatementFile(path).catch((error) => {
      console.error(`${TAG} read failed`, path, messageOf(error));
    });
    if (!file) return;
    const accountName = accountNameOfFolder(folder);
    const kind = extname(path).slice(1).toUpperCase();
    console.log(`${TAG} New ${kind}: ${relativePath} → "${accountName}"`);
    host.sendToRenderer("onAutoImport", {
      csvText: file.content,
      accountName,
      fileName: file.name,
      relativePath,
      bookmarkKey,
    });
  }

  return {
    startFolderWatcher() {
      for (const { id, path } of roots) if (id === "tx-downloads") makeFolder(path);
      bookmarks = loadBookmarks(bookmarksFile);
      host.channels.on("autoImportDone", acknowledge);
      controller = startWatching({
        id: "FolderWatcher",
        roots,
        watcherOpts: { depth: 1, wanted: isSupportedImportFile },
        onFile: offer,
      });
    },
    stopFolderWatcher() {
      controller?.stop();
      controller = undefined;
    },
    rescanAll() {
      console.log(`${TAG} Force rescan — clearing all bookmarks`);
      bookmarks.clear();
      saveBookmarks();
      if (!controller) return 0;
      controller.restart(roots);
      return roots.flatMap(({ path }) => importableFiles(path)).length;
    },
  };
}

function loadBookmarks(file: string): Set<string> {
  const stored = readJson(file);
  const entries = isRecord(stored) ? (stored.entries ?? []) : undefined;
  if (!Array.isArray(entries)) return new Set();
  const bookmarks = new Set(entries.filter((entry) => typeof entry === "string"));
  console.log(`${TAG} Loaded ${bookmarks.size} bookmarks`);
  return bookmarks;
}

/** What the watcher finds under a root. Like the watcher, this follows links. */
function importableFiles(root: string): string[] {
  return orNothing(() => entriesOf(root))
    .map(({ name }) => join(root, name))
    .flatMap((folder) =>
      orNothing(() => statementsIn(folder)).map(({ name }) => join(folder, name)),
    )
    .filter((path) => !isIgnoredPath(path) && isFile(path));
}

function isFile(path: string): boolean {
  try {
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

function makeFolder(path: string): void {
  try {
    mkdirSync(path, { recursive: true });
  } catch (error) {
    console.error(`${TAG} could not create`, path, messageOf(error));
  }
}

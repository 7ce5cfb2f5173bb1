/**
 * Sends the page every note in the user's note folders, at each start and whenever one changes.
 * The host remembers nothing of them: the page knows an unchanged note by its digest.
 */

import { createHash } from "node:crypto";
import { readFile, stat } from "node:fs/promises";
import { extname, relative, sep } from "node:path";
import { type DocumentRoot, messageOf } from "@quibra/common";
import {
  type ExpandedRoot,
  isEnabled,
  startWatching,
  type WatchController,
} from "./folder-watcher-base.ts";
import { loadRoots, normaliseRoots, saveRoots } from "./folders/document-roots.ts";
import type { HostContext } from "./lib/host-context.ts";

export interface DocumentFolderWatcher {
  startDocumentFolderWatcher(): void;
  /** The page can still read and change the list of folders afterwards. */
  stopDocumentFolderWatcher(): void;
}

const TAG = "[DocWatcher]";
const EXTENSIONS = [".md", ".markdown", ".yaml", ".yml", ".html", ".htm", ".txt"];

export function createDocumentFolderWatcher(host: HostContext): DocumentFolderWatcher {
  const { desktop, channels, sendToRenderer } = host;
  let roots: DocumentRoot[] = [];
  let controller: WatchController<DocumentRoot> | undefined;

  function answerPage(): void {
    channels.handle("docs.rootsList", () => roots);
    channels.handle("docs.rootsSet", (next: unknown) => {
      if (!Array.isArray(next)) return roots;
      const normalised = normaliseRoots(next);
      // If saving throws, the old list stays in force.
      saveRoots(desktop, normalised);
      roots = normalised;
      controller?.setRoots(roots);
      return roots;
    });
    channels.handle("docs.rescan", () => {
      controller?.restart(roots);
      return { rescanned: roots.filter(isEnabled).length };
    });
    channels.on("docs.autoImportDone", (ack) => {
      if (ack.error) console.warn(`${TAG} renderer reported failure`, ack);
    });
  }

  async function sendNote(absolutePath: string, root: ExpandedRoot<DocumentRoot>): Promise<void> {
    const note = await readNote(absolutePath);
    if (!note) return;
    sendToRenderer("docs.onAutoImport", {
      absolutePath,
      relativePath: relative(root.expandedPath, absolutePath).split(sep).join("/"),
      rootId: root.id,
      rootLabel: root.label,
      ...note,
    });
  }

  return {
    startDocumentFolderWatcher() {
      roots = loadRoots(desktop);
      answerPage();
      controller = startWatching({
        id: "DocWatcher",
        roots,
        watcherOpts: { wanted: isNote },
        watcherOptsForRoot: ({ recursive }) => (recursive ? {} : { depth: 0 }),
        onFile: sendNote,
        onUnlink(absolutePath, { id: rootId }) {
          sendToRenderer("docs.onFileRemoved", { absolutePath, rootId });
        },
      });
    },
    stopDocumentFolderWatcher() {
      controller?.stop();
      controller = undefined;
    },
  };
}

function isNote(path: string): boolean {
  return EXTENSIONS.includes(extname(path).toLowerCase());
}

async function readNote(path: string) {
  try {
    const stats = await stat(path);
    if (!stats.isFile()) return undefined;
    const fileText = await readFile(path, "utf8");
    const sha256 = createHash("sha256").update(fileText).digest("hex");
    return { fileText, mtime: stats.mtimeMs, size: stats.size, sha256 };
  } catch (error) {
    console.error(`${TAG} read failed`, path, messageOf(error));
    return undefined;
  }
}

/**
 * Watches a list of folders, which may change at any time, and reports each file once it is
 * written to its end. Which files count, and what becomes of them, is the caller's business.
 */

import { existsSync, type Stats } from "node:fs";
import { homedir } from "node:os";
import { isAbsolute, join, relative, resolve, sep } from "node:path";
import { createQueue } from "@quibra/common";
import { type FSWatcher, watch } from "chokidar";
import { subfoldersOf } from "./folders/folder-scan.ts";
import { DEFAULT_WRITE_WAIT, type WriteWait, waitForWrites } from "./folders/write-wait.ts";

export interface WatchRoot {
  id?: string;
  label?: string;
  /** Absolute, or beginning with "~" for the home folder. */
  path?: string;
  /** Names of folders to follow below the path, between "/", with "*" and "?" as wildcards. */
  glob?: string | null;
  enabled?: boolean;
}

/** A root with one of the folders that it stands for. */
export type ExpandedRoot<Root extends WatchRoot> = Root & { expandedPath: string };

export interface WatcherOptions {
  /** Asked of whole paths. What lies in an ignored folder is never looked at. */
  ignored(path: string): boolean;
  /** Which files are followed at all. A folder of notes may hold thousands of photos too. */
  wanted(path: string): boolean;
  writeWait: WriteWait;
  /** Whether the files that are there already are reported. */
  initialScan: boolean;
  /** How many levels of subfolders are followed. */
  depth: number;
}

type FileListener<Root extends WatchRoot> = (path: string, root: ExpandedRoot<Root>) => unknown;

/** Listeners are called one at a time: the next call waits for a promise that the last one gave. */
export interface WatchConfig<Root extends WatchRoot> {
  /** Begins the lines on the console. */
  id?: string;
  roots?: readonly Root[];
  /** A file was found, added or changed. */
  onFile?: FileListener<Root>;
  onUnlink?: FileListener<Root>;
  /** Receives the failures of the watcher and of its listeners, which are logged otherwise. */
  onError?(error: unknown): void;
  watcherOpts?: Partial<WatcherOptions>;
  watcherOptsForRoot?(root: ExpandedRoot<Root>): Partial<WatcherOptions> | undefined;
}

export interface WatchController<Root extends WatchRoot> {
  /**
   * Looks for the roots' folders anew. A folder that is watched for the same root already stays so,
   * with the label and the options that it had.
   */
  setRoots(roots?: readonly Root[]): void;
  /** Begins anew with every folder, so that all files are reported again. */
  restart(roots: readonly Root[]): void;
  stop(): void;
  /** How many folders are watched. */
  listExpanded(): number;
  expandRoot: typeof expandRoot;
}

const DEFAULT_OPTIONS: WatcherOptions = {
  ignored: isIgnoredPath,
  wanted: () => true,
  writeWait: DEFAULT_WRITE_WAIT,
  initialScan: true,
  depth: Number.POSITIVE_INFINITY,
};

/** Some editors save a file by moving it away and writing it anew. */
const RETURN_WAIT_MS = 100;

export function startWatching<Root extends WatchRoot>(
  config: WatchConfig<Root>,
): WatchController<Root> {
  const { id = "watcher" } = config;
  /** How to close each running watcher. */
  const running = new Map<string, () => void>();
  const enqueue = createQueue();

  function watchFolder(root: ExpandedRoot<Root>): () => void {
    const options = {
      ...DEFAULT_OPTIONS,
      ...config.watcherOpts,
      ...config.watcherOptsForRoot?.(root),
    };
    const name = root.label || root.id;
    const complain = config.onError ?? ((error: unknown) => console.error(`[${id}]`, name, error));
    const watcher = openWatcher(root.expandedPath, options);

    function report(listener: FileListener<Root> | undefined, path: string): void {
      // The library follows links and pipes whatever their names.
      if (!options.wanted(path)) return;
      enqueue(async () => watcher.closed || listener?.(path, root)).catch(complain);
    }

    // The library has such a wait too, but not for a file that is half there when watching begins.
    const writes = waitForWrites(options.writeWait, (path) => report(config.onFile, path));
    watcher.on("add", writes.follow).on("change", writes.follow).on("error", complain);
    watcher.on("unlink", (path) => {
      writes.forget(path);
      setTimeout(() => existsSync(path) || report(config.onUnlink, path), RETURN_WAIT_MS);
    });
    console.log(`[${id}] Watching ${name}: ${root.expandedPath}`);
    return () => {
      writes.stop();
      watcher.close().catch(complain);
    };
  }

  function setRoots(roots: readonly Root[] = []): void {
    const desired = new Map<string, ExpandedRoot<Root>>();
    for (const root of roots.filter(isEnabled)) {
      for (const expandedPath of expandRoot(root)) {
        desired.set(`${root.id || root.path}::${expandedPath}`, { ...root, expandedPath });
      }
    }
    for (const [key, close] of running) {
      if (desired.has(key)) continue;
      close();
      running.delete(key);
    }
    for (const [key, root] of desired) {
      if (!running.has(key)) running.set(key, watchFolder(root));
    }
  }

  setRoots(config.roots);
  return {
    setRoots,
    restart(roots) {
      setRoots([]);
      setRoots(roots);
    },
    stop: () => setRoots([]),
    listExpanded: () => running.size,
    expandRoot,
  };
}

function openWatcher(folder: string, options: WatcherOptions): FSWatcher {
  // The library has a depth too, but counts it from the parent once a folder was removed and made anew.
  function ignored(path: string, stats?: Stats): boolean {
    if (options.ignored(path) || (stats?.isFile() && !options.wanted(path))) return true;
    const level = relative(folder, path).split(sep).filter(Boolean).length;
    return level > options.depth + (stats?.isDirectory() ? 0 : 1);
  }
  // With `atomic` it would leave out further names, such as the folder "old~".
  return watch(folder, { ignored, atomic: false, ignoreInitial: !options.initialScan });
}

export function isEnabled(root: WatchRoot): boolean {
  return root.enabled !== false;
}

/** Whatever is hidden or lies in something hidden, a project's packages, and editors' side files. */
export function isIgnoredPath(path: string): boolean {
  return /(^|[\\/])(\.|node_modules([\\/]|$))|\.(lock|swp)$/.test(path);
}

/** The folders that a root stands for just now. */
export function expandRoot({ path, glob }: WatchRoot): string[] {
  // A list of roots may have been written by hand.
  const base = typeof path === "string" ? expandHome(path) : "";
  if (!isAbsolute(base)) return [];
  let folders = [resolve(base)];
  for (const segment of glob ? String(glob).split("/") : []) {
    const pattern = namePattern(segment);
    folders = folders.flatMap((folder) =>
      subfoldersOf(folder)
        .filter((name) => pattern.test(name))
        .map((name) => join(folder, name)),
    );
  }
  return folders.filter((folder) => existsSync(folder));
}

export function expandHome(path: string): string {
  return path.startsWith("~") ? join(homedir(), path.slice(1)) : path;
}

function namePattern(segment: string): RegExp {
  const literal = segment.replace(/[\\^$.+()[\]{}|]/g, "\\$&");
  return new RegExp(`^${literal.replaceAll("?", ".").replace(/\*+/g, ".*")}$`, "su");
}

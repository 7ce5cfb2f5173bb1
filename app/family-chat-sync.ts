/**
 * Carries family records between the page and the household's folder in iCloud Drive. It appends
 * what the page pushes to files of one JSON record per line, and forwards the lines that are new to
 * this run. The page does all merging.
 *
 * Files are read and written synchronously, so that an append and a read never interleave.
 */

import {
  appendFileSync,
  closeSync,
  existsSync,
  fstatSync,
  mkdirSync,
  openSync,
  readFileSync,
  readSync,
  statSync,
} from "node:fs";
import { homedir } from "node:os";
import { basename, dirname, join, relative } from "node:path";
import { setImmediate as otherWork } from "node:timers/promises";
import { type FamilyChatEnvelope, isRecord, messageOf } from "@quibra/common";
import type { Channels } from "./channels.ts";
import { startWatching } from "./folder-watcher-base.ts";
import type { HostContext } from "./lib/host-context.ts";

type Kind = FamilyChatEnvelope["kind"];
type Payload = Record<string, unknown>;

export const FAMILY_CHAT_DIR = join(
  homedir(),
  "Library/Mobile Documents/com~apple~CloudDocs/quib/family-chat",
);

const MEMBERS_FILE = "members.ndjson";
const THREADS_FILE = "threads.ndjson";
const MESSAGES_PREFIX = "msg-";
const MESSAGES_SUFFIX = ".ndjson";

/** A longer line is neither written nor forwarded. No real message comes near this. */
const MAX_LINE_LENGTH = 1_000_000;
/** A record nested thousands of levels deep would overflow the stack on its way to the page. */
const MAX_DEPTH = 64;

/** How long the host reads lines before it sees to its other work, such as the page's requests. */
const SLICE_MS = 5;

const TAG = "FamilyChatSync";
const inform = (...parts: unknown[]) => console.log(`[${TAG}]`, ...parts);
const complain = (...parts: unknown[]) => console.error(`[${TAG}]`, ...parts);

/** For each file, the keys of the records that this run has forwarded from it or written to it. */
const seenByFile = new Map<string, Set<string>>();
let watcher: { stop(): void } | undefined;

/** Without the folder's parent the transport stays off for this run, and every push fails. */
export function startFamilyChatSync(
  getMainWindow: HostContext["getMainWindow"],
  channels: Channels,
): void {
  try {
    if (!ensureDir()) {
      inform("skipped (iCloud not available)");
      return;
    }
  } catch (error) {
    complain("cannot make the exchange folder; sync disabled:", messageOf(error));
    return;
  }
  inform("watching:", FAMILY_CHAT_DIR);
  watcher = startWatching({
    id: TAG,
    roots: [{ label: "family chat", path: FAMILY_CHAT_DIR }],
    onFile: (path) => replayFile(path, getMainWindow),
    onError: (error) => complain("watcher error:", messageOf(error)),
    watcherOpts: {
      depth: 0,
      writeWait: { quietMs: 500, pollMs: 100 },
      // The home folder's own path may hold a name with a leading dot.
      ignored: (path) => /(^|[\\/])\./.test(relative(FAMILY_CHAT_DIR, path)),
    },
  });
  channels.handle("familyChatPush", async (envelope) => pushRecord(envelope));
}

export function stopFamilyChatSync(): void {
  watcher?.stop();
  watcher = undefined;
  seenByFile.clear();
}

/** Makes the exchange folder, but never its parent: that one is the household's to share. */
function ensureDir(): boolean {
  const parent = dirname(FAMILY_CHAT_DIR);
  if (!existsSync(parent)) {
    inform("iCloud Drive parent not found; sync disabled:", parent);
    return false;
  }
  mkdirSync(FAMILY_CHAT_DIR, { recursive: true });
  return true;
}

function pushRecord({ kind, payload }: FamilyChatEnvelope): boolean {
  if (!isRecord(payload) || !ensureDir()) return false;
  const deviceId = typeof payload.lastModifiedBy === "string" ? payload.lastModifiedBy : "";
  if (kind === "message" && !deviceId) {
    complain("outbound message has no lastModifiedBy; dropping");
    return false;
  }
  if (kind === "message" && /[\\/]/.test(deviceId)) return false;
  const path = join(FAMILY_CHAT_DIR, fileForKind(kind, deviceId));
  try {
    appendLine(path, JSON.stringify(payload));
    seenIn(path).add(recordKey(payload));
    return true;
  } catch (error) {
    complain("failed to write", path, messageOf(error));
    return false;
  }
}

function appendLine(path: string, line: string): void {
  if (line.length > MAX_LINE_LENGTH) throw new Error("The record is too long");
  const file = openSync(path, "a+");
  try {
    // After an append that broke off, this record would be glued to the half line and lost with it.
    appendFileSync(file, `${endsInMidLine(file) ? "\n" : ""}${line}\n`);
  } finally {
    closeSync(file);
  }
}

function endsInMidLine(file: number): boolean {
  const { size } = fstatSync(file);
  if (size === 0) return false;
  const last = Buffer.alloc(1);
  readSync(file, last, 0, 1, size - 1);
  return last.toString() !== "\n";
}

async function replayFile(
  path: string,
  getMainWindow: HostContext["getMainWindow"],
): Promise<void> {
  const name = basename(path);
  const kind = kindForFile(name);
  if (!kind || !getMainWindow()) return;
  const seen = seenIn(path);
  let count = 0;
  let due = 0;
  for (const payload of readNdjson(path)) {
    if (performance.now() >= due) {
      await otherWork();
      due = performance.now() + SLICE_MS;
    }
    const window = getMainWindow();
    if (!window) break;
    const key = recordKey(payload);
    if (seen.has(key)) continue;
    seen.add(key);
    try {
      window.send("onFamilyChatPeer", { kind, payload });
      count += 1;
    } catch (error) {
      complain("failed to forward peer record:", messageOf(error));
    }
  }
  if (count > 0) inform("replayed", count, `${kind}(s)`, "from", name);
}

/** A last line that is still being written does not parse, and is forwarded by a later pass. */
function* readNdjson(path: string): Generator<Payload> {
  // Reading a named pipe would block the host for good.
  if (!statSync(path, { throwIfNoEntry: false })?.isFile()) return;
  for (const piece of readFileSync(path, "utf8").split("\n")) {
    const line = piece.trim();
    if (!line) continue;
    const value = parseLine(line);
    if (value === undefined) complain("skip malformed line in", basename(path));
    else if (isRecord(value)) yield value;
  }
}

function parseLine(line: string): unknown {
  if (line.length > MAX_LINE_LENGTH) return undefined;
  try {
    const value: unknown = JSON.parse(line);
    return isDeeperThan(MAX_DEPTH, value) ? undefined : value;
  } catch {
    return undefined;
  }
}

function isDeeperThan(levels: number, value: unknown): boolean {
  if (typeof value !== "object" || value === null) return false;
  return levels === 0 || Object.values(value).some((inner) => isDeeperThan(levels - 1, inner));
}

/** Each device has a message file of its own, so that the drive never has to merge two appends. */
function fileForKind(kind: Kind, deviceId: string): string {
  if (kind === "member") return MEMBERS_FILE;
  if (kind === "thread") return THREADS_FILE;
  if (kind === "message") return MESSAGES_PREFIX + deviceId + MESSAGES_SUFFIX;
  throw new Error(`family-chat-sync: unknown kind "${kind}"`);
}

function kindForFile(name: string): Kind | undefined {
  if (name === MEMBERS_FILE) return "member";
  if (name === THREADS_FILE) return "thread";
  return name.startsWith(MESSAGES_PREFIX) && name.endsWith(MESSAGES_SUFFIX) ? "message" : undefined;
}

/** The fields are joined as JSON, because a line may hold a value that cannot be made into text. */
function recordKey({ id, updatedAt, lastModifiedBy }: Payload): string {
  return JSON.stringify([id ?? "", updatedAt ?? "", lastModifiedBy ?? ""]);
}

function seenIn(path: string): Set<string> {
  const seen = seenByFile.get(path) ?? new Set();
  seenByFile.set(path, seen);
  return seen;
}

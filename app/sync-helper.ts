/**
 * Runs QuibSync, the macOS program that syncs with the phone app, and talks with it over its
 * socket, one JSON object a line. On other systems there is no helper, and every request fails.
 */

import { type ChildProcessWithoutNullStreams, spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { createConnection, type Socket } from "node:net";
import { join } from "node:path";
import { isRecord, messageOf } from "@quibra/common";
import type { Desktop } from "./desktop/types.ts";
import { createLogger } from "./logger.ts";

type HelperMessage = Record<string, unknown>;

export interface SyncHelper {
  /** The listener gets what the helper says unasked. */
  start(onSyncEvent?: (event: HelperMessage) => void): void;
  /** Ends the helper for good, and fails what waits for it. */
  stop(): void;
  /** Gives the helper's whole answer, also one that tells of a failure. */
  request(method: string, params?: unknown): Promise<HelperMessage>;
  isReady(): boolean;
  getPid(): number | null;
}

interface Waiting {
  resolve(answer: HelperMessage): void;
  reject(error: Error): void;
  timer: NodeJS.Timeout;
}

const MAX_RESTARTS = 5;
const REQUEST_TIMEOUT_MS = 10_000;
const KILL_AFTER_MS = 3_000;
const READY = "[QuibSync] Ready";

/** From the host's own folder: two builds from the helper's sources, then the one of a release. */
const BINARIES = [
  "../native/QuibSync/.build/release/QuibSync",
  "../native/QuibSync/.build/debug/QuibSync",
  "resources/QuibSync",
];
/** In the home folder. */
const SOCKET = "Library/Application Support/quibra/quib.sock";

const log = createLogger("QuibSync");

export function createSyncHelper(
  desktop: Pick<Desktop, "platform" | "folder" | "paths">,
): SyncHelper {
  const waiting = new Map<unknown, Waiting>();
  let helper: ChildProcessWithoutNullStreams | undefined;
  let socket: Socket | undefined;
  let ready = false;
  let lastId = 0;
  let restarts = 0;
  let restartTimer: NodeJS.Timeout | undefined;
  let onEvent: ((event: HelperMessage) => void) | undefined;

  function launch(): void {
    const binary = findBinary(desktop);
    if (!binary) return;
    log.info(`Starting QuibSync: ${binary}`);
    try {
      helper = spawn(binary);
      supervise(helper);
    } catch (error) {
      // One that was made for another processor, say.
      tellRunFailure(error);
    }
  }

  function supervise(child: ChildProcessWithoutNullStreams): void {
    child.on("error", tellRunFailure);
    followOutput(child, () => {
      if (helper === child && !ready && !socket?.connecting) connect();
    });
    child.on("exit", (code) => {
      log.info(`QuibSync exited with code ${code}`);
      // One that was stopped stays so, however it ends.
      if (helper !== child) return;
      helper = undefined;
      ready = false;
      if (code === 0) restarts = 0;
      else if (code !== null) restartLater();
    });
  }

  function restartLater(): void {
    if (restarts >= MAX_RESTARTS) {
      log.warn(`QuibSync crashed ${MAX_RESTARTS} times — giving up`);
      return;
    }
    const delay = Math.min(2_000 * 2 ** restarts, 30_000);
    restarts += 1;
    log.info(`Restarting QuibSync in ${delay}ms... (attempt ${restarts}/${MAX_RESTARTS})`);
    restartTimer = setTimeout(launch, delay);
  }

  function connect(): void {
    socket?.destroy();
    const own = createConnection(join(desktop.paths.home, SOCKET));
    socket = own;
    // The socket of an earlier helper has nothing to say about this one.
    const setReady = (value: boolean) => {
      if (socket === own) ready = value;
    };
    followLines(own, dispatch);
    own.on("connect", () => {
      log.info("Connected to QuibSync socket");
      setReady(true);
    });
    own.on("error", ({ code, message: error }: NodeJS.ErrnoException) => {
      setReady(false);
      if (code === "ECONNREFUSED") log.warn("Socket not ready yet (ECONNREFUSED)", { error });
      else log.error("Socket error", { error });
    });
    own.on("close", () => {
      log.info("Socket closed");
      setReady(false);
    });
  }

  function dispatch(line: string): void {
    const message = parseLine(line);
    // An event may carry an id of its own.
    if (message?.event) onEvent?.(message);
    else if (message) endWait(message.id)?.resolve(message);
  }

  function endWait(id: unknown): Waiting | undefined {
    const caller = waiting.get(id);
    waiting.delete(id);
    clearTimeout(caller?.timer);
    return caller;
  }

  return {
    start(onSyncEvent) {
      onEvent = onSyncEvent;
      launch();
    },
    stop() {
      clearTimeout(restartTimer);
      socket?.destroy();
      socket = undefined;
      ready = false;
      if (helper?.pid) terminate(helper);
      helper = undefined;
      for (const id of waiting.keys()) endWait(id)?.reject(new Error("QuibSync stopped"));
    },
    request: (method, params = {}) =>
      new Promise((resolve, reject) => {
        if (!socket || !ready) throw new Error("QuibSync not connected");
        lastId += 1;
        const id = lastId;
        const giveUp = () => endWait(id)?.reject(new Error(`QuibSync timeout: ${method}`));
        waiting.set(id, { resolve, reject, timer: setTimeout(giveUp, REQUEST_TIMEOUT_MS) });
        socket.write(`${JSON.stringify({ id, method, params })}\n`);
      }),
    isReady: () => ready,
    getPid: () => helper?.pid ?? null,
  };
}

function tellRunFailure(error: unknown): void {
  log.error("QuibSync failed to run", { error: messageOf(error) });
}

function findBinary({ platform, folder }: Pick<Desktop, "platform" | "folder">) {
  if (platform !== "darwin") {
    log.info("Not macOS — QuibSync helper skipped");
    return undefined;
  }
  const binary = BINARIES.map((path) => join(folder, path)).find((path) => existsSync(path));
  if (!binary) log.warn("QuibSync binary not found — running without sync");
  return binary;
}

/** Keeps what the helper prints in the log, and tells when it says that its socket is open. */
function followOutput(child: ChildProcessWithoutNullStreams, onReady: () => void): void {
  const data = { scope: "QuibSync" };
  let tail = "";
  child.stdout.setEncoding("utf8").on("data", (chunk: string) => {
    log.info(chunk.trim(), data);
    // The words may arrive in pieces; too little is kept to find them a second time.
    const text = tail + chunk;
    tail = text.slice(1 - READY.length);
    if (text.includes(READY)) onReady();
  });
  child.stderr.setEncoding("utf8").on("data", (chunk: string) => {
    const isExpected = /CloudKit initialization failed|Fatal signal/.test(chunk);
    log[isExpected ? "warn" : "error"](chunk.trim(), data);
  });
}

function followLines(socket: Socket, onLine: (line: string) => void): void {
  let unfinished = "";
  socket.setEncoding("utf8").on("data", (chunk: string) => {
    const lines = chunk.split("\n");
    lines[0] = unfinished + lines[0];
    unfinished = lines.pop() ?? "";
    for (const line of lines) if (line.trim()) onLine(line);
  });
}

function parseLine(line: string): HelperMessage | undefined {
  try {
    const message: unknown = JSON.parse(line);
    return isRecord(message) ? message : undefined;
  } catch (error) {
    log.error("Bad JSON from QuibSync", { error: messageOf(error) });
    return undefined;
  }
}

/** Asks the helper to end, and later makes it. A host that has nothing else to do does not wait for that. */
function terminate(child: ChildProcessWithoutNullStreams): void {
  const timer = setTimeout(() => {
    log.warn("QuibSync did not exit after SIGTERM, sending SIGKILL");
    child.kill("SIGKILL");
  }, KILL_AFTER_MS);
  child.once("exit", () => clearTimeout(timer));
  child.kill("SIGTERM");
  const pipes = [child.stdin, child.stdout, child.stderr] as Socket[];
  for (const handle of [timer, child, ...pipes]) handle.unref();
}

/**
 * One running application for each data folder. The first start listens on a
 * local socket there; a later one calls it and steps back.
 */

import { createHash } from "node:crypto";
import { accessSync, constants, mkdirSync, rmSync, statSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { getSystemErrorMap } from "node:util";

/** The data folder cannot be used. The message is one sentence, meant for the user. */
export class DataFolderError extends Error {
  constructor(folder: string, cause: NodeJS.ErrnoException) {
    const [, reason = cause.message] = getSystemErrorMap().get(cause.errno ?? 0) ?? [];
    super(`Quibra can't write to its data folder ${folder}: ${reason}.`, { cause });
  }
}

/** A start that died while it removed a dead socket must not block the next ones. */
const TAKEOVER_LIMIT_MS = 5_000;

/** For the first start, which then hears of every later one, the server to close when it ends. */
export async function claimInstance(
  folder: string,
  onLaterStart: () => void,
): Promise<Server | undefined> {
  const address = addressFor(folder);
  try {
    // The folder holds the user's records, so other users of the machine must not read it.
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    // Listening would not always show this, because the socket may lie outside the folder.
    accessSync(folder, constants.W_OK);
    for (;;) {
      const server = await listen(address, onLaterStart);
      if (server) return server;
      if (await call(address)) return undefined;
      await removeDeadSocket(address);
    }
  } catch (error) {
    throw new DataFolderError(folder, error as NodeJS.ErrnoException);
  }
}

function addressFor(folder: string): string {
  const path = join(folder, "instance.sock");
  const name = `quibra-${createHash("sha256").update(folder).digest("hex").slice(0, 16)}`;
  if (process.platform === "win32") return `\\\\.\\pipe\\${name}`;
  // The system refuses socket paths of more than about a hundred bytes.
  return Buffer.byteLength(path) < 100 ? path : join(tmpdir(), `${name}.sock`);
}

function listen(address: string, onLaterStart: () => void): Promise<Server | undefined> {
  return new Promise((resolve, reject) => {
    const server = createServer((socket) => {
      socket.on("error", () => {});
      socket.end();
      onLaterStart();
    });
    server.once("error", (error: NodeJS.ErrnoException) => {
      if (error.code === "EADDRINUSE") resolve(undefined);
      else reject(error);
    });
    server.listen(address, () => resolve(server));
  });
}

/** Whether somebody answers there. */
function call(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address, () => {
      socket.destroy();
      resolve(true);
    });
    socket.once("error", () => resolve(false));
  });
}

/** The folder is a lock: of two starts that meet a dead socket, one alone may remove it. */
async function removeDeadSocket(address: string): Promise<void> {
  const lock = `${address}.takeover`;
  const unlock = () => rmSync(lock, { recursive: true, force: true });
  try {
    mkdirSync(lock);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    const age = Date.now() - (statSync(lock, { throwIfNoEntry: false })?.mtimeMs ?? Date.now());
    if (age > TAKEOVER_LIMIT_MS) unlock();
    await wait(50);
    return;
  }
  try {
    if (!(await call(address))) rmSync(address, { force: true });
  } finally {
    unlock();
  }
}

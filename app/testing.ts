/** For tests of the host: the whole of it on a scripted desktop, with the test as its page. */

import { once } from "node:events";
import { mkdirSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { type AddressInfo, createServer, type Server } from "node:net";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { createBridge, isRecord, type QuibBridge } from "@quibra/common";
import { onTestFinished } from "vitest";
import {
  createScriptedDesktop,
  type ScriptedDesktopOptions,
  type ScriptedWindow,
} from "./desktop/scripted.ts";
import { startHost } from "./host.ts";
import { readLog } from "./lib/log-tail.ts";
import { userDataFolder } from "./lib/paths.ts";

export const inHome = (...path: string[]) => join(homedir(), ...path);
export const inData = (name: string) => join(userDataFolder(), name);

/** Empties the home folder, which is the test file's own. */
export function emptyHome(): void {
  if (!homedir().includes("quibra-home-")) throw new Error("This is somebody's home folder");
  for (const name of readdirSync(homedir())) rmSync(inHome(name), { recursive: true });
}

/** Writes a file with its folders, and gives its path. */
export function put(path: string, content: string | Uint8Array = "text"): string {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
  return path;
}

/** The host quits with the test. */
export async function startScriptedHost(options: ScriptedDesktopOptions = {}) {
  const paths = { userData: userDataFolder(), home: homedir() };
  const desktop = createScriptedDesktop({ paths, ...options });
  const host = await startHost(desktop);
  if (!host) throw new Error("The host did not start");
  onTestFinished(host.quit);
  return { desktop, host, quib: loadPage(desktop.window) };
}

/** Loads the page anew, and gives the bridge as the page has it. */
function loadPage(window: ScriptedWindow): QuibBridge {
  const page = window.loadPage();
  return createBridge(
    {
      post: (text) => page.send(JSON.parse(text)),
      onText: (listener) => page.onMessage((message) => listener(JSON.stringify(message))),
    },
    {},
    (error) => {
      throw error;
    },
  );
}

/** The payloads of one kind of event, as they come. */
export function collect<T>(register: (callback: (payload: T) => void) => void): T[] {
  const payloads: T[] = [];
  register((payload) => payloads.push(payload));
  return payloads;
}

/** The entries of the host's log under one scope. */
export function logged(scope: string): Record<string, unknown>[] {
  const entries: unknown[] = (readLog().lines ?? []).map((line) => JSON.parse(line));
  return entries.filter(isRecord).filter((entry) => entry.scope === scope);
}

/** Lets a server listen on this machine until the test ends, and gives its port. */
export async function listen(server: Server): Promise<number> {
  await once(server.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void server.close());
  return (server.address() as AddressInfo).port;
}

/** A port on which nothing listens. */
export async function freePort(): Promise<number> {
  const server = createServer();
  const port = await listen(server);
  await once(server.close(), "close");
  return port;
}

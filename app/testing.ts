/** Test utilities that run the whole host on a scripted desktop. The test plays the page. */

import { mkdirSync, readdirSync, rmSync, writeFileSync } from "node:fs";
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

export * from "./test-server.ts";

export const inHome = (...path: string[]) => join(homedir(), ...path);
export const inData = (name: string) => join(userDataFolder(), name);

/** Empties the test file's temporary home folder. Throws if the home folder is a real one. */
export function emptyHome(): void {
  if (!homedir().includes("quibra-home-")) throw new Error("This is somebody's home folder");
  for (const name of readdirSync(homedir())) rmSync(inHome(name), { recursive: true });
}

/** Writes a file, creating its folders as needed, and returns its path. */
export function put(path: string, content: string | Uint8Array = "text"): string {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
  return path;
}

/** Keeps the workspace's welcome away, as any answer of the user does. */
export function answerWelcome(): void {
  put(inData("onboarding.json"), JSON.stringify({ answer: "skipped" }));
}

/** Starts the host and loads a page. The host quits when the test finishes. */
export async function startScriptedHost(options: ScriptedDesktopOptions = {}) {
  const paths = { userData: userDataFolder(), home: homedir() };
  const desktop = createScriptedDesktop({ paths, ...options });
  const host = await startHost(desktop);
  if (!host) throw new Error("The host did not start");
  onTestFinished(host.quit);
  return { desktop, host, quib: loadPage(desktop.window) };
}

/** Loads a new document and returns the `quib` object that its scripts would see. */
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

/** Subscribes to an event and returns an array that grows with each payload. */
export function collect<T>(register: (callback: (payload: T) => void) => void): T[] {
  const payloads: T[] = [];
  register((payload) => payloads.push(payload));
  return payloads;
}

/** Returns the entries of the host's log that have this scope. */
export function logged(scope: string): Record<string, unknown>[] {
  const entries: unknown[] = (readLog().lines ?? []).map((line) => JSON.parse(line));
  return entries.filter(isRecord).filter((entry) => entry.scope === scope);
}

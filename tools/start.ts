/** `npm start`: builds the application where its sources have changed, and opens it. */

import { spawn } from "node:child_process";
import { join } from "node:path";
import { BUILD_FOLDER, ensureBuilt } from "./build.ts";

export default async function start(args: string[]): Promise<void> {
  await ensureBuilt();
  if (hasDisplay()) return runBuilt(join(BUILD_FOLDER, "main.js"), args);
  console.log("There is no display to open a window on, so a browser has to show the page.");
  return runBuilt(join(BUILD_FOLDER, "web.js"), args);
}

function hasDisplay(): boolean {
  if (process.platform !== "linux") return true;
  return Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/** Runs one of the built entries until it ends, and ends as it did. */
export async function runBuilt(entry: string, args: string[] = []): Promise<void> {
  const child = spawn(process.execPath, [entry, ...args], { stdio: "inherit" });
  // The signals reach the child too, which stops in its own order.
  for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => child.kill(signal));
  process.exitCode = await new Promise((resolve) => {
    child.on("exit", (code) => resolve(code ?? 1));
  });
}

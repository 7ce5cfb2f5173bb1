/** The browser's process: its DevTools connection, how it is stopped, and why it failed to start. */

import { spawn } from "node:child_process";
import { once } from "node:events";
import type { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import { BrowserClosedError, connectDevTools, type DevTools } from "./devtools.ts";

export interface Browser {
  devTools: DevTools;
  /** Resolves when the process has ended, or could not be spawned. */
  ended: Promise<Exit>;
  /**
   * Awaits one step of the start-up. If the step fails, the browser exits or the time limit
   * passes, closes the browser and rejects with the browser's own reason. If `signal` aborts,
   * closes it and rejects with the signal's reason.
   */
  awaitStartUp<T>(step: Promise<T>, signal: AbortSignal): Promise<T>;
  /** Asks the browser to exit, kills it if it does not, and resolves when it has ended. */
  close(): Promise<void>;
}

interface Exit {
  code: number | null;
  description: string;
}

/** A browser waits up to 20 seconds for another one that holds its profile, so this is longer. */
const START_LIMIT_MS = 30_000;
const CLOSE_LIMIT_MS = 5_000;

/** The browser's helper processes inherit its stderr, and may keep it open after the browser exits. */
const STDERR_WAIT_MS = 500;
const STDERR_KEPT_CHARS = 16_000;

/** An error in the browser's log: `[pid:thread:time:ERROR:source.cc:12] Text`. */
const LOGGED_ERROR = /^\[[^\]]*:(?:ERROR|FATAL):[^\]]*\] (.*)/;
/** These sources also log errors when nothing is wrong, or only because the browser has exited. */
const NOISE = /^\[[^\]]*\b(?:bus|object_proxy|zygote_linux|zygote_main_linux)\.cc/;
const REASON_LINES = 3;

export function spawnBrowser(program: string, switches: string[]): Browser {
  const child = spawn(program, switches, { stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"] });
  const [, , stderr, input, output] = child.stdio as [null, null, Readable, Writable, Readable];
  const devTools = connectDevTools(input, output);
  let hasAnswered = false;
  let printed = "";
  // The pipe is read for the browser's whole life, because a full one would block it.
  stderr.setEncoding("utf8").on("data", (text: string) => {
    printed = (printed + text).slice(-STDERR_KEPT_CHARS);
  });
  const stderrClosed = once(stderr, "close").catch(() => {});

  const ended = new Promise<Exit>((resolve) => {
    child.on("error", ({ message }) => resolve({ code: null, description: message }));
    child.once("exit", (code, signal) => {
      resolve({ code, description: `It ended with ${signal ?? `exit code ${code}`}.` });
    });
  });
  const pipesClosed = ended.then(async () => {
    await Promise.race([stderrClosed, wait(STDERR_WAIT_MS, undefined, { ref: false })]);
    // An open pipe would keep the host's process alive.
    for (const pipe of [stderr, input, output]) pipe.destroy();
  });

  async function close(): Promise<void> {
    const timer = setTimeout(() => child.kill("SIGKILL"), CLOSE_LIMIT_MS);
    if (hasAnswered) devTools.send("Browser.close").catch(() => {});
    else if (child.pid !== undefined) child.kill("SIGTERM");
    await ended;
    clearTimeout(timer);
  }

  async function awaitStartUp<T>(step: Promise<T>, signal: AbortSignal): Promise<T> {
    const isOver = new AbortController();
    let timer: NodeJS.Timeout | undefined;
    const interrupted = new Promise<never>((_, reject) => {
      const late = new Error(`It did not answer within ${START_LIMIT_MS / 1000} seconds.`);
      timer = setTimeout(reject, START_LIMIT_MS, late);
      void ended.then(() => reject(new BrowserClosedError()));
      if (signal.aborted) reject(signal.reason);
      signal.addEventListener("abort", () => reject(signal.reason), { signal: isOver.signal });
    });
    try {
      const result = await Promise.race([step, interrupted]);
      hasAnswered = true;
      return result;
    } catch (error) {
      // A browser that has closed its pipe is about to exit, and a signal would hide its exit code.
      const isExiting = error instanceof BrowserClosedError;
      if (isExiting) await Promise.race([ended, wait(CLOSE_LIMIT_MS, undefined, { ref: false })]);
      await close();
      signal.throwIfAborted();
      await pipesClosed;
      const outcome = isExiting ? (await ended).description : (error as Error).message;
      throw new Error([`${program} did not start. ${outcome}`, ...reasonsIn(printed)].join("\n"));
    } finally {
      clearTimeout(timer);
      isOver.abort();
    }
  }

  return { devTools, ended, awaitStartUp, close };
}

/** Returns the last errors that the browser logged or, if it logged none, the last lines it printed. */
function reasonsIn(stderr: string): string[] {
  const lines = stderr.split(/\r?\n/).filter((line) => line.trim() && !NOISE.test(line));
  const errors = lines.flatMap((line) => LOGGED_ERROR.exec(line)?.[1] ?? []);
  return [...new Set(errors.length > 0 ? errors : lines)].slice(-REASON_LINES);
}

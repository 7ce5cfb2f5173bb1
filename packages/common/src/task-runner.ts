/**
 * Runs background tasks with optional retries. A task never runs twice at the same time, and its
 * last failure is stored.
 */

import type { ServiceErrorRecord } from "./bridge-records.ts";
import { isRecord, messageOf } from "./values.ts";

export interface TaskOptions {
  /** Retries a failed task once after each of the `delays`. */
  retry?: boolean;
  /** The delays in milliseconds. A 0 is replaced by the last delay in the list. */
  delays?: readonly number[];
  /**
   * If false, `run` rethrows the final error. By default it returns undefined, as for a skipped
   * run, so pass false if you report success to the user.
   */
  silent?: boolean;
}

export interface TaskRunner {
  /** Returns the task's result, or undefined if it was already running or has failed silently. */
  run<T>(taskId: string, task: () => Promise<T>, options?: TaskOptions): Promise<T | undefined>;
  /** Also returns true while the task is waiting for a retry. */
  isRunning(taskId: string): boolean;
  /** Loads the stored failures. This happens automatically when they are first needed. */
  load(): void;
  /** Returns the last failure of each task that has not succeeded since. */
  getErrors(): Record<string, ServiceErrorRecord>;
  getError(taskId: string): ServiceErrorRecord | null;
  clearErrors(): void;
}

/** The storage and reporting callbacks that a process supplies. None of them may throw. */
export interface TaskRunnerSetup {
  loadFailures(): unknown;
  saveFailures(failures: Record<string, ServiceErrorRecord>): void;
  skipped(run: { taskId: string }): void;
  /** Called after every failed attempt, including the last. */
  failed(attempt: { taskId: string; attempt: number; maxAttempts: number; error: string }): void;
  exhausted?(run: { taskId: string; attempts: number; error: string }): void;
  /** Waits until the next attempt. Defaults to a plain timer. */
  wait?(pause: { taskId: string; delay: number }): Promise<void>;
}

export const DEFAULT_DELAYS: readonly number[] = [3_000, 10_000, 30_000];

export function createTaskRunner(setup: TaskRunnerSetup): TaskRunner {
  const running = new Set<string>();
  const { wait = ({ delay }) => new Promise<void>((done) => setTimeout(done, delay)) } = setup;
  let known: Map<string, ServiceErrorRecord> | undefined;

  function load(): Map<string, ServiceErrorRecord> {
    known = new Map([...(known ?? []), ...readFailures(setup.loadFailures())]);
    return known;
  }
  const failures = () => known ?? load();
  const getErrors = () => Object.fromEntries(failures());

  /** Stores the task's failure, or clears it if `failure` is omitted. */
  function note(taskId: string, failure?: ServiceErrorRecord): void {
    if (failure) failures().set(taskId, failure);
    else failures().delete(taskId);
    setup.saveFailures(getErrors());
  }

  async function tryUntilDone<T>(taskId: string, task: () => Promise<T>, waits: readonly number[]) {
    const maxAttempts = waits.length + 1;
    for (let attempt = 1; ; attempt += 1) {
      try {
        return await task();
      } catch (error) {
        setup.failed({ taskId, attempt, maxAttempts, error: messageOf(error) });
        if (attempt === maxAttempts) throw error;
      }
      await wait({ taskId, delay: waits[attempt - 1] || waits.at(-1) || 0 });
    }
  }

  return {
    async run(taskId, task, { retry = false, delays = DEFAULT_DELAYS, silent = true } = {}) {
      if (running.has(taskId)) {
        setup.skipped({ taskId });
        return undefined;
      }
      running.add(taskId);
      const waits = retry ? delays : [];
      try {
        const result = await tryUntilDone(taskId, task, waits);
        note(taskId);
        return result;
      } catch (error) {
        const message = messageOf(error);
        const stack = (error instanceof Error && error.stack) || null;
        const attempts = waits.length + 1;
        note(taskId, { message, stack, timestamp: new Date().toISOString(), attempts });
        setup.exhausted?.({ taskId, attempts, error: message });
        if (silent) return undefined;
        throw error;
      } finally {
        running.delete(taskId);
      }
    },
    isRunning: (taskId) => running.has(taskId),
    load,
    getErrors,
    getError: (taskId) => failures().get(taskId) ?? null,
    clearErrors() {
      failures().clear();
      setup.saveFailures({});
    },
  };
}

function readFailures(stored: unknown): [string, ServiceErrorRecord][] {
  const entries = isRecord(stored) ? Object.entries(stored) : [];
  return entries.filter((entry): entry is [string, ServiceErrorRecord] => isRecord(entry[1]));
}

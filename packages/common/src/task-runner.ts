/** Runs background tasks: one run of each at a time, tried again on request, the last failure kept. */

import type { ServiceErrorRecord } from "./bridge-records.ts";
import { isRecord, messageOf } from "./values.ts";

export interface TaskOptions {
  /** Tries once more after each of the delays. */
  retry?: boolean;
  /** In milliseconds; a 0 stands for the last of them. */
  delays?: readonly number[];
  /**
   * False passes the last failure on. A silent failure looks like a run that was skipped, so whoever
   * reports success to the user says false.
   */
  silent?: boolean;
}

export interface TaskRunner {
  /** Gives what the task gives; nothing when it is running already, or has failed silently. */
  run<T>(taskId: string, task: () => Promise<T>, options?: TaskOptions): Promise<T | undefined>;
  /** A task that waits for its next attempt counts. */
  isRunning(taskId: string): boolean;
  /** Takes in the stored failures. That happens by itself when they are first needed. */
  load(): void;
  /** The last failure of each task that has not succeeded since. */
  getErrors(): Record<string, ServiceErrorRecord>;
  getError(taskId: string): ServiceErrorRecord | null;
  clearErrors(): void;
}

/** Where a process keeps the failures, and how it tells what happens. None of these may throw. */
export interface TaskRunnerSetup {
  loadFailures(): unknown;
  saveFailures(failures: Record<string, ServiceErrorRecord>): void;
  skipped(run: { taskId: string }): void;
  /** Also told of the last attempt. */
  failed(attempt: { taskId: string; attempt: number; maxAttempts: number; error: string }): void;
  exhausted?(run: { taskId: string; attempts: number; error: string }): void;
  /** Passes the time until the next attempt, where a plain timer will not do. */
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

  /** Keeps the task's last failure or, without one, forgets it. */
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

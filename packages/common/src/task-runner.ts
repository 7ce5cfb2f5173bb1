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
}

/** Where a process keeps the failures, and how it tells what happens. None of these may throw. */
export interface TaskRunnerSetup {
  /** Asked once, when they are first needed. */
  loadFailures(): unknown;
  saveFailures(failures: Record<string, ServiceErrorRecord>): void;
  skipped(run: { taskId: string }): void;
  /** Also told of the last attempt. */
  failed(attempt: { taskId: string; attempt: number; maxAttempts: number; error: string }): void;
  exhausted(run: { taskId: string; attempts: number; error: string }): void;
}

export const DEFAULT_DELAYS: readonly number[] = [3_000, 10_000, 30_000];

export function createTaskRunner(setup: TaskRunnerSetup): TaskRunner {
  const running = new Set<string>();
  let failures: Map<string, ServiceErrorRecord> | undefined;

  /** Keeps the task's last failure or, without one, forgets it. */
  function note(taskId: string, failure?: ServiceErrorRecord): void {
    failures ??= readFailures(setup.loadFailures());
    if (failure) failures.set(taskId, failure);
    else failures.delete(taskId);
    setup.saveFailures(Object.fromEntries(failures));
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
      await new Promise<void>((resolve) => setTimeout(resolve, waits[attempt - 1] || waits.at(-1)));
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
        setup.exhausted({ taskId, attempts, error: message });
        if (silent) return undefined;
        throw error;
      } finally {
        running.delete(taskId);
      }
    },
  };
}

function readFailures(stored: unknown): Map<string, ServiceErrorRecord> {
  const entries = isRecord(stored) ? Object.entries(stored) : [];
  return new Map(
    entries.filter((entry): entry is [string, ServiceErrorRecord] => isRecord(entry[1])),
  );
}

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ServiceErrorRecord } from "./bridge-records.ts";
import { createTaskRunner, type TaskOptions } from "./task-runner.ts";

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

function setUp(stored?: unknown) {
  const seen = { failures: {} as Record<string, ServiceErrorRecord>, skipped: vi.fn() };
  const { run } = createTaskRunner({
    loadFailures: () => stored,
    saveFailures(failures) {
      seen.failures = failures;
    },
    skipped: seen.skipped,
    failed() {},
    exhausted() {},
  });
  return { run, seen };
}

test.each<[TaskOptions, number[]]>([
  [{}, [0]],
  [{ retry: true }, [0, 3_000, 13_000, 43_000]],
  [{ retry: true, delays: [] }, [0]],
  [{ retry: true, delays: [0, 500] }, [0, 500, 1_000]],
])("with %j a failing task is tried at %j", async (options, times) => {
  const { run, seen } = setUp("not a record");
  const tried: number[] = [];
  const running = run("sync", () => Promise.reject(`attempt ${tried.push(Date.now())}`), options);
  await vi.runAllTimersAsync();
  expect(await running).toBeUndefined();
  expect(tried).toEqual(times);
  expect(seen.failures).toMatchObject({
    sync: { message: `attempt ${times.length}`, attempts: times.length },
  });
});

test("a task that waits to be tried again is not started twice, and its success is remembered", async () => {
  const { run, seen } = setUp({ sync: { message: "yesterday" } });
  const task = vi.fn(async () => "done").mockRejectedValueOnce(new Error("offline"));
  const running = run("sync", task, { retry: true });
  await vi.advanceTimersByTimeAsync(1_000);
  expect(await run("sync", task)).toBeUndefined();
  expect(seen.skipped).toHaveBeenCalledOnce();
  expect(await run("other", async () => "beside it")).toBe("beside it");
  expect(Object.keys(seen.failures)).toEqual(["sync"]);
  await vi.runAllTimersAsync();
  expect(await running).toBe("done");
  expect(task).toHaveBeenCalledTimes(2);
  expect(seen.failures).toEqual({});
});

test("a failure that is not silent reaches the caller, is kept, and frees the task", async () => {
  const { run, seen } = setUp();
  const error = new Error("refused");
  await expect(run("link", () => Promise.reject(error), { silent: false })).rejects.toBe(error);
  expect(seen.failures.link).toMatchObject({ message: "refused", stack: error.stack });
  expect(await run("link", async () => 1)).toBe(1);
});

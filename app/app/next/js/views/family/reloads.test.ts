/*
 * Checks the pacing of reloads on a fake clock that starts at 0, so the recorded start times can
 * be compared exactly.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { createReloads } from "./reloads.ts";

/** Each reload takes `duration` milliseconds. Returns the times at which they started. */
function pacedReloads(duration: number) {
  vi.useFakeTimers({ now: 0 });
  onTestFinished(() => void vi.useRealTimers());
  const starts: number[] = [];
  const reload = () => {
    starts.push(Date.now());
    return new Promise<void>((resolve) => setTimeout(resolve, duration));
  };
  return { starts, ...createReloads(reload, new AbortController().signal) };
}

test.each([
  [10, [0, 500, 1000, 1500]],
  [700, [0, 700, 1400]],
])("reloads of %i ms under a stream of notices start at %j", async (duration, expected) => {
  const { starts, request } = pacedReloads(duration);
  // The notices span 1200 ms. A reload of 10 ms waits out the 500 ms pause, while one of 700 ms
  // outlasts it and is followed at once by the next.
  for (let notice = 0; notice < 120; notice++) {
    request();
    await vi.advanceTimersByTimeAsync(10);
  }
  await vi.runAllTimersAsync();
  expect(starts).toEqual(expected);
});

test("the user's own action waits for the running reload only", async () => {
  const { starts, request, now } = pacedReloads(10);
  request();
  // This cancels the pause, so the second reload starts at 10 and not at 500.
  now();
  await vi.runAllTimersAsync();
  expect(starts).toEqual([0, 10]);
});

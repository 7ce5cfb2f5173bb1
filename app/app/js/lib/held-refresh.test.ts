/*
 * Checks on a fake clock when gathered requests lead to a refresh.
 */
import { afterEach, expect, test, vi } from "vitest";
import { createHeldRefresh } from "./held-refresh.ts";

afterEach(() => void vi.useRealTimers());

test.each([
  ["one request is shown soon", 1, [200]],
  ["a few in a row make one refresh", 5, [600]],
  ["many in a row do not put it off for good", 40, [3000, 4069]],
])("%s", (_, requests, times) => {
  vi.useFakeTimers({ now: 0 });
  const refreshes: number[] = [];
  const { request } = createHeldRefresh(
    () => refreshes.push(Date.now()),
    () => false,
  );
  for (let sent = 0; sent < requests; sent += 1) {
    request();
    // A request every 99 ms reaches each 200 ms pause, so the 15th look refreshes at 3000. The
    // request at 3069 starts a new wait.
    vi.advanceTimersByTime(99);
  }
  vi.advanceTimersByTime(60_000);
  expect(refreshes).toEqual(times);
});

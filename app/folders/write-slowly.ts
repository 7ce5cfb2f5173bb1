/** A slow copy for the watchers' tests, which does not depend on how busy the machine is. */

import { appendFileSync } from "node:fs";
import { expect, vi } from "vitest";

/** Shorter than the 800 ms after which a file counts as complete. */
const STALL_MS = 700;

/**
 * Appends the pieces to a watched file, with a stall after each. The watcher's clock stands still
 * meanwhile and advances only by the stalls.
 */
export async function writeSlowly(path: string, pieces: readonly string[]): Promise<void> {
  let now = performance.now();
  const clock = vi.spyOn(performance, "now").mockImplementation(() => now);

  // The watcher reads the clock whenever it checks the file.
  async function checkedTwice(): Promise<void> {
    clock.mockClear();
    await expect.poll(() => clock.mock.calls.length).toBeGreaterThanOrEqual(2);
  }

  try {
    for (const piece of pieces) {
      appendFileSync(path, piece);
      await checkedTwice();
      now += STALL_MS;
      await checkedTwice();
    }
  } finally {
    clock.mockRestore();
  }
}

/** Paces a reload. A first exchange with another device raises thousands of notices in a row. */

export interface Reloads {
  /** Reloads at once after a quiet time, and otherwise at most twice a second. */
  request(): void;
  /** Reloads as soon as the running reload has ended. This is for the user's own actions. */
  now(): void;
  /** Starts no reload until `work` is done, and then reloads. */
  after(work: () => Promise<void>): void;
}

const INTERVAL_MS = 500;

/** Only one `reload` runs at a time. It must not reject. */
export function createReloads(reload: () => Promise<void>, signal: AbortSignal): Reloads {
  let isWanted = false;
  /** Counts the running reload and the work given to `after`. */
  let busy = 0;
  let pause: ReturnType<typeof setTimeout> | undefined;
  signal.addEventListener("abort", () => clearTimeout(pause));

  function startIfDue(): void {
    if (!isWanted || busy > 0 || pause !== undefined || signal.aborted) return;
    isWanted = false;
    pause = setTimeout(endPause, INTERVAL_MS);
    void whileBusy(reload).then(startIfDue);
  }

  function endPause(): void {
    clearTimeout(pause);
    pause = undefined;
    startIfDue();
  }

  async function whileBusy(work: () => Promise<void>): Promise<void> {
    busy++;
    try {
      await work();
    } finally {
      busy--;
    }
  }

  function now(): void {
    isWanted = true;
    endPause();
  }

  return {
    now,
    request() {
      isWanted = true;
      startIfDue();
    },
    after: (work) => void whileBusy(work).finally(now),
  };
}

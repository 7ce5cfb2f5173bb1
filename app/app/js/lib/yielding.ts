/** Runs long work on the main thread in slices, yielding between them so that the page responds. */

/** A slice lasts about one frame. */
const SLICE_MS = 15;

/**
 * Works like `map`, but yields to the event loop before each slice of work. If the signal aborts,
 * it rejects before the next slice.
 */
export async function mapYielding<Item, Result>(
  items: readonly Item[],
  work: (item: Item) => Result,
  signal?: AbortSignal,
): Promise<Result[]> {
  const results: Result[] = [];
  let due = 0;
  for (const item of items) {
    if (performance.now() >= due) {
      await yieldToEventLoop();
      signal?.throwIfAborted();
      due = performance.now() + SLICE_MS;
    }
    results.push(work(item));
  }
  return results;
}

/** Yields with a message, because a hidden window throttles timers to one per second. */
function yieldToEventLoop(): Promise<void> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = () => resolve(port1.close());
    port2.postMessage(null);
  });
}

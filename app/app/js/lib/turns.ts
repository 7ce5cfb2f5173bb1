/** Long work on the page's one thread, done so that the page can react meanwhile. */

/** About one frame. */
const SLICE_MS = 15;

/** As `map`, with a turn for the page whenever it has taken a while. It rejects once the signal ends. */
export async function mapInTurns<Item, Result>(
  items: readonly Item[],
  work: (item: Item) => Result,
  signal?: AbortSignal,
): Promise<Result[]> {
  const results: Result[] = [];
  let due = 0;
  for (const item of items) {
    if (performance.now() >= due) {
      await nextTurn();
      signal?.throwIfAborted();
      due = performance.now() + SLICE_MS;
    }
    results.push(work(item));
  }
  return results;
}

/** By a message: in a window that is not seen, a timer would wait for a second. */
function nextTurn(): Promise<void> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = () => resolve(port1.close());
    port2.postMessage(null);
  });
}

/** How long the work takes, in milliseconds. */
export async function time(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** Resolves when the page has been painted and has nothing more to do. */
export async function atRest(): Promise<void> {
  await new Promise(requestAnimationFrame);
  await new Promise((resolve) => requestIdleCallback(resolve));
}

/** Resolves when the next frame has been drawn, which is when a timer set in that frame runs. */
export function painted(): Promise<void> {
  return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}

/** Returns the longest time that a timer had to wait during the work, in milliseconds. */
export async function longestWait(work: () => unknown): Promise<number> {
  let [last, longest] = [performance.now(), 0];
  const look = () => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  };
  const watching = setInterval(look);
  await work();
  look();
  clearInterval(watching);
  return longest;
}

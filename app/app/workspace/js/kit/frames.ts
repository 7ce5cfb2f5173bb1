/** Waits for the browser to draw, also in a hidden window, which draws no frames. */

const MOST_WAIT_MS = 500;

/** Runs the callback in the next frame, or a moment later if there is none. */
export function onNextFrame(run: () => void): void {
  const frame = requestAnimationFrame(once);
  const timer = setTimeout(once, MOST_WAIT_MS);
  function once(): void {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
    run();
  }
}

/** Resolves once the browser has painted what was drawn in this task and in the next frame. */
export function nextPaint(): Promise<void> {
  return new Promise((resolve) => onNextFrame(() => setTimeout(resolve)));
}

/**
 * Shows the top rows of a table first. Laying out a hundred rows at once would delay the response
 * to a key press, and most of them are off screen.
 */

/** No row is shorter than this many pixels. */
const LEAST_ROW_HEIGHT = 26;
const ROWS_A_FRAME = 10;

/**
 * Hides the rows that cannot fit in the window and reveals them over the next frames. Meanwhile a
 * margin takes their place, so that the scroll bar keeps its size. Returns a function that reveals
 * the rest immediately.
 */
export function showTopFirst(table: HTMLElement, rows: readonly HTMLElement[]): () => void {
  const waiting = rows.slice(Math.ceil(window.innerHeight / LEAST_ROW_HEIGHT));
  if (waiting.length === 0) return () => {};
  for (const row of waiting) row.hidden = true;
  const rowHeight = table.offsetHeight / (rows.length - waiting.length);
  // The next frame paints the top rows, so revealing starts one frame later.
  let frame = requestAnimationFrame(followOn);

  function followOn(): void {
    frame = requestAnimationFrame(() => {
      show(ROWS_A_FRAME);
      if (waiting.length > 0) followOn();
    });
  }

  function show(count: number): void {
    for (const row of waiting.splice(0, count)) row.hidden = false;
    table.style.marginBottom = `${waiting.length * rowHeight}px`;
  }

  show(0);
  return () => {
    cancelAnimationFrame(frame);
    show(waiting.length);
  };
}

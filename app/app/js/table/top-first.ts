/** Laying out a hundred rows takes longer than a key press may, and most of them are out of sight. */

/** No row is lower. */
const LEAST_ROW_HEIGHT = 26;
const ROWS_A_FRAME = 10;

/**
 * Lets the rows that cannot be in the window follow the others over the next frames. Meanwhile a
 * margin stands in for them, so that the scroll bar keeps its size. Gives the way to show them all.
 */
export function showTopFirst(table: HTMLElement, rows: readonly HTMLElement[]): () => void {
  const waiting = rows.slice(Math.ceil(window.innerHeight / LEAST_ROW_HEIGHT));
  if (waiting.length === 0) return () => {};
  for (const row of waiting) row.hidden = true;
  const rowHeight = table.offsetHeight / (rows.length - waiting.length);
  // The next frame is the one that paints the top.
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

/**
 * Shows the top rows of a table first. Laying out a hundred rows at once would delay the response
 * to a key press, and most of them are off screen.
 */

/** No row is shorter than this many pixels. */
const LEAST_ROW_HEIGHT = 26;
const ROWS_A_FRAME = 10;
/** Further rows wait until the user reaches them, because each one slows every later layout. */
const EAGER_ROWS = 200;

/**
 * Hides the rows that cannot fit in the window and reveals them over the next frames, or when the
 * user scrolls to them. Meanwhile a margin takes their place, so that the scroll bar keeps its
 * size. The table's parent must be the element that scrolls. Returns a function that reveals the
 * rest immediately.
 */
export function showTopFirst(table: HTMLElement, rows: readonly HTMLElement[]): () => void {
  const waiting = rows.slice(Math.ceil(window.innerHeight / LEAST_ROW_HEIGHT));
  if (waiting.length === 0) return () => {};
  for (const row of waiting) row.hidden = true;
  const rowHeight = table.offsetHeight / (rows.length - waiting.length);
  // The keyboard enters the table through one row, which must not stay hidden.
  const lastEager = rows[Math.max(EAGER_ROWS - 1, rows.findIndex(isTabStop))] ?? rows.at(-1);
  const revealing = new AbortController();
  const { signal } = revealing;
  // The next frame paints the top rows, so revealing starts one frame later.
  let frame = requestAnimationFrame(followOn);

  table.parentElement?.addEventListener("scroll", catchUp, { signal });
  // End moves the focus to the last row, which a hidden row cannot take.
  table.addEventListener("keydown", ({ key }) => key === "End" && showRest(), {
    capture: true,
    signal,
  });

  function followOn(): void {
    frame = requestAnimationFrame(() => {
      show(ROWS_A_FRAME);
      if (lastEager?.hidden) followOn();
    });
  }

  /** Reveals the rows that the user has scrolled to, and a window's height more. */
  function catchUp(): void {
    const gap = 2 * window.innerHeight - table.getBoundingClientRect().bottom;
    if (gap > 0) show(Math.ceil(gap / LEAST_ROW_HEIGHT));
  }

  function show(count: number): void {
    for (const row of waiting.splice(0, count)) row.hidden = false;
    table.style.marginBottom = `${waiting.length * rowHeight}px`;
    if (waiting.length > 0) return;
    cancelAnimationFrame(frame);
    revealing.abort();
  }

  function showRest(): void {
    show(waiting.length);
  }

  show(0);
  return showRest;
}

function isTabStop(row: HTMLElement): boolean {
  return row.tabIndex === 0;
}

/** Dragging a handle: of a splitter, of a column's edge. */

export interface DragOptions {
  /** What the body carries meanwhile, for the pointer's look all over the page. */
  bodyClasses: string[];
  onMove(event: PointerEvent): void;
  onEnd(): void;
}

/**
 * Follows the pointer from its press on the handle to its release. The function that it gives
 * breaks the drag off without `onEnd`.
 */
export function startDrag(press: PointerEvent, handle: Element, options: DragOptions): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  press.preventDefault();
  // Else a release beside the handle is a click on the element around it. The press of a script
  // has no pointer to capture.
  if (press.isTrusted) handle.setPointerCapture(press.pointerId);
  handle.classList.add("is-dragging");
  document.body.classList.add(...options.bodyClasses);

  // On the window, because the handle may be hidden or drawn anew on the way.
  window.addEventListener("pointermove", options.onMove, { signal });
  window.addEventListener("pointerup", end, { signal });
  window.addEventListener("pointercancel", end, { signal });
  // The browser's menu would swallow the release.
  window.addEventListener("contextmenu", (event) => event.preventDefault(), { signal });

  function end(): void {
    breakOff();
    options.onEnd();
  }

  function breakOff(): void {
    if (signal.aborted) return;
    listening.abort();
    handle.classList.remove("is-dragging");
    document.body.classList.remove(...options.bodyClasses);
  }
  return breakOff;
}

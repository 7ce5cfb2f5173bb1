/** Tracks the drag of a handle, such as a splitter or a column's edge. */

export interface DragOptions {
  /** The body has these classes during the drag, so that the cursor is the same everywhere. */
  bodyClasses: string[];
  onMove(event: PointerEvent): void;
  onEnd(): void;
}

/**
 * Follows the pointer from its press on the handle to its release. Returns a function that cancels
 * the drag without calling `onEnd`.
 */
export function startDrag(press: PointerEvent, handle: Element, options: DragOptions): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  press.preventDefault();
  // Without capture, a release beside the handle would click the element around it. A synthetic
  // event has no pointer to capture.
  if (press.isTrusted) handle.setPointerCapture(press.pointerId);
  handle.classList.add("is-dragging");
  document.body.classList.add(...options.bodyClasses);

  // These listeners go on the window, because the handle may be hidden or re-rendered mid-drag.
  window.addEventListener("pointermove", options.onMove, { signal });
  window.addEventListener("pointerup", end, { signal });
  window.addEventListener("pointercancel", end, { signal });
  // The browser's context menu would swallow the pointerup event.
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

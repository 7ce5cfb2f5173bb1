/** An overlay that tells how the user dismissed it, which the action log records. */

import { addOverlay } from "#js/lib/overlays.ts";
import { createOverlay, type Overlay } from "../../kit/overlay.ts";

/** The user pressed Escape, or the dimmed page beside the dialog. */
export type Dismissal = "escape" | "overlay";

/**
 * `element` dims the page and is added to it when it first opens. `dialog` lies inside it.
 * `onDismiss` runs after the overlay has closed, and not if `close` was called.
 */
export function createLayer(
  element: HTMLElement,
  dialog: HTMLElement,
  onDismiss: (how: Dismissal) => void,
): Overlay {
  let life: AbortController | undefined;
  const overlay = createOverlay(element, dialog, () => {
    if (!life) return;
    close();
    onDismiss("overlay");
  });

  function open(): void {
    if (life) return;
    if (!element.isConnected) document.body.append(element);
    overlay.open();
    life = new AbortController();
    // This entry lies above the overlay's own, and so gets the key first.
    addOverlay({ el: dialog, trigger: dialog, onEscape }, life.signal);
  }

  function close(): void {
    life?.abort();
    life = undefined;
    overlay.close();
  }

  function onEscape(): void {
    close();
    onDismiss("escape");
  }

  return { open, close, isOpen: overlay.isOpen };
}

/** A dialog over the dimmed page. Its element rests on the page, unseen, while it is closed. */

import { attempt } from "#js/lib/attempt.ts";
import { noteFocus, tabStops } from "#js/lib/focus.ts";
import { addOverlay, topOverlay } from "#js/lib/overlays.ts";
import { dropSecondClick } from "./second-click.ts";

export interface Overlay {
  open(): void;
  close(): void;
  isOpen(): boolean;
}

/** Whether a dialog hides the page, also while a menu or picker is open above the dialog. */
export function isDialogOpen(): boolean {
  return document.querySelector(".ws-overlay.open") !== null;
}

/**
 * `overlay` dims the page and has the class "open" while the dialog is open. `panel`, inside it, is
 * the dialog. Escape closes it, and so does a press beside the panel, unless `staysOpenBeside` is set.
 * The focus then goes back.
 */
export function createOverlay(
  overlay: HTMLElement,
  panel: HTMLElement,
  onClose?: () => void,
  { staysOpenBeside = false } = {},
): Overlay {
  let life: AbortController | undefined;
  let restoreFocus: (() => void) | undefined;
  overlay.classList.add("ws-overlay");
  panel.classList.add("island");
  panel.role = "dialog";
  panel.ariaModal = "true";
  panel.tabIndex = -1;
  let isBesidePanel = false;
  if (!staysOpenBeside) overlay.addEventListener("click", () => isBesidePanel && close());

  function open(): void {
    if (life) return;
    life = new AbortController();
    restoreFocus = noteFocus();
    // The overlay that is opened last lies above the others.
    overlay.parentElement?.append(overlay);
    overlay.classList.add("open");
    const { signal } = life;
    addOverlay({ el: panel, trigger: panel, onEscape: close }, signal);
    // A press that closes a picker above the dialog does not count. This runs before the picker's own
    // listener does.
    window.addEventListener("pointerdown", notePress, { capture: true, signal });
    dropSecondClick();
    (tabStops(panel)[0] ?? panel).focus();
  }

  function notePress({ target }: Event): void {
    isBesidePanel = target === overlay && topOverlay() === panel;
  }

  function close(): void {
    if (!life) return;
    life.abort();
    life = undefined;
    overlay.classList.remove("open");
    dropSecondClick();
    if (!topOverlay()?.contains(document.activeElement)) restoreFocus?.();
    // The browser takes the focus from a hidden field only with the next frame, which is too late for
    // a key that follows at once.
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement && panel.contains(activeElement)) activeElement.blur();
    if (onClose) attempt(onClose);
  }

  return { open, close, isOpen: () => life !== undefined };
}

/** The shell's dialog: a panel over a dimmed window. One that opens later lies above the others. */

import { attempt } from "#js/lib/attempt.ts";
import { button, classes, h } from "#js/lib/dom.ts";
import { noteFocus, tabStops } from "#js/lib/focus.ts";
import { addOverlay, topOverlay } from "#js/lib/overlays.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { type ButtonVariant, textButton } from "#js/ui/controls.ts";
import { named } from "#js/ui/icon-btn.ts";
import { fillSlot } from "#js/ui/slot.ts";
import style from "./modal.css?inline";

export interface ModalAction {
  label: string;
  /** "ghost" unless given. */
  variant?: ButtonVariant;
  /** The dialog stays open until this calls `close`. It tells the user of its own failure. */
  onClick?(close: () => void): unknown;
  /**
   * For work that cannot be called off. Until `onClick` has settled, the dialog shows this text,
   * its buttons are disabled, and the user cannot close it.
   */
  workingText?: string;
}

/** What a `content` function may return. */
export interface ModalContent {
  /** Called when the dialog closes. */
  cleanup?(): void;
}

export interface ModalOptions {
  /** Without it there is no title bar, and so no close button. */
  title?: string;
  size?: "sm" | "md" | "lg" | "full";
  /** A string is inserted as markup, so it must never come from a statement or a note. */
  content?: string | Node | ((body: HTMLElement) => ModalContent | undefined);
  actions?: readonly ModalAction[];
  onClose?(): void;
  closeOnBackdrop?: boolean;
  closeOnEscape?: boolean;
  className?: string;
}

export interface ModalHandle {
  close(): void;
  panel: HTMLElement;
  backdrop: HTMLElement;
}

const BASE_LAYER = 1000;

/** The layers of the open dialogs. */
const layers = new Map<ModalHandle, number>();

export function openModal(options: ModalOptions = {}): ModalHandle {
  addStyleOnce("quib-modal-styles-v1", style);
  const { title, size = "md", actions = [], content } = options;
  const life = new AbortController();
  const restoreFocus = noteFocus();

  const body = h("div", { class: "modal__body" });
  const status = h("p", { class: "modal__status", role: "status", tabindex: -1 });
  const panel = h(
    "div",
    {
      class: classes("modal island", `modal--${size}`, options.className),
      role: "dialog",
      "aria-modal": "true",
      "aria-label": title || null,
    },
    title ? titleBar(title, close) : null,
    body,
    actions.some(({ workingText }) => workingText) && status,
    actions.length > 0 && footer(actions, run),
  );
  const backdrop = h("div", { class: "modal-backdrop" }, panel);
  const handle = { close, panel, backdrop };
  // The count alone would put this below an open dialog once earlier ones have closed.
  const layer = Math.max(BASE_LAYER + 10 * layers.size, ...layers.values());
  backdrop.style.zIndex = String(layer);
  layers.set(handle, layer);
  document.body.append(backdrop);

  let filled: ModalContent | undefined;
  if (typeof content === "function") filled = content(body);
  else fillSlot(body, content);

  if (options.closeOnBackdrop !== false) closeOnBackdrop(handle, life.signal);
  const onEscape = options.closeOnEscape === false ? undefined : close;
  addOverlay({ el: panel, onEscape }, life.signal);
  const focusing = requestAnimationFrame(() => tabStops(panel)[0]?.focus());

  async function run({ onClick, workingText }: ModalAction): Promise<void> {
    const unlock = workingText ? lock(panel, status, workingText) : undefined;
    try {
      await onClick?.(close);
    } catch (error) {
      console.error("[modal] action error", error);
    }
    unlock?.();
  }

  function close(): void {
    if (!layers.delete(handle)) return;
    attempt(() => filled?.cleanup?.());
    cancelAnimationFrame(focusing);
    life.abort();
    backdrop.remove();
    restoreFocus();
    attempt(() => options.onClose?.());
  }

  return handle;
}

function titleBar(title: string, onclick: () => void): HTMLElement {
  const props = { class: "quib-icon-btn modal__close", ...named("Close"), "data-tip-kbd": "Esc" };
  const heading = h("h2", { class: "modal__title quib-cut" }, title);
  return h("div", { class: "modal__header" }, heading, button({ ...props, onclick }, "×"));
}

function footer(actions: readonly ModalAction[], run: (action: ModalAction) => void): HTMLElement {
  const buttons = actions.map((action) =>
    textButton(action.label, action.variant ?? "ghost", { onclick: () => run(action) }),
  );
  return h("div", { class: "modal__footer" }, ...buttons);
}

/** Shows the text and disables the panel's buttons. Returns a function that undoes both. */
function lock(panel: HTMLElement, status: HTMLElement, text: string): () => void {
  const locked = new AbortController();
  const restoreFocus = noteFocus();
  const buttons = panel.querySelectorAll<HTMLButtonElement>("button:enabled");
  status.textContent = text;
  status.focus();
  for (const each of buttons) each.disabled = true;
  // Under this overlay the dialog gets neither Escape nor a press on its backdrop, and Tab stays put.
  addOverlay({ el: status, trigger: status }, locked.signal);
  return () => {
    locked.abort();
    status.textContent = "";
    for (const each of buttons) each.disabled = false;
    restoreFocus();
  };
}

/**
 * Closes the dialog when its backdrop is clicked. A text selection that ends on the backdrop does
 * not count, nor does the click that closes a picker, nor the second half of a double click on the
 * button that opened the dialog.
 */
function closeOnBackdrop({ backdrop, panel, close }: ModalHandle, signal: AbortSignal): void {
  let isMeant = true;
  const notePress = ({ target }: Event) => {
    isMeant = target === backdrop && topOverlay() === panel;
  };
  // Capturing on the window runs this before an open picker handles the press and closes.
  window.addEventListener("pointerdown", notePress, { capture: true, signal });
  backdrop.addEventListener("click", ({ target, detail }) => {
    if (target === backdrop && isMeant && detail < 2) close();
  });
}

/** Short notices at the top right of the window, which close after a delay or on a click. */

import { h } from "../lib/dom.ts";
import { addStyleOnce } from "../lib/style.ts";

export interface ToastOptions {
  type?: "info" | "success" | "error";
  /** The time in milliseconds. With 0 or less, the toast stays until it is clicked or dismissed. */
  duration?: number;
}

export interface Toast {
  dismiss(): void;
}

declare global {
  interface QuibNamespace {
    showToast?: typeof showToast;
  }
}

const DEFAULT_DURATION = 3500;
/** This is slightly longer than the fade-out. */
const REMOVE_AFTER = 200;
const STACK_ID = "quib-toast-stack";

const STYLE = `
  body > #${STACK_ID} {
    position: fixed;
    top: calc(var(--toast-top, 16px) + var(--menu-bar-height, 0px));
    right: 16px;
    z-index: var(--z-toast, 10000);
    display: flex;
    flex-direction: column;
    align-items: flex-end;
    gap: 8px;
    font-size: 13px;
    pointer-events: none;
  }
  .quib-toast {
    box-sizing: border-box;
    min-width: 220px;
    max-width: 360px;
    padding: 10px 14px;
    border: 1px solid #334155;
    border-radius: 8px;
    background: #1e293b;
    color: #f8fafc;
    box-shadow: 0 4px 16px rgb(0 0 0 / 0.2);
    line-height: 1.35;
    overflow-wrap: anywhere;
    cursor: pointer;
    pointer-events: auto;
    opacity: 0;
    transform: translateY(-8px);
    transition: opacity 180ms ease, transform 180ms ease;
  }
  .quib-toast.is-visible { opacity: 1; transform: none; }
  .quib-toast-success { border-color: #166534; background: #14532d; color: #ecfdf5; }
  .quib-toast-error { border-color: #991b1b; background: #7f1d1d; color: #fef2f2; }
  @media (prefers-reduced-motion: reduce) {
    .quib-toast { transition: none; }
  }
`;

globalThis.Quib ??= {};
globalThis.Quib.showToast = showToast;

/** Shows the message below any other toasts. Returns undefined if there is no document body. */
export function showToast(message: string, options: ToastOptions = {}): Toast | undefined {
  if (!globalThis.document?.body) return undefined;
  const type = options.type ?? "info";
  const duration = typeof options.duration === "number" ? options.duration : DEFAULT_DURATION;

  const role = type === "error" ? "alert" : "status";
  const props = { class: `quib-toast quib-toast-${type}`, role, onclick: dismiss };
  const toast = h("div", props, message);
  stack().append(toast);
  const entering = requestAnimationFrame(() => {
    // Forces a layout, so that the transition has a state to start from.
    toast.getBoundingClientRect();
    toast.classList.add("is-visible");
  });
  if (duration > 0) setTimeout(dismiss, duration);

  function dismiss(): void {
    cancelAnimationFrame(entering);
    toast.classList.remove("is-visible");
    setTimeout(() => toast.remove(), REMOVE_AFTER);
  }
  return { dismiss };
}

function stack(): Element {
  addStyleOnce("quib-toast-styles-v1", STYLE);
  // Only the body's children are searched, because a heading in a note could have the same id.
  const { body } = document;
  return body.children.namedItem(STACK_ID) ?? body.appendChild(h("div", { id: STACK_ID }));
}

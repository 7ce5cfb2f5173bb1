/** What lies open over the page, and whose Escape and Tab it is: the one opened last. */

import { tabStops } from "./focus.ts";

export interface Overlay {
  el: HTMLElement;
  /** Tab goes round this and the overlay's controls, wherever in the page the overlay stands. */
  trigger?: HTMLElement;
  /** Without it, Escape is left to the page. */
  onEscape?(): void;
  /** With it, Tab leaves the overlay after its last control, and goes on from the trigger. */
  onTabOut?(): void;
  /** For a press that is neither on the overlay nor on its trigger. */
  onOutsidePress?(): void;
}

const stack: Overlay[] = [];

/** Counts the overlay as open until the signal ends. */
export function addOverlay(overlay: Overlay, signal: AbortSignal): void {
  stack.push(overlay);
  signal.addEventListener("abort", () => stack.splice(stack.indexOf(overlay), 1));
  // On their way down, so that no control can hold these events back, and what lies under the
  // overlay finds Escape prevented. The press that opened the overlay is past that point.
  const options = { capture: true, signal };
  document.addEventListener("keydown", (event) => takeKey(overlay, event), options);
  document.addEventListener("pointerdown", (event) => takePress(overlay, event), options);
}

/** Of the overlay that was opened last, if any is open. */
export function topOverlay(): HTMLElement | undefined {
  return stack.at(-1)?.el;
}

function takeKey(overlay: Overlay, event: KeyboardEvent): void {
  if (overlay !== stack.at(-1) || event.defaultPrevented || event.isComposing) return;
  if (event.key === "Tab" && overlay.trigger) {
    tabRound(overlay, overlay.trigger, event);
  } else if (event.key === "Escape" && overlay.onEscape) {
    event.preventDefault();
    overlay.onEscape();
  }
}

function tabRound({ el, onTabOut }: Overlay, trigger: HTMLElement, event: KeyboardEvent): void {
  const stops = tabStops(el);
  const [entry, exit] = event.shiftKey ? [stops.at(-1), stops[0]] : [stops[0], stops.at(-1)];
  const leaves = event.target === exit || (event.target === el && (event.shiftKey || !entry));
  if (!leaves && event.target !== trigger) return;
  const next = leaves && trigger.checkVisibility() ? trigger : entry;
  next?.focus();
  if (onTabOut && leaves && !event.shiftKey) onTabOut();
  else if (next) event.preventDefault();
}

function takePress({ el, trigger, onOutsidePress }: Overlay, event: PointerEvent): void {
  const isInside = event.composedPath().some((target) => target === el || target === trigger);
  if (!isInside) onOutsidePress?.();
}

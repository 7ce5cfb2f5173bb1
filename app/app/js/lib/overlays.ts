/** Keeps the stack of open overlays. Only the topmost one receives Escape and Tab. */

import { tabStops } from "./focus.ts";

export interface Overlay {
  el: HTMLElement;
  /** Tab cycles through this element and the overlay's controls, whatever their DOM order. */
  trigger?: HTMLElement;
  /** If this is omitted, the page handles Escape. */
  onEscape?(): void;
  /**
   * If this is given, Tab on the last control calls it and moves on to whatever follows the
   * trigger, instead of cycling.
   */
  onTabOut?(): void;
  /** Called for a pointer press outside both the overlay and its trigger. */
  onOutsidePress?(): void;
}

const stack: Overlay[] = [];

/** Keeps the overlay on the stack until the signal aborts. */
export function addOverlay(overlay: Overlay, signal: AbortSignal): void {
  stack.push(overlay);
  signal.addEventListener("abort", () => stack.splice(stack.indexOf(overlay), 1));
  // Listening in the capture phase means that no control can stop these events, and that handlers
  // under the overlay see Escape as `defaultPrevented`. The press that opened the overlay has
  // already passed this phase, so it does not count as an outside press.
  const options = { capture: true, signal };
  document.addEventListener("keydown", (event) => takeKey(overlay, event), options);
  document.addEventListener("pointerdown", (event) => takePress(overlay, event), options);
}

/** Returns the element of the topmost overlay, if any is open. */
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
  // A dialog is its own trigger, and must not keep the focus when it has it already.
  const isAtTrigger = event.target === trigger;
  const next = leaves && !isAtTrigger && trigger.checkVisibility() ? trigger : entry;
  next?.focus();
  if (onTabOut && leaves && !event.shiftKey) onTabOut();
  else if (next) event.preventDefault();
}

function takePress({ el, trigger, onOutsidePress }: Overlay, event: PointerEvent): void {
  const isInside = event.composedPath().some((target) => target === el || target === trigger);
  if (!isInside) onOutsidePress?.();
}

/**
 * Positions, opens and closes menus and pickers. `createPopover` is for one that belongs to a button
 * and opens under it again and again. `openPopover` is for one that is built for a single showing,
 * above or below any element or at a point.
 */

import { clamp } from "./clamp.ts";
import { hasFocusWithin, noteFocus } from "./focus.ts";
import { addOverlay } from "./overlays.ts";

export interface Placement {
  /** The edge of the popover that lines up with the same edge of the anchor. */
  align: "left" | "right";
  /**
   * The prefix of the CSS variables that receive the position: "--dp" sets `--dp-top`, `--dp-left`
   * and `--dp-right`.
   */
  variables: string;
  /** The distance below the anchor in pixels. Defaults to 6. */
  gap?: number;
  /** The minimum distances from the window's left and right edges. Both default to 8. */
  margins?: [left: number, right: number];
}

export interface PopoverOptions {
  /** The button that opens the popover. It gets `aria-expanded`, and the focus on close. */
  trigger: HTMLElement;
  /** If this is omitted, the popover is positioned by its style sheet alone. */
  placement?: Placement;
  /**
   * The element that holds the hidden popover while it is closed. Without a home, the popover is
   * added to the body and removed again, with a fade.
   */
  home?: HTMLElement;
  /** Called before the popover is shown, so that the caller can render its content. */
  onOpen?(): void;
  onClose?(): void;
}

export interface Popover {
  /** Opens under `anchor`. By default it opens in its home or, lacking one, under the trigger. */
  open(anchor?: Element | null): void;
  close(): void;
  toggle(anchor?: Element): void;
  isOpen(): boolean;
  /** Repositions the popover. Call it after the popover's width has changed. */
  place(): void;
  destroy(): void;
}

/** An element, or anything else that has a place in the window, such as a `pointAnchor`. */
export type Anchor = Pick<Element, "getBoundingClientRect">;

export interface OpenPopoverOptions {
  anchor: Anchor;
  /** Defaults to "below". "auto" is below, unless it does not fit there and above has more room. */
  side?: "below" | "above" | "auto";
  /** The edge of the popover that lines up with the same edge of the anchor. Defaults to "left". */
  align?: "left" | "right";
  /** The distance from the anchor in pixels. Defaults to 6. */
  gap?: number;
  /**
   * The control that opened the popover. A press on it does not count as outside, Tab cycles
   * through it, and it gets `aria-expanded` if it is a button.
   */
  trigger?: HTMLElement;
  /** Defaults to true. If this is false, Escape is left to the page. */
  closesOnEscape?: boolean;
  /** Closes the popover when the focus moves to an element outside it. */
  closesOnFocusOut?: boolean;
  onClose?(): void;
}

export interface OpenedPopover {
  close(): void;
  /** Aborts when the popover closes. Use it for listeners that should last just as long. */
  signal: AbortSignal;
}

/** The class of a toolbar's overflow panel. */
export const MORE_PANEL = "quib-toolbar-more-panel";
/** The class of a popover that was opened from an overflow panel. */
const ABOVE_PANEL = "is-above-panel";

/** This is slightly longer than the fade-out. */
const REMOVE_AFTER = 140;

const GAP = 6;
const WINDOW_MARGIN = 8;

/** Turns the element into a popover, which closes on Escape or on a press outside it. */
export function createPopover(el: HTMLElement, options: PopoverOptions): Popover {
  const { trigger, placement, home } = options;
  const presence = home ? restingIn(home, el) : fading(el);
  let opening: AbortController | undefined;
  let anchor: Element | undefined;
  let isDestroyed = false;

  el.classList.add("quib-popover");
  el.tabIndex = -1;
  trigger.ariaExpanded = "false";

  function open(wanted?: Element | null): void {
    // A popover with a home can be moved to another anchor while it is open.
    if (isDestroyed || (opening && !home)) return;
    options.onOpen?.();
    anchor = wanted ?? (home ? undefined : trigger);
    presence.show(anchor !== undefined);
    place();
    el.focus({ preventScroll: true });
    if (opening) return;
    opening = new AbortController();
    trigger.ariaExpanded = "true";
    addOverlay({ el, trigger, onEscape, onOutsidePress: close }, opening.signal);
    followAnchor(place, opening.signal);
  }

  function onEscape(): void {
    trigger.focus();
    close();
  }

  function close(): void {
    if (!opening) return;
    opening.abort();
    opening = undefined;
    anchor = undefined;
    trigger.ariaExpanded = "false";
    if (hasFocusWithin(el)) trigger.focus({ preventScroll: true });
    presence.hide();
    if (home && placement) forgetPlace(el, placement);
    options.onClose?.();
  }

  function place(): void {
    if (anchor && placement) placeBelow(el, anchor, placement);
  }

  return {
    open,
    close,
    toggle: (wanted) => (opening ? close() : open(wanted)),
    isOpen: () => opening !== undefined,
    place,
    destroy() {
      isDestroyed = true;
      close();
      el.remove();
    },
  };
}

/**
 * Adds the element to the body, where nothing can clip it, and gives it the focus. A press outside
 * closes it. Closing removes the element and returns the focus to where it came from.
 */
export function openPopover(el: HTMLElement, options: OpenPopoverOptions): OpenedPopover {
  const { trigger, closesOnEscape = true } = options;
  const life = new AbortController();
  const { signal } = life;
  const restoreFocus = noteFocus();

  el.classList.add("quib-popover");
  el.tabIndex = -1;
  document.body.append(el);
  placeBeside(el, options);
  showExpanded(true);
  const onEscape = closesOnEscape ? close : undefined;
  addOverlay({ el, trigger, onEscape, onOutsidePress: close }, signal);
  window.addEventListener("resize", () => placeBeside(el, options), { signal });
  if (options.closesOnFocusOut) el.addEventListener("focusout", onFocusOut, { signal });
  el.focus({ preventScroll: true });

  function onFocusOut({ relatedTarget }: FocusEvent): void {
    // There is no related target when the whole window loses the focus.
    if (relatedTarget instanceof Node && !el.contains(relatedTarget)) close();
  }

  function showExpanded(isExpanded: boolean): void {
    if (trigger instanceof HTMLButtonElement) trigger.ariaExpanded = String(isExpanded);
  }

  function close(): void {
    if (signal.aborted) return;
    life.abort();
    showExpanded(false);
    if (hasFocusWithin(el)) restoreFocus();
    el.remove();
    options.onClose?.();
  }

  return { close, signal };
}

/** Returns an anchor at a point, in viewport coordinates. */
export function pointAnchor(x: number, y: number): Anchor {
  return { getBoundingClientRect: () => new DOMRect(x, y) };
}

/** Positions a fixed element under the anchor. Does nothing while the anchor is hidden. */
export function placeBelow(el: HTMLElement, anchor: Element, placement: Placement): void {
  if (anchor.getClientRects().length === 0) return;
  const { align, variables, gap = GAP } = placement;
  const [leftMargin, rightMargin] = placement.margins ?? [WINDOW_MARGIN, WINDOW_MARGIN];
  const box = anchor.getBoundingClientRect();
  const width = el.offsetWidth;
  const wanted = align === "left" ? box.left : box.right - width;
  const left = clamp(wanted, leftMargin, window.innerWidth - width - rightMargin);
  el.style.setProperty(`${variables}-top`, `${Math.round(box.bottom + gap)}px`);
  el.style.setProperty(`${variables}-left`, `${Math.round(left)}px`);
  const right = document.documentElement.clientWidth - left - width;
  el.style.setProperty(`${variables}-right`, `${Math.round(right)}px`);
  el.classList.toggle(ABOVE_PANEL, anchor.closest(`.${MORE_PANEL}`) !== null);
}

/** Calls `place` on every scroll and window resize, until the signal aborts. */
export function followAnchor(place: () => void, signal: AbortSignal): void {
  window.addEventListener("resize", place, { signal });
  window.addEventListener("scroll", place, { capture: true, passive: true, signal });
}

/**
 * Fixes the edge that faces the anchor, so that it stays put when the content gets shorter. With
 * the side "auto", `--room` receives the available height for the style sheet to limit itself to.
 * With a fixed side, a popover that does not fit is moved into the window, over its anchor.
 */
function placeBeside(el: HTMLElement, options: OpenPopoverOptions): void {
  const { anchor, side = "below", align = "left", gap = GAP } = options;
  if (anchor instanceof Element && !anchor.isConnected) return;
  const box = anchor.getBoundingClientRect();
  el.style.inset = "0 auto auto 0";
  el.style.removeProperty("--room");
  const { width, height } = el.getBoundingClientRect();
  const wanted = align === "left" ? box.left : box.right - width;
  el.style.left = `${clamp(wanted, WINDOW_MARGIN, window.innerWidth - WINDOW_MARGIN - width)}px`;

  // In the desktop window the body begins below the menu bar.
  const ceiling = Math.max(document.body.getBoundingClientRect().top, 0) + WINDOW_MARGIN;
  const above = box.top - gap - ceiling;
  const below = window.innerHeight - WINDOW_MARGIN - box.bottom - gap;
  const isBelow = side === "auto" ? height <= below || below >= above : side === "below";
  const room = isBelow ? below : above;
  if (side === "auto") el.style.setProperty("--room", `${room}px`);
  const distance = gap - (side === "auto" ? 0 : Math.max(height - room, 0));
  el.style.top = isBelow ? `${box.bottom + distance}px` : "auto";
  el.style.bottom = isBelow ? "auto" : `${window.innerHeight - box.top + distance}px`;
}

function forgetPlace(el: HTMLElement, { variables }: Placement): void {
  for (const edge of ["top", "left", "right"]) el.style.removeProperty(`${variables}-${edge}`);
  el.classList.remove(ABOVE_PANEL);
}

/** A strategy for showing and hiding a popover's element. */
interface Presence {
  show(isAnchored: boolean): void;
  hide(): void;
}

function restingIn(home: HTMLElement, el: HTMLElement): Presence {
  const put = (isAnchored: boolean) => {
    // An anchored popover moves to the body, where the anchor's ancestors cannot clip it.
    const parent = isAnchored ? document.body : home;
    if (el.parentNode !== parent) parent.append(el);
    el.classList.toggle("is-fixed", isAnchored);
  };
  const hide = () => {
    el.hidden = true;
    put(false);
  };
  hide();
  return {
    show(isAnchored) {
      put(isAnchored);
      el.hidden = false;
    },
    hide,
  };
}

function fading(el: HTMLElement): Presence {
  let entering = 0;
  let leaving: ReturnType<typeof setTimeout> | undefined;
  el.classList.add("quib-popover--fading");
  return {
    show() {
      clearTimeout(leaving);
      cancelAnimationFrame(entering);
      if (!el.isConnected) document.body.append(el);
      el.inert = false;
      entering = requestAnimationFrame(() => el.classList.add("is-open"));
    },
    hide() {
      cancelAnimationFrame(entering);
      el.classList.remove("is-open");
      el.inert = true;
      leaving = setTimeout(() => el.remove(), REMOVE_AFTER);
    },
  };
}

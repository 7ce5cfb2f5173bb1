/** Menus and pickers that open under a button: where they stand, and when they go. */

import { clamp } from "./clamp.ts";
import { hasFocusWithin } from "./focus.ts";
import { addOverlay } from "./overlays.ts";

export interface Placement {
  /** Which edge is in line with the same edge of the anchor. */
  align: "left" | "right";
  /** The style variables that take the position: "--dp" for `--dp-top`, `--dp-left`, `--dp-right`. */
  variables: string;
  /** Below the anchor; 6 unless given. */
  gap?: number;
  /** The least distance from the window's left and right edge; 8 unless given. */
  margins?: [left: number, right: number];
}

export interface PopoverOptions {
  /** The button that opens it, which tells whether it is open and gets the focus back. */
  trigger: HTMLElement;
  /** Without one it is never moved from its home. */
  placement?: Placement;
  /** Where it rests, hidden, while closed. Without a home it fades in and out on the page's body. */
  home?: HTMLElement;
  /** Called before it shows, to fill it. */
  onOpen?(): void;
  onClose?(): void;
}

export interface Popover {
  /** Opens it under the anchor. Without one: in its home, else under the trigger. */
  open(anchor?: Element | null): void;
  close(): void;
  toggle(anchor?: Element): void;
  isOpen(): boolean;
  /** Places it again, after its width has changed. */
  place(): void;
  destroy(): void;
}

/** The class of the panel that takes the controls for which a toolbar has no room. */
export const MORE_PANEL = "quib-toolbar-more-panel";
/** The class of a popover that was opened from such a panel. */
const ABOVE_PANEL = "is-above-panel";

/** A little longer than the fading. */
const REMOVE_AFTER = 140;

/** Makes a popover of the element. Escape and a press outside close it. */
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
    // One with a home may be opened again, somewhere else.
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

/** Puts a fixed element under the anchor. It stays where it is while the anchor is not shown. */
export function placeBelow(el: HTMLElement, anchor: Element, placement: Placement): void {
  if (anchor.getClientRects().length === 0) return;
  const { align, variables, gap = 6, margins: [leftMargin, rightMargin] = [8, 8] } = placement;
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

/** Calls `place` whenever an anchor may have moved, until the signal ends. */
export function followAnchor(place: () => void, signal: AbortSignal): void {
  window.addEventListener("resize", place, { signal });
  window.addEventListener("scroll", place, { capture: true, passive: true, signal });
}

function forgetPlace(el: HTMLElement, { variables }: Placement): void {
  for (const edge of ["top", "left", "right"]) el.style.removeProperty(`${variables}-${edge}`);
  el.classList.remove(ABOVE_PANEL);
}

/** How a popover comes onto the page and leaves it. */
interface Presence {
  show(isAnchored: boolean): void;
  hide(): void;
}

function restingIn(home: HTMLElement, el: HTMLElement): Presence {
  const put = (isAnchored: boolean) => {
    // On the body nothing around the anchor can clip it.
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

/** Joins a button to a panel that opens under it. At most one panel of the page is open. */

import { stop } from "#js/lib/dom.ts";
import { createEmitter } from "#js/lib/emitter.ts";
import { hasFocusWithin } from "#js/lib/focus.ts";
import { addOverlay, topOverlay } from "#js/lib/overlays.ts";
import { followAnchor, type Placement, placeBelow } from "#js/lib/popover.ts";

export interface DropdownOptions {
  /**
   * Holds the button and, while it is closed, the panel. A press anywhere in it leaves the panel
   * open. An open panel lies in the body, where nothing can clip it.
   */
  wrapEl: HTMLElement;
  btnEl: HTMLElement;
  panelEl: HTMLElement;
  /** What the panel opens under. Defaults to the button. */
  anchorEl?: HTMLElement;
  /** The edge of the panel that lines up with the same edge of the anchor. Defaults to "left". */
  align?: Placement["align"];
  /** Called once the panel is open. It may draw the content, move the focus, or close it again. */
  onOpen?(): void;
  onClose?(): void;
}

export interface DropdownButton
  extends Pick<DropdownOptions, "wrapEl" | "btnEl" | "panelEl" | "onOpen" | "onClose"> {
  contains(node: Node): boolean;
  isOpen(): boolean;
  open(): void;
  close(): void;
  toggle(): void;
  /** Takes the dropdown out of the registry. Call it when its elements go away. */
  destroy(): void;
}

/** Every dropdown of the page, in the order in which they were made. */
export const dropdownRegistry: DropdownButton[] = [];

export const dropdownEvents = createEmitter<{
  opened: [];
  /** No dropdown is open any more. */
  allClosed: [];
}>("dropdown");

export function DropdownButton(options: DropdownOptions): DropdownButton {
  const { wrapEl, btnEl, panelEl, anchorEl = btnEl, align = "left", onOpen, onClose } = options;
  let opening: AbortController | undefined;

  function open(): void {
    if (opening) return;
    for (const other of dropdownRegistry) other.close();
    opening = new AbortController();
    const { signal } = opening;
    document.body.append(panelEl);
    showOpen(true);
    addOverlay({ el: panelEl, trigger: btnEl, onEscape: close }, signal);
    document.addEventListener("pointerdown", closeIfOutside, { capture: true, signal });
    followAnchor(place, signal);
    dropdownEvents.emit("opened");
    onOpen?.();
    place();
  }

  function close(): void {
    if (!opening) return;
    opening.abort();
    opening = undefined;
    if (hasFocusWithin(panelEl)) btnEl.focus({ preventScroll: true });
    showOpen(false);
    wrapEl.append(panelEl);
    onClose?.();
    if (!dropdownRegistry.some((each) => each.isOpen())) dropdownEvents.emit("allClosed");
  }

  function showOpen(isOpen: boolean): void {
    for (const el of [panelEl, btnEl]) el.classList.toggle("open", isOpen);
    panelEl.hidden = !isOpen;
    btnEl.ariaExpanded = String(isOpen);
  }

  function place(): void {
    placeBelow(panelEl, anchorEl, { align, variables: "--panel" });
  }

  function contains(node: Node): boolean {
    return wrapEl.contains(node) || panelEl.contains(node);
  }

  function closeIfOutside({ target }: PointerEvent): void {
    // A menu that was opened from the panel lies above it, and a press there is no press outside.
    if (target instanceof Node && !contains(target) && !topOverlay()?.contains(target)) close();
  }

  const dropdown: DropdownButton = {
    wrapEl,
    btnEl,
    panelEl,
    onOpen,
    onClose,
    contains,
    isOpen: () => opening !== undefined,
    open,
    close,
    toggle: () => (opening ? close() : open()),
    destroy() {
      close();
      const index = dropdownRegistry.indexOf(dropdown);
      if (index >= 0) dropdownRegistry.splice(index, 1);
    },
  };
  panelEl.classList.add("ws-panel", "quib-popover");
  panelEl.tabIndex = -1;
  showOpen(false);
  btnEl.addEventListener("click", (event) => {
    stop(event);
    dropdown.toggle();
  });
  dropdownRegistry.push(dropdown);
  return dropdown;
}

export function closeAllDropdowns(): void {
  for (const dropdown of dropdownRegistry) dropdown.close();
  dropdownEvents.emit("allClosed");
}

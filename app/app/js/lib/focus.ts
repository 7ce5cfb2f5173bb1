/** What widgets need to be worked with the keyboard alone. */

type Focusable = HTMLElement | SVGElement;

const CONTROLS = ":is(a[href], button, input, select, textarea, [tabindex]):not(:disabled)";

/** The elements inside `root` at which Tab stops, in their order. */
export function tabStops(root: Element): Focusable[] {
  const controls = root.querySelectorAll<Focusable>(CONTROLS);
  return [...controls].filter((control) => control.tabIndex >= 0 && control.checkVisibility());
}

/** What can take the focus in the element, itself included. */
export function controlsOf(element: Focusable): Focusable[] {
  const inner = [...element.querySelectorAll<Focusable>(CONTROLS)];
  return element.matches(CONTROLS) ? [element, ...inner] : inner;
}

export function hasFocusWithin(root: Element): boolean {
  return root.contains(document.activeElement);
}

/** Gives the way to put the focus back where it is now, if that is still there by then. */
export function noteFocus(): () => void {
  const focused = document.activeElement;
  return () => {
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  };
}

/**
 * Redraws the inside of `root` without losing the focus there. What is drawn anew is known again by
 * the `data-key` on or around it; where that key is gone, the one now in its place takes the focus.
 */
export function keepingFocus(root: Element, redraw: () => void): void {
  const focused = hasFocusWithin(root) ? document.activeElement : null;
  const keyed = () => [...root.querySelectorAll<Focusable>("[data-key]")];
  const owner = focused?.closest<Focusable>("[data-key]");
  const position = owner ? keyed().indexOf(owner) : -1;
  const placeInOwner = owner ? controlsOf(owner).indexOf(focused as Focusable) : -1;
  redraw();
  if (!owner || position < 0 || hasFocusWithin(root)) return;
  const owners = keyed();
  const same = owners.find(({ dataset }) => dataset.key === owner.dataset.key);
  const heir = same ?? owners[Math.min(position, owners.length - 1)];
  if (heir) controlsOf(heir)[same ? placeInOwner : 0]?.focus({ preventScroll: true });
}

/** A key listener for what cannot be a button element: Enter and Space click it all the same. */
export function clickOnPress(event: KeyboardEvent): void {
  if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
  event.preventDefault();
  const { altKey, ctrlKey, metaKey, shiftKey } = event;
  const click = { bubbles: true, cancelable: true, altKey, ctrlKey, metaKey, shiftKey };
  event.target?.dispatchEvent(new MouseEvent("click", click));
}

/**
 * Moves the focus among the items of a row or a column, by the arrow keys, Home and End.
 * Gives the item that it went to, and nothing for another key.
 */
export function moveFocus<Item extends HTMLElement>(
  event: KeyboardEvent,
  items: readonly Item[],
  along: "row" | "column",
): Item | undefined {
  if (event.altKey) return undefined;
  const [back, on] = along === "row" ? ["ArrowLeft", "ArrowRight"] : ["ArrowUp", "ArrowDown"];
  const from = items.findIndex(hasFocusWithin);
  const last = items.length - 1;
  const places = {
    [back]: from < 0 ? last : Math.max(from - 1, 0),
    [on]: Math.min(from + 1, last),
    Home: 0,
    End: last,
  };
  const item = items[places[event.key] ?? -1];
  if (!item) return undefined;
  event.preventDefault();
  item.focus();
  return item;
}

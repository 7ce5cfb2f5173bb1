/** Focus helpers that make widgets usable with the keyboard alone. */

type Focusable = HTMLElement | SVGElement;

const CONTROLS = ":is(a[href], button, input, select, textarea, [tabindex]):not(:disabled)";

/** Returns the visible elements inside `root` that Tab stops at, in document order. */
export function tabStops(root: Element): Focusable[] {
  const controls = root.querySelectorAll<Focusable>(CONTROLS);
  return [...controls].filter(
    (control) => control.tabIndex >= 0 && control.checkVisibility() && !control.closest("[inert]"),
  );
}

/** Returns the focusable elements in `element`, including the element itself. */
export function controlsOf(element: Focusable): Focusable[] {
  const inner = [...element.querySelectorAll<Focusable>(CONTROLS)];
  return element.matches(CONTROLS) ? [element, ...inner] : inner;
}

export function hasFocusWithin(root: Element): boolean {
  return root.contains(document.activeElement);
}

/** Returns a function that refocuses the currently focused element, if it is still on the page. */
export function noteFocus(): () => void {
  const focused = document.activeElement;
  return () => {
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  };
}

/**
 * Runs `redraw` and keeps the focus inside `root`. A re-rendered control is found again by the
 * `data-key` on it or on an ancestor. If that key is gone, the element now at its position gets the
 * focus.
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

/** A keydown listener that makes Enter and Space click an element that cannot be a `<button>`. */
export function clickOnPress(event: KeyboardEvent): void {
  if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
  event.preventDefault();
  const { altKey, ctrlKey, metaKey, shiftKey } = event;
  const click = { bubbles: true, cancelable: true, altKey, ctrlKey, metaKey, shiftKey };
  event.target?.dispatchEvent(new MouseEvent("click", click));
}

/**
 * Moves the focus along a row or column of items for the arrow keys, Home and End. Returns the
 * focused item, or undefined if it did not handle the key.
 */
export function moveFocus<Item extends Focusable>(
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

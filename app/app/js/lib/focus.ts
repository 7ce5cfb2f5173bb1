/** What widgets need to be worked with the keyboard alone. */

type Focusable = HTMLElement | SVGElement;

const CONTROLS = "a[href], button, input, select, textarea, [tabindex]";

/** The elements inside `root` at which Tab stops, in their order. */
export function tabStops(root: Element): Focusable[] {
  return controls(root).filter((control) => control.tabIndex >= 0 && control.checkVisibility());
}

export function hasFocusWithin(root: Element): boolean {
  return root.contains(document.activeElement);
}

/**
 * Redraws the inside of `root` without losing the focus there. It goes back to the same element,
 * else to the new one of the same `data-key`, else to the one that now stands in its place.
 */
export function keepingFocus(root: Element, redraw: () => void): void {
  const before = hasFocusWithin(root) ? controls(root) : [];
  const position = placeOf(document.activeElement, before);
  redraw();
  const focused = before[position];
  if (!focused) return;
  const now = controls(root);
  const { key } = focused.dataset;
  const heir =
    now.find((control) => control === focused) ??
    now.find((control) => key !== undefined && control.dataset.key === key) ??
    now[Math.min(position, now.length - 1)];
  heir?.focus({ preventScroll: true });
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
  const from = placeOf(event.target, items);
  const last = items.length - 1;
  const places = {
    [back]: Math.max(from - 1, 0),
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

/** Makes one of the items the only one at which Tab stops: the one given, else the first. */
export function setTabStop(items: readonly HTMLElement[], item: Element | null | undefined): void {
  const tabStop = items.find((candidate) => candidate === item) ?? items[0];
  for (const candidate of items) candidate.tabIndex = candidate === tabStop ? 0 : -1;
}

function placeOf(target: EventTarget | null, among: readonly (EventTarget | null)[]): number {
  return among.indexOf(target);
}

function controls(root: Element): Focusable[] {
  return [...root.querySelectorAll<Focusable>(`:is(${CONTROLS}):not(:disabled)`)];
}

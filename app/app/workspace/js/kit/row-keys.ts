/**
 * Keyboard access to a long list whose rows, marked with `data-key`, can have several controls. The
 * list is a single stop for Tab. The arrow keys up and down, Home and End move between the rows, and
 * left and right between the controls of a row.
 */

import { controlsOf, moveFocus } from "#js/lib/focus.ts";

type Focusable = HTMLElement | SVGElement;

/** Call this once. The controls must be drawn with a `tabindex` of -1. */
export function wireRowKeys(list: HTMLElement): void {
  list.addEventListener("keydown", moveInList);
  list.addEventListener("focusin", ({ target }) => {
    if (!isFocusable(target) || target.tabIndex !== -1 || target === list) return;
    for (const stop of list.querySelectorAll<Focusable>('[tabindex="0"]')) stop.tabIndex = -1;
    target.tabIndex = 0;
  });
}

/** Call this after each drawing. */
export function keepTabStop(list: HTMLElement): void {
  if (list.querySelector('[tabindex="0"]')) return;
  const first = list.querySelector<Focusable>("[data-key][tabindex], [data-key] [tabindex]");
  if (first) first.tabIndex = 0;
}

function moveInList(event: KeyboardEvent): void {
  const { currentTarget: list, target } = event;
  if (!(list instanceof HTMLElement) || !isFocusable(target)) return;
  const row = target.closest<Focusable>("[data-key]");
  if (!row || event.altKey) return;
  const controls = controlsOf(row);
  const next = nextRow([...list.querySelectorAll<Focusable>("[data-key]")], row, event.key);
  if (next) {
    const heirs = controlsOf(next);
    event.preventDefault();
    heirs[Math.min(controls.indexOf(target), heirs.length - 1)]?.focus();
  } else if (event.key === "ArrowLeft" || event.key === "ArrowRight") {
    moveFocus(event, controls, "row");
  }
}

function nextRow(rows: Focusable[], from: Focusable, key: string): Focusable | undefined {
  const place = rows.indexOf(from);
  const isShown = (row: Focusable) => row.checkVisibility();
  switch (key) {
    // At an end of the list the focus stays: the page must not take the key for the table's cursor.
    case "ArrowDown":
      return rows.slice(place + 1).find(isShown) ?? from;
    case "ArrowUp":
      return rows.slice(0, place).findLast(isShown) ?? from;
    case "Home":
      return rows.find(isShown);
    case "End":
      return rows.findLast(isShown);
    default:
      return undefined;
  }
}

function isFocusable(target: EventTarget | null): target is Focusable {
  return target instanceof HTMLElement || target instanceof SVGElement;
}

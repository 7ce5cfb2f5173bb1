/** Draws a long list piece by piece, so that it does not hold up the rest of the screen. */

import { slices } from "#js/lib/lists.ts";
import { nextPaint } from "./frames.ts";

const AT_ONCE = 100;
const SLICE = 200;

/** What the latest call for a list has still to draw. */
const lastRest = new WeakMap<Element, readonly unknown[]>();

/**
 * Replaces the rows of a list. Those that `scroller` has in sight are drawn at once and the others
 * after the next paints, unless the list is filled anew or removed before then.
 */
export function fillInSteps<Item>(
  list: HTMLElement,
  items: readonly Item[],
  rowOf: (item: Item) => HTMLElement,
  scroller: { element: HTMLElement; rowHeight: number },
): void {
  const { scrollTop, clientHeight } = scroller.element;
  const inSight = Math.ceil((scrollTop + clientHeight) / scroller.rowHeight);
  const atOnce = Math.max(AT_ONCE, inSight);
  const rest = items.slice(atOnce);
  lastRest.set(list, rest);
  list.replaceChildren(...items.slice(0, atOnce).map(rowOf));
  void fillRest();

  async function fillRest(): Promise<void> {
    for (const slice of slices(rest, SLICE)) {
      await nextPaint();
      if (lastRest.get(list) !== rest || !list.isConnected) return;
      list.append(...slice.map(rowOf));
    }
  }
}

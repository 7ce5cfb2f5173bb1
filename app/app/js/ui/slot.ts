/** The places in a widget that its caller fills. */

import { attempt } from "../lib/attempt.ts";

/** A text is markup here, so it must never come from a statement or a note. */
export type SlotContent = string | Node | ((slot: HTMLElement) => void);

/** Replaces what the slot holds. A function that throws leaves what it had built, and the `report`. */
export function fillSlot(
  slot: HTMLElement,
  content: SlotContent | null | undefined,
  report?: string,
): HTMLElement {
  slot.replaceChildren();
  if (typeof content === "function") attempt(() => content(slot), report);
  else if (typeof content === "string") slot.innerHTML = content;
  else if (content instanceof Node) slot.append(content);
  return slot;
}

/** Helpers for slots, the parts of a widget that its caller fills. */

import { attempt } from "../lib/attempt.ts";
import { isPresent } from "../lib/records.ts";
import { required } from "../lib/required.ts";

/** A string is inserted as HTML, so it must never come from a statement or a note. */
export type SlotContent = string | Node | ((slot: HTMLElement) => void);

/**
 * Replaces the slot's content and returns the slot. If a content function throws, what it has built
 * so far stays, and the error is logged under `report` if that is given.
 */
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

/**
 * Returns the definition's id as a string, or throws if it has none. `kind` and `index` appear in
 * the error message.
 */
export function idOf(definition: { id: string | number }, kind: string, index: number): string {
  required(definition && typeof definition === "object", `${kind} must be an object`);
  const { id } = definition;
  required(isPresent(id) && id !== "", `${kind} at index ${index} missing id`);
  return String(id);
}

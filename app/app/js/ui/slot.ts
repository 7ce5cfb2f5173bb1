/** The places in a widget that its caller fills. */

import { attempt } from "../lib/attempt.ts";
import { isPresent } from "../lib/records.ts";
import { required } from "../lib/required.ts";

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

/** The id of a place that the caller describes, as text. `kind` and `index` serve the messages. */
export function idOf(definition: { id: string | number }, kind: string, index: number): string {
  required(definition && typeof definition === "object", `${kind} must be an object`);
  const { id } = definition;
  required(isPresent(id) && id !== "", `${kind} at index ${index} missing id`);
  return String(id);
}

/** Icons: placeholders that name a glyph, and the icon set that draws them. */

import { attempt } from "./attempt.ts";
import { h } from "./dom.ts";

/** The name of a glyph, markup that begins with `<svg` or `<i`, or a function that fills the slot. */
export type IconSource = string | ((slot: HTMLElement) => void);

/** An empty element that the icon set turns into the drawing of that name. */
export function icon(name: string): HTMLElement {
  return h("i", { "data-lucide": name });
}

/** Puts the icon, if there is one, into the slot, and gives the slot back. */
export function renderIcon<Slot extends HTMLElement>(slot: Slot, source?: IconSource | null): Slot {
  if (!source) return slot;
  if (typeof source === "function") source(slot);
  else if (/^<(svg|i)/i.test(source)) slot.insertAdjacentHTML("beforeend", source);
  else slot.append(icon(source));
  return slot;
}

/** The browser drops a picture that nobody shows, and a row that brings it back would blink. */
const held = new Map<string, HTMLImageElement>();

/** A picture beside a text that says the same, loaded when it comes into view. */
export function lazyImage(src: string, onerror: () => void, className?: string): HTMLElement {
  const onload = () => held.has(src) || held.set(src, h("img", { src }));
  return h("img", { class: className, alt: "", loading: "lazy", src, onload, onerror });
}

/** Draws the placeholders inside `root`. Without the icon set, or where it fails, they stay empty. */
export function drawIcons(root: Element, strokeWidth = 1.6): void {
  attempt(() => globalThis.lucide?.createIcons({ root, attrs: { "stroke-width": strokeWidth } }));
}

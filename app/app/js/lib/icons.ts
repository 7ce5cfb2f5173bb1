/** Icons start as placeholder elements that name a glyph; `drawIcons` replaces them with SVG. */

import { attempt } from "./attempt.ts";
import { h } from "./dom.ts";

/** The name of a glyph, markup that begins with `<svg` or `<i`, or a function that fills the slot. */
export type IconSource = string | ((slot: HTMLElement) => void);

/** Creates a placeholder, which `drawIcons` replaces with the icon of that name. */
export function icon(name: string): HTMLElement {
  return h("i", { "data-lucide": name });
}

/** Appends the icon, if there is one, to the slot and returns the slot. */
export function renderIcon<Slot extends HTMLElement>(slot: Slot, source?: IconSource | null): Slot {
  if (!source) return slot;
  if (typeof source === "function") source(slot);
  else if (/^<(svg|i)/i.test(source)) slot.insertAdjacentHTML("beforeend", source);
  else slot.append(icon(source));
  return slot;
}

/**
 * Keeps loaded images referenced. Otherwise the browser evicts an image that is not on the page,
 * and it flickers when its row is rendered again.
 */
const held = new Map<string, HTMLImageElement>();

/** Creates a decorative image (empty `alt`) that loads when it scrolls into view. */
export function lazyImage(src: string, onerror: () => void, className?: string): HTMLElement {
  const onload = () => held.has(src) || held.set(src, h("img", { src }));
  return h("img", { class: className, alt: "", loading: "lazy", src, onload, onerror });
}

/**
 * Replaces the placeholders inside `root` with icons. They stay empty if the icon library is
 * missing or throws.
 */
export function drawIcons(root: Element, strokeWidth = 1.6): void {
  attempt(() => globalThis.lucide?.createIcons({ root, attrs: { "stroke-width": strokeWidth } }));
}

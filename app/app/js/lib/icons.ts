/** Icons: placeholders that name a glyph, and the icon set that draws them. */

import { h } from "./dom.ts";

/** An empty element that the icon set turns into the drawing of that name. */
export function icon(name: string): HTMLElement {
  return h("i", { "data-lucide": name });
}

/** Draws the placeholders inside `root`. Without the icon set they stay empty. */
export function drawIcons(root: Element, strokeWidth = 1.6): void {
  globalThis.lucide?.createIcons({ root, attrs: { "stroke-width": strokeWidth } });
}

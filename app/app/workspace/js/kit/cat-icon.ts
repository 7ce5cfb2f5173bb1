/** The icons of categories. Each glyph is drawn once and then copied, because every row has one. */

import { h } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { categoryGlyph, categoryGlyphs } from "../model/row-icons.ts";

const _iconSvgCache = new Map<string | undefined, SVGSVGElement>();

/** Returns a new element, or undefined for an unknown category or while the icon set is missing. */
export function _catIconSvg(cat: string, sub = ""): SVGSVGElement | undefined {
  _ensureIconCache();
  const drawn = _iconSvgCache.get(categoryGlyph(cat, sub));
  return drawn && document.importNode(drawn, true);
}

/** Draws all glyphs, unless they are drawn already or the icon set has not loaded yet. */
export function _ensureIconCache(): void {
  if (_iconSvgCache.size > 0 || !globalThis.lucide) return;
  const glyphs = h("div", {}, ...categoryGlyphs().map(icon));
  drawIcons(glyphs);
  for (const svg of glyphs.querySelectorAll("svg")) _iconSvgCache.set(svg.dataset.lucide, svg);
}

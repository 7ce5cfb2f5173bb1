/** The icon set: turns placeholders that name a glyph (`<i data-lucide="home">`) into drawings. */

import { createIcons } from "lucide";
import * as icons from "./icons.ts";

export interface IconSet {
  /** Draws the placeholders inside `root`, with these attributes on each drawing. */
  createIcons(options: { root: Element; attrs: Record<string, string | number> }): void;
}

declare global {
  /** Absent when its script could not be loaded. */
  var lucide: IconSet | undefined;
}

globalThis.lucide = { createIcons: (options) => createIcons({ ...options, icons }) };

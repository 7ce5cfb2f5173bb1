/** The picture of a merchant or a bank, with the initial of its name to fall back on. */

import { h } from "../lib/dom.ts";
import { lazyImage } from "../lib/icons.ts";

export interface PictureClasses {
  image?: string;
  letter?: string;
}

/**
 * Returns the image at `src`, or the initial of `name` if there is no `src`. An image that fails to
 * load replaces itself with the initial. Both are decorative, and their parent gives them their look.
 */
export function picture(
  src: string | null | undefined,
  name: string,
  classes: PictureClasses = {},
): HTMLElement {
  const letter = h("span", { class: classes.letter, "aria-hidden": "true" }, initialOf(name));
  if (!src) return letter;
  const image = lazyImage(src, () => image.replaceWith(letter), classes.image);
  return image;
}

/** Returns the first character in upper case, or "?" for a blank name. */
export function initialOf(name: string): string {
  const [first = "?"] = name.trim();
  return first.toUpperCase();
}

/** The round icon button. Its styles are in css/05-icon-btn.css. */

import { button, type Props } from "../lib/dom.ts";
import { type IconSource, renderIcon } from "../lib/icons.ts";

/**
 * `title` is the button's accessible name and tooltip. The caller must mount the button and call
 * `drawIcons`.
 */
export function iconBtn(
  iconName: IconSource | undefined,
  title: string | undefined,
  onClick?: (event: MouseEvent, button: HTMLButtonElement) => void,
): HTMLButtonElement {
  const el = button({ class: "quib-icon-btn", ...named(title) });
  if (onClick) el.addEventListener("click", (event) => onClick(event, el));
  return renderIcon(el, iconName);
}

/** Returns the attributes that give an icon-only control its tooltip and accessible name. */
export function named(name: string | undefined): Props {
  return { "data-tip": name || null, "aria-label": name || null };
}

/** The page's round button with a glyph; its look is in css/05-icon-btn.css. */

import { button } from "../lib/dom.ts";
import { type IconSource, renderIcon } from "../lib/icons.ts";

/** `title` is its name and its tooltip. The caller mounts it and has the glyph drawn. */
export function iconBtn(
  iconName: IconSource | undefined,
  title: string | undefined,
  onClick?: (event: MouseEvent, button: HTMLButtonElement) => void,
): HTMLButtonElement {
  const name = title || null;
  const el = button({ class: "quib-icon-btn", "data-tip": name, "aria-label": name });
  if (onClick) el.addEventListener("click", (event) => onClick(event, el));
  return renderIcon(el, iconName);
}

/** The page's round button with a glyph; its look is in css/05-icon-btn.css. */

import { button, type Props } from "../lib/dom.ts";
import { type IconSource, renderIcon } from "../lib/icons.ts";

/** `title` is its name and its tooltip. The caller mounts it and has the glyph drawn. */
export function iconBtn(
  iconName: IconSource | undefined,
  title: string | undefined,
  onClick?: (event: MouseEvent, button: HTMLButtonElement) => void,
): HTMLButtonElement {
  const el = button({ class: "quib-icon-btn", ...named(title) });
  if (onClick) el.addEventListener("click", (event) => onClick(event, el));
  return renderIcon(el, iconName);
}

/** For a control that shows no words: one text for its tooltip and for the screen reader. */
export function named(name: string | undefined): Props {
  return { "data-tip": name || null, "aria-label": name || null };
}

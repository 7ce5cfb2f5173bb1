/**
 * Builds content for table cells: a record's main cell with its logo, and a small labelled icon.
 */

import { attempt } from "../lib/attempt.ts";
import { button, h, stop } from "../lib/dom.ts";
import { lazyImage } from "../lib/icons.ts";
import { listOf } from "../lib/lists.ts";
import { isPresent } from "../lib/records.ts";
import { addStyleOnce } from "../lib/style.ts";
import { named } from "../ui/icon-btn.ts";
import { initialOf, picture } from "../ui/picture.ts";
import style from "./rich-cell.css?inline";

/** An element is shown as it is, and anything else as plain text. */
type Content = Node | string | number | null;

export interface RichCellOptions {
  /** The logo. Without an image, it shows the first letter of `fallback` or else of `primary`. */
  leading?: { src?: string | null; fallback?: string } | null;
  /** Shows the "Needs review" dot. */
  status?: boolean;
  primary?: Content;
  secondary?: Content;
  subscript?: readonly Content[];
  actions?: readonly RichCellAction[];
}

export interface RichCellAction {
  /** An element, or SVG markup that is inserted unescaped. */
  icon?: Node | string;
  title?: string;
  onClick?(event: MouseEvent): void;
}

export interface InCellIconOptions {
  src?: string | null;
  /** Without an image, the first letter of this text is shown, or else that of `label`. */
  fallback?: string;
  label?: Content;
  /** The tooltip, for a label that a narrow column cuts off. */
  title?: string;
}

const STYLE_TOKEN = "rich-cell-styles-v1";

export function createRichCell(options: RichCellOptions = {}): HTMLElement {
  addStyleOnce(STYLE_TOKEN, style);
  const { leading, primary, secondary } = options;
  const parts = listOf(options.subscript).flatMap((part, index) => [index > 0 && " · ", part]);
  const actions = listOf(options.actions);
  return h(
    "div",
    { class: "tv-rich" },
    leading && logo(leading.src, firstLetter(leading.fallback || primary)),
    Boolean(options.status) &&
      h("span", { class: "tv-rich__status", role: "img", "aria-label": "Needs review" }),
    h(
      "div",
      { class: "tv-rich__text" },
      h("div", { class: "tv-rich__primary quib-cut" }, primary),
      isFilled(secondary) && h("div", { class: "tv-rich__secondary quib-cut" }, secondary),
      parts.length > 0 && h("div", { class: "tv-rich__subscript quib-cut" }, ...parts),
    ),
    actions.length > 0 && h("div", { class: "tv-rich__actions" }, ...actions.map(actionButton)),
  );
}

export function createInCellIcon(options: InCellIconOptions = {}): HTMLElement {
  addStyleOnce(STYLE_TOKEN, style);
  const { src, label, title } = options;
  const mark = picture(src, firstLetter(options.fallback || label), {
    image: "tv-in-cell-icon__img",
    letter: "tv-in-cell-icon__fallback",
  });
  return h(
    "span",
    { class: "tv-in-cell-icon", "data-tip": title || null },
    mark,
    isFilled(label) && h("span", { class: "tv-in-cell-icon__label quib-cut" }, label),
  );
}

function logo(src: string | null | undefined, letter: string): HTMLElement {
  const tile = h("span", { class: "tv-rich__leading", "aria-hidden": "true" });
  const showLetter = () => {
    tile.textContent = letter;
    tile.classList.add("tv-rich__leading--fallback");
  };
  if (src) tile.append(lazyImage(src, showLetter));
  else showLetter();
  return tile;
}

function actionButton({ icon, title, onClick }: RichCellAction): HTMLElement {
  const el = button({
    class: "tv-rich__action",
    ...named(title),
    // Clicks and double clicks on the button must not reach the row.
    onclick(event) {
      stop(event);
      attempt(() => onClick?.(event), "[rich-cell] action threw");
    },
    ondblclick: stop,
  });
  if (typeof icon === "string") el.innerHTML = icon;
  else if (icon) el.append(icon);
  return el;
}

function firstLetter(content: Content | undefined): string {
  const text = content instanceof Node ? content.textContent : content;
  return initialOf(String(text ?? ""));
}

function isFilled(content: Content | undefined): boolean {
  return isPresent(content) && content !== "";
}

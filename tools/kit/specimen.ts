/** The frames in which the kit's page shows its widgets. */

import { classes, h } from "#js/lib/dom.ts";
import { showToast } from "#js/ui/toast.ts";

export interface Frame {
  /** In pixels; a narrower window has the last word. Without one it is as wide as its content. */
  width?: number | "full";
  height?: number;
  /** A surface with a border under the widget. */
  boxed?: boolean;
}

export interface Section {
  /** Adds a frame with this caption, and gives the element that is to hold the widget. */
  specimen(caption: string, frame?: Frame): HTMLElement;
  /** Adds a copy of an open popover, as it is now. Only one can be open for real. */
  picture(caption: string, popover: Element | null): void;
}

export function sectionIn(main: HTMLElement, title: string): Section {
  const specimens = h("div", { class: "kit-specimens" });
  const props = { class: "kit-section", id: `kit-${title.toLowerCase()}` };
  main.append(h("section", props, h("h2", {}, title), specimens));

  function specimen(caption: string, { width, height, boxed }: Frame = {}): HTMLElement {
    const host = h("div", { class: classes("kit-host", boxed && "is-boxed") });
    const figure = h("figure", {}, h("figcaption", { class: "quib-caption" }, caption), host);
    if (width) figure.style.width = width === "full" ? "100%" : `${width}px`;
    if (height) host.style.height = `${height}px`;
    specimens.append(figure);
    return host;
  }

  function picture(caption: string, popover: Element | null): void {
    if (!popover) throw new Error(`Nothing is open for the picture "${caption}".`);
    const host = specimen(caption);
    host.classList.add("kit-picture");
    host.inert = true;
    host.append(popover.cloneNode(true));
  }

  return { specimen, picture };
}

/** Clicks the elements that the selectors name, one after the other. */
export function click(root: Element, ...selectors: string[]): void {
  for (const selector of selectors) {
    const target = root.querySelector(selector);
    if (!(target instanceof HTMLElement)) throw new Error(`There is no ${selector} to click.`);
    target.click();
  }
}

/** The popover of that class that was opened last. */
export function opened(selector: string): HTMLElement {
  const popover = [...document.body.children].findLast((child) => child.matches(selector));
  if (!(popover instanceof HTMLElement)) throw new Error(`No ${selector} is open.`);
  return popover;
}

/** Says what a widget has reported to its caller. */
export function tell(message: string): void {
  showToast(message, { duration: 2000 });
}

/** Menus of commands: at a point in the window, or under a button. At most one is open at a time. */

import { button, classes, h, type Props, setChildren } from "#js/lib/dom.ts";
import { moveFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import {
  type OpenedPopover,
  type OpenPopoverOptions,
  openPopover,
  pointAnchor,
} from "#js/lib/popover.ts";

export interface MenuEntry {
  label: string;
  /** Stands before the label: the name of a glyph, or an element. */
  lead?: string | Node;
  /** A second line. */
  note?: string;
  /** Stands at the right of the label. */
  count?: number;
  isDangerous?: boolean;
  /** Leaves the menu open after a press. */
  staysOpen?: boolean;
  props?: Props;
  onPress(): void;
}

export type MenuEntries = readonly (MenuEntry | "separator")[];

export interface MenuOptions {
  /**
   * The element that the menu is drawn in. If it is on the page, it goes back to its place when the
   * menu closes, and stays there empty and unseen. Defaults to a new one.
   */
  el?: HTMLElement;
  /** The class that the element has while the menu is open. Defaults to "visible". */
  openClass?: string;
  /** Called last, after the entry that closed the menu has run. */
  onClose?(): void;
}

let opened: OpenedPopover | undefined;

/** The point is in viewport coordinates. A menu that does not fit there is moved into the window. */
export function openMenuAt(
  x: number,
  y: number,
  entries: MenuEntries,
  options: MenuOptions = {},
): OpenedPopover {
  return openMenu(entries, { ...options, anchor: pointAnchor(x, y), gap: 0 });
}

/** Closes the menu that is open, if any. */
export function closeMenu(): void {
  opened?.close();
}

export function openMenu(
  entries: MenuEntries,
  options: MenuOptions & OpenPopoverOptions,
): OpenedPopover {
  closeMenu();
  const { el = h("div"), openClass = "visible", onClose, ...placement } = options;
  let chosen: MenuEntry | undefined;
  const items: HTMLElement[] = [];
  el.role = "menu";
  el.classList.add("ws-menu", openClass);
  setChildren(el, ...entries.map((entry) => (entry === "separator" ? line() : itemOf(entry))));
  drawIcons(el);

  const place = document.createComment("");
  el.replaceWith(place);
  const menu = openPopover(el, {
    ...placement,
    closesOnFocusOut: !placement.trigger,
    onClose() {
      if (opened === menu) opened = undefined;
      el.classList.remove(openClass);
      el.replaceChildren();
      place.replaceWith(el);
      chosen?.onPress();
      onClose?.();
    },
  });
  opened = menu;
  const { signal } = menu;
  el.addEventListener("keydown", (event) => void moveFocus(event, items, "column"), { signal });
  el.addEventListener("contextmenu", (event) => event.preventDefault(), { signal });
  window.addEventListener("wheel", closeUnlessInside, { passive: true, signal });

  function itemOf(entry: MenuEntry): HTMLElement {
    const { label, lead, note, count, isDangerous, props } = entry;
    const item = button(
      {
        role: "menuitem",
        ...props,
        class: classes("quib-menu-row", isDangerous && "is-dangerous", props?.class as string),
        onclick: () => choose(entry),
      },
      typeof lead === "string" ? icon(lead) : lead,
      h("span", { class: "ws-menu__label quib-cut" }, label),
      count !== undefined && h("span", { class: "ws-menu__count" }, count.toLocaleString("en-US")),
      note !== undefined && h("span", { class: "ws-menu__note" }, note),
    );
    items.push(item);
    return item;
  }

  function choose(entry: MenuEntry): void {
    if (entry.staysOpen) {
      entry.onPress();
      return;
    }
    // The focus has to be back in its place before the entry runs, which may open a dialog.
    chosen = entry;
    menu.close();
  }

  function closeUnlessInside({ target }: Event): void {
    if (!(target instanceof Node && el.contains(target))) menu.close();
  }

  return menu;
}

function line(): HTMLElement {
  return h("div", { class: "ws-menu__line", role: "separator" });
}

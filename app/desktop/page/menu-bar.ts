/** The application menu, drawn as a slim bar that behaves as the system's own menus do. */

import { element } from "./element.ts";
import { keyOf, shortcutText } from "./keys.ts";
import type { CommandView, MenuView } from "./messages.ts";

export interface MenuBar {
  el: HTMLElement;
  setMenus(menus: MenuView[]): void;
  /** Whether the user is in the menu, which then has the focus and gets all keys. */
  isActive(): boolean;
  /** Takes the focus to the first title, and back to where it was. */
  enter(): void;
  leave(): void;
  /** Opens the menu whose title begins with the pressed letter, if there is one. */
  openByLetter(event: KeyboardEvent): boolean;
  steer(event: KeyboardEvent): void;
}

interface Menu {
  title: HTMLElement;
  list: HTMLElement;
  /** Those that can be chosen. */
  items: HTMLElement[];
}

export function createMenuBar(isMac: boolean, run: (id: number) => void): MenuBar {
  const el = element("div", { role: "menubar" });
  let menus: Menu[] = [];
  let opened: Menu | undefined;
  let active = false;
  let focusedBefore: HTMLElement | undefined;

  el.addEventListener("mousedown", (event) => {
    // Else the press would take the focus and the selection from the page.
    event.preventDefault();
    if (event.target === el) leave();
  });
  el.addEventListener("contextmenu", (event) => event.preventDefault());
  el.addEventListener("focusout", ({ relatedTarget }) => {
    if (!active || (relatedTarget instanceof Node && el.contains(relatedTarget))) return;
    // A press on the page has chosen the next focus itself.
    if (document.hasFocus()) focusedBefore = undefined;
    leave();
  });

  function setMenus(views: MenuView[]): void {
    leave();
    menus = views.map(drawMenu);
    el.replaceChildren(...menus.map(({ title, list }) => element("div", {}, title, list)));
  }

  function drawMenu({ label, lines }: MenuView): Menu {
    const title = element(
      "div",
      { role: "menuitem", tabindex: "-1", "aria-haspopup": "menu" },
      label,
    );
    const items: HTMLElement[] = [];
    const list = element("div", { role: "menu", "aria-label": label, hidden: "" });
    for (const line of lines) {
      const item = line ? drawItem(line) : element("div", { role: "separator" });
      if (line && !line.disabled) items.push(item);
      list.append(item);
    }
    const menu = { title, list, items };
    title.addEventListener("mousedown", () => {
      if (opened === menu) leave();
      else open(menu);
    });
    title.addEventListener("mouseenter", () => {
      if (opened) open(menu);
    });
    return menu;
  }

  function drawItem({ id, label, shortcut, disabled }: CommandView): HTMLElement {
    const item = element("div", { role: "menuitem", tabindex: "-1" }, element("span", {}, label));
    if (shortcut) item.append(element("kbd", {}, shortcutText(shortcut, isMac)));
    if (disabled) {
      item.ariaDisabled = "true";
      return item;
    }
    const choose = () => {
      if (!active) return;
      // The command may act on what had the focus.
      leave();
      run(id);
    };
    item.addEventListener("mouseenter", () => item.focus());
    // A press on the title that is let go over an item chooses it, but makes no click.
    item.addEventListener("mouseup", choose);
    item.addEventListener("click", choose);
    return item;
  }

  function activate(): void {
    if (active) return;
    active = true;
    focusedBefore = focusedElement();
  }

  function open(menu: Menu, focused = menu.title): void {
    activate();
    menu.list.hidden = false;
    menu.title.ariaExpanded = "true";
    focused.focus();
    if (opened !== menu) fold();
    opened = menu;
  }

  function fold(): void {
    if (!opened) return;
    opened.list.hidden = true;
    opened.title.ariaExpanded = "false";
    opened = undefined;
  }

  function enter(): void {
    activate();
    menus[0]?.title.focus();
  }

  function leave(): void {
    if (!active) return;
    active = false;
    focusedIn(el)?.blur();
    focusedBefore?.focus({ preventScroll: true });
    fold();
  }

  function openByLetter(event: KeyboardEvent): boolean {
    const menu = menus.find(({ title }) => startsWithKey(title, event));
    if (menu) open(menu, menu.items[0]);
    return menu !== undefined;
  }

  function steer(event: KeyboardEvent): void {
    const focused = focusedIn(el);
    const menu = opened ?? menus.find(({ title }) => title === focused);
    const { key } = event;
    if (!menu || ["Escape", "Tab", "F10"].includes(key)) {
      leave();
      return;
    }
    const { items } = menu;
    // Before the first item stands the title.
    const at = focused ? items.indexOf(focused) : -1;
    if (key === "ArrowRight") moveTo(menus[(menus.indexOf(menu) + 1) % menus.length]);
    else if (key === "ArrowLeft") moveTo(menus.at(menus.indexOf(menu) - 1));
    else if (key === "ArrowDown") open(menu, items[(at + 1) % items.length]);
    else if (key === "ArrowUp") open(menu, items.at(Math.max(at, 0) - 1));
    else if (key === "Home") open(menu, items[0]);
    else if (key === "End") open(menu, items.at(-1));
    else if (key === "Enter" || key === " ") {
      if (at >= 0) focused?.click();
      else open(menu, items[0]);
    } else if (opened) {
      [...items.slice(at + 1), ...items].find((item) => startsWithKey(item, event))?.focus();
    } else openByLetter(event);
  }

  function moveTo(menu: Menu | undefined): void {
    if (opened && menu) open(menu, menu.items[0]);
    else menu?.title.focus();
  }

  return { el, setMenus, isActive: () => active, enter, leave, openByLetter, steer };
}

function startsWithKey(el: HTMLElement, event: KeyboardEvent): boolean {
  const key = keyOf(event);
  return key.length === 1 && (el.textContent ?? "").toLowerCase().startsWith(key);
}

/** The element that truly has the focus: the document names the host of a shadow tree only. */
function focusedElement(): HTMLElement | undefined {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused instanceof HTMLElement ? focused : undefined;
}

/** The focused element of the tree that `el` belongs to. */
function focusedIn(el: HTMLElement): HTMLElement | undefined {
  const root = el.getRootNode();
  const focused = root instanceof ShadowRoot ? root.activeElement : null;
  return focused instanceof HTMLElement ? focused : undefined;
}

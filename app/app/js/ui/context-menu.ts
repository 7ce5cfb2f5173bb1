/** A menu of commands that opens at a point in the window. Only one is open at a time. */

import { attempt } from "../lib/attempt.ts";
import { classes, h } from "../lib/dom.ts";
import { listOf } from "../lib/lists.ts";
import { addOverlay } from "../lib/overlays.ts";
import { addStyleOnce } from "../lib/style.ts";
import style from "./context-menu.css?inline";

export interface ContextMenuItem {
  label?: string;
  onClick?(): void;
  disabled?: boolean;
  destructive?: boolean;
  /** Renders the item as a separator and ignores its other fields. */
  divider?: boolean;
}

export interface ContextMenuOptions {
  /** The preferred position of the top left corner, in viewport coordinates. */
  x: number;
  y: number;
  items: readonly ContextMenuItem[];
  /** Called when the menu closes, for any reason. The caller must restore the focus. */
  onClose?(): void;
}

interface Row {
  el: HTMLElement;
  item: ContextMenuItem;
}

const WINDOW_MARGIN = 4;

let opened: { el: HTMLElement; listening: AbortController; onClose?(): void } | undefined;

/** The returned `close` closes whichever menu is open at that time, which may be a later one. */
export function openContextMenu(options: ContextMenuOptions): { close(): void } {
  addStyleOnce("ui-context-menu-styles-v1", style);
  // This loops because an `onClose` callback may open another menu.
  while (opened) close();

  const el = h("div", { class: "ui-ctx quib-popover", role: "menu", tabindex: -1 });
  const rows: Row[] = [];
  let focused: Row | undefined;
  for (const item of listOf(options.items)) {
    el.append(item.divider ? h("div", { class: "ui-ctx__sep", role: "separator" }) : addRow(item));
  }
  el.addEventListener("mousedown", (event) => event.preventDefault());
  el.addEventListener("contextmenu", (event) => event.preventDefault());
  // If the menu stayed open after Tab, it would intercept a Space typed elsewhere.
  el.addEventListener("focusout", ({ relatedTarget }) => relatedTarget && close());
  document.body.append(el);
  place(el, options);

  const listening = new AbortController();
  const { signal } = listening;
  opened = { el, listening, onClose: options.onClose };
  addOverlay({ el, onEscape: close, onOutsidePress: close }, signal);
  document.addEventListener("keydown", takeKey, { capture: true, signal });
  window.addEventListener("wheel", close, { capture: true, passive: true, signal });
  window.addEventListener("blur", close, { signal });
  window.addEventListener("resize", close, { signal });
  el.focus({ preventScroll: true });

  function addRow(item: ContextMenuItem): HTMLElement {
    const states = [item.disabled && "is-disabled", item.destructive && "is-destructive"];
    const props = {
      class: classes("ui-ctx__item quib-cut", ...states),
      id: `ui-ctx-item-${rows.length}`,
      role: "menuitem",
      "aria-disabled": item.disabled && "true",
      onmouseenter: () => focusRow(row),
      onclick: () => activate(item),
    };
    const row: Row = { item, el: h("div", props, item.label) };
    rows.push(row);
    return row.el;
  }

  function focusRow(row: Row): void {
    focused?.el.classList.remove("is-focused");
    focused = row;
    row.el.classList.add("is-focused");
    el.setAttribute("aria-activedescendant", row.el.id);
  }

  function takeKey(event: KeyboardEvent): void {
    if (event.key === "ArrowDown" || event.key === "ArrowUp") {
      event.preventDefault();
      const next = nextEnabled(event.key === "ArrowDown" ? rows : rows.toReversed(), focused);
      if (next) focusRow(next);
    } else if (focused && (event.key === "Enter" || event.key === " ")) {
      event.preventDefault();
      activate(focused.item);
    }
  }

  return { close };
}

function nextEnabled(rows: Row[], from: Row | undefined): Row | undefined {
  const start = from ? rows.indexOf(from) + 1 : 0;
  return [...rows.slice(start), ...rows.slice(0, start)].find(({ item }) => !item.disabled);
}

function activate(item: ContextMenuItem): void {
  if (item.disabled) return;
  close();
  attempt(() => item.onClick?.(), "[context-menu] onClick threw");
}

function close(): void {
  const menu = opened;
  opened = undefined;
  menu?.listening.abort();
  menu?.el.remove();
  attempt(() => menu?.onClose?.());
}

function place(el: HTMLElement, { x, y }: ContextMenuOptions): void {
  const { width, height } = el.getBoundingClientRect();
  el.style.setProperty("--ui-ctx-x", `${inside(x, width, window.innerWidth)}px`);
  el.style.setProperty("--ui-ctx-y", `${inside(y, height, window.innerHeight)}px`);
}

/** Returns the menu's position on one axis, moved back if the menu would overflow the window. */
function inside(wanted: number, size: number, room: number): number {
  const start = Number.isFinite(wanted) ? wanted : 0;
  const last = room - size - WINDOW_MARGIN;
  return Math.round(room > 0 && start > last ? Math.max(WINDOW_MARGIN, last) : start);
}

/** The menu of a message and the menu of a thread. Only one of them is open at a time. */

import { DEFAULT_REACTION_EMOJI } from "#js/family-chat/records.ts";
import { button, type Child, classes, h, type Props } from "#js/lib/dom.ts";
import { moveFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { type OpenedPopover, openPopover } from "#js/lib/popover.ts";

export interface MessageMenuOptions {
  onReact(emoji: string): void;
  onReply(): void;
  onCopy(): void;
  /** Only the user's own messages have this entry. */
  onDelete?(): void;
}

export interface ThreadMenuOptions {
  isPinned: boolean;
  onPin(): void;
  onArchive(): void;
  /** Called once the user has confirmed. */
  onDelete(): void;
}

const DELETE_QUESTION =
  "Delete this conversation? Messages will be removed for everyone in v1 only on this device.";

/**
 * This is set when a menu opens and cleared only in closeMenu, so it can still hold a popover that
 * has already closed because the focus left it.
 */
let opened: OpenedPopover | undefined;

export function openMessageMenu(bubble: HTMLElement, options: MessageMenuOptions): void {
  const { onReact, onReply, onCopy, onDelete } = options;
  const named = (name: string) => ({ title: name, "aria-label": name });
  openMenu(bubble, "row", "Message actions", [
    ...DEFAULT_REACTION_EMOJI.map((emoji) => entry(emoji, () => onReact(emoji))),
    h("span", { class: "family-reaction-picker__divider", role: "separator" }),
    entry(icon("reply"), onReply, named("Reply")),
    entry(icon("copy"), onCopy, named("Copy")),
    onDelete && destructive(entry(icon("trash-2"), onDelete, named("Delete"))),
  ]);
}

/**
 * The question appears with the menu already closed, because entry closes it before running the
 * callback. confirm blocks until the user answers, and onDelete runs only on a yes.
 */
export function openThreadMenu(trigger: HTMLElement, options: ThreadMenuOptions): void {
  openMenu(trigger, "column", "Thread actions", [
    entry(options.isPinned ? "Unpin" : "Pin", options.onPin),
    entry("Archive", options.onArchive),
    destructive(entry("Delete", () => confirm(DELETE_QUESTION) && options.onDelete())),
  ]);
}

export function closeMenu(): void {
  opened?.close();
  opened = undefined;
}

function openMenu(trigger: HTMLElement, along: "row" | "column", name: string, entries: Child[]) {
  // Without this, the assignment to opened further down would drop the handle of the previous
  // menu, and closeMenu could no longer reach it.
  closeMenu();
  const isRow = along === "row";
  const props: Props = {
    class: classes("family-reaction-picker", !isRow && "family-reaction-picker--vertical"),
    role: "menu",
    "aria-label": name,
    "aria-orientation": isRow ? "horizontal" : "vertical",
    // el is declared below, but this handler first runs on a key press, when el is set. The
    // divider is a span, so the arrow keys pass over it.
    onkeydown: (event) => moveFocus(event, [...el.querySelectorAll("button")], along),
    oncontextmenu: (event) => event.preventDefault(),
  };
  const el: HTMLElement = h("div", props, ...entries);
  drawIcons(el);
  opened = openPopover(el, {
    anchor: trigger,
    trigger,
    side: isRow ? "above" : "below",
    align: isRow ? "left" : "right",
    closesOnEscape: false,
    closesOnFocusOut: true,
  });
  // A press on the trigger leaves a popover open, but a bubble is no toggle.
  trigger.addEventListener("pointerdown", closeMenu, { signal: opened.signal });
}

/**
 * Builds one menu item. The menu closes before onChoose runs, so whatever the action opens or
 * focuses comes after the popover is closed. props is spread last, so a key in it would replace
 * the class, role or handler set here.
 */
function entry(content: Child, onChoose: () => void, props: Props = {}): HTMLElement {
  function onclick(): void {
    closeMenu();
    onChoose();
  }
  const className = "family-reaction-picker__btn";
  return button({ class: className, role: "menuitem", onclick, ...props }, content);
}

function destructive(el: HTMLElement): HTMLElement {
  el.classList.add("is-destructive");
  return el;
}

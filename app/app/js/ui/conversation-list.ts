/**
 * A list box of conversations, grouped by the day of their latest activity. The caller supplies the
 * content of each row, and calls `render` whenever the conversations or the selection change.
 */

import { daysBetween } from "../lib/days.ts";
import { type Child, classes, h, setChildren } from "../lib/dom.ts";
import { clickOnPress, keepingFocus, moveFocus } from "../lib/focus.ts";
import { drawIcons } from "../lib/icons.ts";
import { addStyleOnce } from "../lib/style.ts";
import style from "./conversation-list.css?inline";

export interface ConversationRow {
  /** The time that decides the row's group. */
  time: Date;
  /** A pinned row is listed under "Pinned", whatever its time. */
  pinned?: boolean;
  className?: string;
  /** The content must not hold controls. Use `action` for one. */
  content: Child[];
  /** A button at the row's end, shown on hover, on focus and on the selected row. */
  action?: HTMLElement;
}

export interface ConversationListOptions<Item> {
  /** The list's accessible name. */
  label: string;
  /** The text of the single row that stands in for an empty list. */
  emptyText: string;
  /** Classes for the caller's style sheet, in addition to the widget's own. */
  classNames?: Partial<Record<"list" | "group" | "groupLabel" | "row" | "emptyRow", string>>;
  renderRow(item: Item): ConversationRow;
  /** Called for a click on a row, and for Enter or Space on it. */
  onOpen(item: Item): void;
}

export interface ConversationList<Item> {
  el: HTMLElement;
  /** Rebuilds the list and keeps the focus. Within a group the items keep their order. */
  render(items: readonly Item[], selectedId?: string): void;
  /** Removes all rows without showing the empty text. */
  clear(): void;
}

export const THREAD_GROUPS = [
  { id: "pinned", label: "Pinned" },
  { id: "today", label: "Today" },
  { id: "yesterday", label: "Yesterday" },
  { id: "week", label: "Past 7 days" },
  { id: "month", label: "Past 30 days" },
  { id: "older", label: "Older" },
] as const;

type Group = (typeof THREAD_GROUPS)[number];

let listCount = 0;

/** Returns the day group of a time, by the local calendar. A future time counts as today. */
export function bucketFor(time: Date, now: Date): Group["id"] {
  const days = daysBetween(time, now);
  if (days <= 0) return "today";
  if (days === 1) return "yesterday";
  if (days <= 7) return "week";
  return days <= 30 ? "month" : "older";
}

export function createConversationList<Item extends { id: string }>(
  host: Element,
  options: ConversationListOptions<Item>,
): ConversationList<Item> {
  addStyleOnce("ui-conversation-list-styles-v1", style);
  const { classNames = {} } = options;
  const listId = `conversation-list-${++listCount}`;
  const className = classes("conversation-list", classNames.list);
  const el = h("div", { class: className, onkeydown, onpointerdown: holdRendering });
  let isPressed = false;
  let heldRender: (() => void) | undefined;
  host.append(el);
  clear();

  function onkeydown(event: KeyboardEvent): void {
    moveFocus(event, [...el.querySelectorAll<HTMLElement>("[data-thread-id]")], "column");
  }

  /** The browser drops a click whose row was replaced between the press and the release. */
  function holdRendering({ button }: PointerEvent): void {
    if (button !== 0) return;
    isPressed = true;
    const press = new AbortController();
    const release = () => {
      press.abort();
      isPressed = false;
      // The click follows the release in the same task.
      setTimeout(() => heldRender?.());
    };
    for (const type of ["pointerup", "pointercancel"]) {
      window.addEventListener(type, release, { capture: true, signal: press.signal });
    }
  }

  function render(items: readonly Item[], selectedId?: string): void {
    heldRender = isPressed ? () => render(items, selectedId) : undefined;
    if (isPressed) return;
    const now = new Date();
    const entries = items.map((item, index) => {
      const row = options.renderRow(item);
      const groupId = row.pinned ? "pinned" : bucketFor(row.time, now);
      const option = renderOption(item, row, item.id === selectedId);
      option.id = `${listId}-${index}`;
      return { groupId, option, key: item.id, action: row.action };
    });
    const groups = THREAD_GROUPS.flatMap((group) => {
      const rows = entries.filter(({ groupId }) => groupId === group.id).map(renderEntry);
      return rows.length > 0 ? [renderGroup(group, rows)] : [];
    });
    keepingFocus(el, () => show(groups.length > 0 ? groups : [renderEmptyRow()]));
    if (entries.some(({ action }) => action)) keepActionsOutOfListbox(el, groups);
    drawIcons(el);
  }

  function show(children: HTMLElement[]): void {
    el.role = "listbox";
    el.ariaLabel = options.label;
    setChildren(el, ...children);
  }

  function clear(): void {
    heldRender = undefined;
    show([]);
  }

  function renderOption(item: Item, row: ConversationRow, isSelected: boolean): HTMLElement {
    const states = [row.className, isSelected && "is-active"];
    const props = {
      class: classes("conversation-list__row", classNames.row, ...states),
      role: "option",
      tabindex: 0,
      "aria-selected": String(isSelected),
      "data-thread-id": item.id,
      onclick: () => options.onOpen(item),
      onkeydown: clickOnPress,
    };
    return h("div", props, ...row.content);
  }

  function renderGroup({ label }: Group, rows: HTMLElement[]): HTMLElement {
    const labelClass = classes("conversation-list__label quib-caption", classNames.groupLabel);
    const props = { class: classNames.group, role: "group", "aria-label": label };
    const caption = h("div", { class: labelClass, "aria-hidden": "true" }, label);
    return h("div", props, caption, ...rows);
  }

  function renderEmptyRow(): HTMLElement {
    const className = classes("conversation-list__row", classNames.row, classNames.emptyRow);
    const props = { class: className, role: "option", "aria-disabled": "true" };
    return h("div", props, options.emptyText);
  }

  return { el, render, clear };
}

function renderEntry(entry: { key: string; option: HTMLElement; action?: HTMLElement }) {
  const { key, option, action } = entry;
  action?.classList.add("conversation-list__action");
  action?.setAttribute("aria-describedby", option.id);
  return h("div", { class: "conversation-list__entry", "data-key": key }, option, action);
}

/**
 * ARIA allows no buttons inside a list box. This moves the roles to empty elements that own the
 * options through `aria-owns`, so that each button can follow its row in the tab order.
 */
function keepActionsOutOfListbox(list: HTMLElement, groups: HTMLElement[]): void {
  const listbox = takeRole(list);
  for (const group of groups) {
    const ids = Array.from(group.querySelectorAll("[role=option]"), ({ id }) => id);
    listbox.appendChild(takeRole(group)).setAttribute("aria-owns", ids.join(" "));
  }
  list.prepend(listbox);
}

/** Returns an empty element with the role and the name of `from`, which loses both. */
function takeRole(from: HTMLElement): HTMLElement {
  const heir = h("div", { role: from.role, "aria-label": from.ariaLabel });
  from.role = null;
  from.ariaLabel = null;
  return heir;
}

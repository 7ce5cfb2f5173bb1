/** Shows records in cards, one per group. The caller supplies the content of each part of a row. */

import { button, type Child, classes, h, stop } from "../lib/dom.ts";
import { keepingFocus } from "../lib/focus.ts";
import { listOf } from "../lib/lists.ts";
import { readJsonPref, readMapPref, readPref, writeJsonPref } from "../lib/prefs.ts";
import { isPresent } from "../lib/records.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import style from "./card-list.css?inline";

/** A value that is shown as plain text. Null and undefined show nothing. */
type Text = string | number | boolean | null;

export interface HeaderFigures {
  /** `delta` is the change in the total, and `deltaLabel` names the period of that change. */
  delta?: Text;
  deltaLabel?: string;
  total?: Text;
  deltaKind?: "pos" | "neg" | "flat";
}

export interface CardListGroup<Row> extends HeaderFigures {
  /** The group's collapsed state is stored under this id. */
  id: string;
  label: string;
  rows?: readonly Row[];
}

export interface CardListRow<Row, Group = CardListGroup<Row>> {
  id?: Text;
  leading?: Node | string | null;
  info?: {
    primary?: Text;
    caption?: Text;
    captionAction?: { label: string; onClick?(row: Row, group: Group): void } | null;
  };
  /** This slot has room for a small chart. */
  middle?: Node | null;
  trailing?: { primary?: Text; secondary?: Text };
}

export interface CardListOptions<Row, Group extends CardListGroup<Row>> {
  groups?: readonly (Group & CardListGroup<Row>)[];
  renderRow?(row: Row, group: Group): CardListRow<Row, Group> | undefined;
  /** Returns the figures for a group's header. By default they are the group's own fields. */
  formatGroupHeader?(group: Group): HeaderFigures | undefined;
  collapsedStorageKey?: string;
  /** Called when a row is double-clicked or activated with the keyboard. */
  onRowActivate?(row: Row, group: Group): void;
  emptyText?: string;
  /** A button under the empty text that offers the next step. */
  emptyStep?: Node;
  density?: "comfortable" | "compact";
}

export interface CardList<Group> {
  el: HTMLElement;
  update(groups?: readonly Group[]): void;
  destroy(): void;
}

/** Creates the list, replacing all of the host's children. */
export function createCardList<Row, Group extends CardListGroup<Row> = CardListGroup<Row>>(
  host: Element | null,
  options: CardListOptions<Row, Group> = {},
): CardList<Group> {
  required(host, "createCardList: host required");
  addStyleOnce("ui-card-list-styles-v1", style);
  const { collapsedStorageKey, formatGroupHeader, onRowActivate } = options;
  const el = h("div", {
    class: classes("cl-page", options.density === "compact" && "cl-page--compact"),
  });
  update(options.groups);
  host.replaceChildren(el);

  function update(groups?: readonly Group[]): void {
    const stored = readMapPref(collapsedStorageKey);
    const cards = listOf(groups).map((group) => card(group, Boolean(stored.get(group.id))));
    const content = cards.length > 0 ? cards : [emptyState(options.emptyText, options.emptyStep)];
    keepingFocus(el, () => el.replaceChildren(...content));
  }

  function card(group: Group, startsCollapsed: boolean): HTMLElement {
    const rows = listOf(group.rows).map((record) => row(record, group));
    const body = h("div", { class: "cl-group-body" }, ...rows);
    // The whole header is clickable. This button is there for keyboard users.
    const chevron = button(
      { class: "cl-group-chev", "data-key": group.id, "aria-label": group.label },
      "›",
    );
    const setCollapsed = (collapsed: boolean) => {
      for (const part of [body, chevron]) part.classList.toggle("is-collapsed", collapsed);
      chevron.ariaExpanded = String(!collapsed);
    };
    const onclick = () => {
      const collapsed = !body.classList.contains("is-collapsed");
      setCollapsed(collapsed);
      if (collapsedStorageKey) rememberCollapsed(collapsedStorageKey, group.id, collapsed);
    };
    setCollapsed(startsCollapsed);
    const figures = formatGroupHeader ? formatGroupHeader(group) : group;
    const name = h("span", { class: "cl-group-name quib-cut" }, group.label);
    const header = h(
      "div",
      { class: "cl-group-hdr", onclick },
      chevron,
      name,
      ...figuresOf(figures ?? {}),
    );
    return h("section", { class: "cl-group", "data-group-id": group.id }, header, body);
  }

  function row(record: Row, group: Group): HTMLElement {
    const { id, leading, info, middle, trailing } = options.renderRow?.(record, group) ?? {};
    const activate = onRowActivate && (() => onRowActivate(record, group));
    const ids = isPresent(id) && { "data-row-id": String(id), "data-key": `${group.id} ${id}` };
    const action = info?.captionAction;
    const onAction = action?.onClick && (() => action.onClick?.(record, group));
    const caption = [
      part("span", "quib-cut", info?.caption),
      action && actionButton(action.label, onAction),
    ];
    return h(
      "div",
      { class: "cl-row", ...ids, ondblclick: activate },
      h("div", { class: "cl-row__leading" }, leading),
      h(
        "div",
        { class: "cl-row__info" },
        primaryLine(String(info?.primary ?? ""), activate),
        caption.some(Boolean) && h("div", { class: "cl-row__info-caption" }, ...caption),
      ),
      h("div", { class: "cl-row__middle" }, middle),
      h(
        "div",
        { class: "cl-row__trailing" },
        part("div", "cl-row__trailing-primary", trailing?.primary),
        part("div", "cl-row__trailing-secondary", trailing?.secondary),
      ),
    );
  }

  return { el, update, destroy: () => el.remove() };
}

function figuresOf({ delta, deltaLabel, total, deltaKind }: HeaderFigures): Child[] {
  const tone = (deltaKind === "pos" || deltaKind === "neg") && `is-${deltaKind}`;
  return [
    part("span", classes("cl-group-delta", tone), delta),
    part("span", "cl-group-lbl quib-cut", deltaLabel || null),
    h("span", { class: "cl-group-spacer" }),
    part("span", "cl-group-total", total),
  ];
}

/** If the row can be activated, its first line is a button, so that the keyboard can reach it. */
function primaryLine(text: string, activate: (() => void) | undefined): HTMLElement {
  const props = { class: "cl-row__info-primary quib-cut" };
  if (!activate) return h("div", props, text);
  // `detail` is 0 for a click that came from the keyboard.
  return button({ ...props, onclick: ({ detail }) => detail === 0 && activate() }, text);
}

function actionButton(label: string, onClick: (() => void) | undefined): HTMLElement {
  const props = { class: "cl-row__info-caption-action" };
  if (!onClick) return h("span", props, label);
  const onclick = (event: Event) => {
    stop(event);
    onClick();
  };
  return button({ ...props, onclick, ondblclick: stop }, label);
}

function part(tag: "div" | "span", className: string, text: Text | undefined): Child {
  return isPresent(text) && h(tag, { class: className }, String(text));
}

function emptyState(text = "Nothing to show yet.", step?: Node): HTMLElement {
  const title = h("h2", { class: "empty-state__title" }, "Nothing here yet");
  return h("div", { class: "cl-empty" }, title, h("p", {}, text), step);
}

function rememberCollapsed(key: string, id: string, collapsed: boolean): void {
  // A stored value that is not valid JSON is left alone instead of being overwritten.
  if (readPref(key) && readJsonPref(key) === undefined) return;
  const stored = readMapPref(key);
  if (collapsed) stored.set(id, true);
  else stored.delete(id);
  writeJsonPref(key, Object.fromEntries(stored));
}

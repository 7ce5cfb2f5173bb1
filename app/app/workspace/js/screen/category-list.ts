/** The list of categories that the bulk bar, the bulk popup and the add-condition menu choose from. */

import type { CategoryNode } from "#js/classify/categories.ts";
import { button, type Child, classes, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { keepTabStop, wireRowKeys } from "../kit/row-keys.ts";
import { categoryKey } from "../model/conditions.ts";
import { state } from "../state/state.ts";

export interface CategoryListOptions {
  /** Called with an empty subcategory if the item stands for the whole category. */
  onChoose(cat: string, sub: string, item: HTMLElement): void;
  isChosen?(cat: string, sub: string): boolean;
  /** Gives each item a check box, so that several can be chosen. */
  hasBoxes?: boolean;
  /** If this is given, only the category of that name shows its subcategories. "" opens none. */
  openCat?: string;
}

export interface ListItem {
  /** Identifies the item within its list. */
  key: string;
  label: string;
  color?: string;
  /** Undefined if a press acts at once, so that no item is ever the chosen one. */
  isChosen?: boolean;
  hasBox?: boolean;
  isOpen?: boolean;
  onChoose(item: HTMLElement): void;
}

export function drawCategoryList(list: HTMLElement, options: CategoryListOptions): void {
  drawList(list, ...state.CAT_TREE.flatMap((node) => branch(node, options)));
}

const wired = new WeakSet<HTMLElement>();

/** Fills the list, or draws it anew and keeps the focus where it was. */
export function drawList(list: HTMLElement, ...items: Child[]): void {
  if (!wired.has(list)) wireRowKeys(list);
  wired.add(list);
  keepingFocus(list, () => setChildren(list, ...items));
  keepTabStop(list);
}

function branch({ label: cat, color, subs }: CategoryNode, options: CategoryListOptions): Child[] {
  const { openCat, isChosen, hasBoxes, onChoose } = options;
  const item = (sub: string, more: Partial<ListItem>) => {
    const el = listItem({
      key: categoryKey({ cat, sub }),
      label: sub || cat,
      isChosen: isChosen?.(cat, sub),
      hasBox: hasBoxes,
      onChoose: (chosen) => onChoose(cat, sub, chosen),
      ...more,
    });
    Object.assign(el.dataset, { cat, sub });
    return el;
  };
  const hasSubs = subs.length > 0;
  const isOpen = openCat === undefined || openCat === cat;
  return [
    item("", { color, isOpen: openCat !== undefined && hasSubs ? isOpen : undefined }),
    hasSubs &&
      isOpen &&
      h("div", { class: "bulk-cat-subs" }, ...subs.map((sub) => item(sub.label, {}))),
  ];
}

/** Returns an item for `drawList`. */
export function listItem(item: ListItem): HTMLElement {
  const { key, label, color, isChosen, isOpen, onChoose } = item;
  const dot = color ? h("span", { class: "bulk-cat-dot" }) : null;
  dot?.style.setProperty("--dot", color ?? "");
  const content = [
    isOpen !== undefined && h("span", { class: "bulk-cat-caret", "aria-hidden": "true" }, "▶"),
    dot,
    h("span", { class: "quib-cut" }, label),
  ];
  const props = {
    class: classes("bulk-cat-item", "quib-menu-row", isChosen && "selected", isOpen && "open"),
    "data-key": key,
  };
  if (item.hasBox) {
    const onchange = () => onChoose(row);
    const box = h("input", { type: "checkbox", tabindex: -1, checked: isChosen, onchange });
    const row = h("label", props, box, ...content);
    return row;
  }
  const row = button(
    {
      ...props,
      tabindex: -1,
      "aria-pressed": isChosen === undefined ? undefined : String(isChosen),
      "aria-expanded": isOpen === undefined ? undefined : String(isOpen),
      onclick: () => onChoose(row),
    },
    ...content,
  );
  return row;
}

/** A searchable list of all categories and subcategories. Only one picker is open at a time. */

import { attempt } from "#js/lib/attempt.ts";
import { type Child, h } from "#js/lib/dom.ts";
import { listOf } from "#js/lib/lists.ts";
import { type Anchor, openPopover } from "#js/lib/popover.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import type { CategoryBranch } from "#js/table/predicates.ts";
import { createSearchList } from "#js/ui/search-list.ts";
import style from "./cat-picker.css?inline";

/** `sub` is undefined when the category itself was chosen. */
export interface CategoryChoice {
  cat: string;
  sub: string | undefined;
}

export interface CatPickerOptions {
  tree?: readonly CategoryBranch[];
  /** The choice that is marked when the picker opens. */
  current?: Partial<CategoryChoice>;
  onSelect?(choice: CategoryChoice): void;
  anchor: Anchor;
}

export interface CatPicker {
  /** Closes the picker without choosing. */
  close(): void;
}

const LEAST_WIDTH = 260;
const GAP = 4;

let opened: CatPicker | undefined;

export function openCatPicker({ tree, current, onSelect, anchor }: CatPickerOptions): CatPicker {
  addStyleOnce("quib-cat-picker-styles-v1", style);
  opened?.close();
  const choices = listOf(tree).flatMap(({ label: cat, subs }) =>
    [undefined, ...listOf(subs)].map((sub) => ({ cat, sub: sub?.label })),
  );

  const { field, list, focus } = createSearchList<CategoryChoice>({
    name: "Categories",
    placeholder: "Category...",
    emptyText: "No matches",
    find: (query) => choices.filter((choice) => searchTextOf(choice).includes(query)),
    isCurrent: ({ cat, sub }) => cat === current?.cat && (sub ?? "") === (current.sub ?? ""),
    renderRow: row,
    onChoose(choice) {
      close();
      attempt(() => onSelect?.(choice), "[cat-picker] onSelect failed");
    },
  });
  const el = h("div", { class: "cat-picker" }, field, list);
  el.style.minWidth = `${Math.max(LEAST_WIDTH, anchor.getBoundingClientRect().width)}px`;
  const trigger = anchor instanceof HTMLElement ? anchor : undefined;
  const { close, signal } = openPopover(el, { anchor, trigger, side: "auto", gap: GAP });
  // The width is fixed so that it does not change while the list is filtered.
  el.style.width = `${el.getBoundingClientRect().width}px`;
  // Scrolling the page would move the anchor away from the picker.
  const onWheel = (event: Event) => event.composedPath().includes(el) || close();
  window.addEventListener("wheel", onWheel, { passive: true, signal });
  focus();

  opened = { close };
  return opened;
}

/** Call this before removing the anchor from the page. */
export function closeCatPicker(): void {
  opened?.close();
}

function searchTextOf({ cat, sub }: CategoryChoice): string {
  return (sub === undefined ? cat : `${cat} ${sub}`).toLowerCase();
}

function row({ cat, sub }: CategoryChoice): Child[] {
  const category = h("span", { class: "cat-picker__cat" }, cat);
  if (sub === undefined) return [category];
  const separator = h("span", { class: "cat-picker__sep" }, "›");
  return [category, separator, h("span", { class: "quib-cut" }, sub)];
}

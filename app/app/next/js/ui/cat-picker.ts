/** The list of all categories and subcategories, from which one is chosen. One at a time. */

import { attempt } from "#js/lib/attempt.ts";
import { clamp } from "#js/lib/clamp.ts";
import { type Child, h } from "#js/lib/dom.ts";
import { hasFocusWithin, noteFocus } from "#js/lib/focus.ts";
import { listOf } from "#js/lib/lists.ts";
import { addOverlay } from "#js/lib/overlays.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import type { CategoryBranch } from "#js/table/predicates.ts";
import { createSearchList } from "#js/ui/search-list.ts";
import style from "./cat-picker.css?inline";

/** `sub` has no value where the category itself is meant. */
export interface CategoryChoice {
  cat: string;
  sub: string | undefined;
}

/** An element, or whatever else can tell a place in the window: a point, say. */
export type Anchor = Pick<Element, "getBoundingClientRect">;

export interface CatPickerOptions {
  tree?: readonly CategoryBranch[];
  /** What is set now. */
  current?: Partial<CategoryChoice>;
  onSelect?(choice: CategoryChoice): void;
  anchor: Anchor;
}

export interface CatPicker {
  /** Without choosing. */
  close(): void;
}

const LEAST_WIDTH = 260;
const GAP = 4;
const WINDOW_MARGIN = 8;

let opened: CatPicker | undefined;

export function openCatPicker({ tree, current, onSelect, anchor }: CatPickerOptions): CatPicker {
  addStyleOnce("quib-cat-picker-styles-v1", style);
  opened?.close();
  const life = new AbortController();
  const restoreFocus = noteFocus();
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
  const el = h("div", { class: "cat-picker quib-popover" }, field, list);
  // On the body, no table or dialog around the anchor can clip it.
  document.body.append(el);
  place(el, anchor.getBoundingClientRect());
  const trigger = anchor instanceof HTMLElement ? anchor : undefined;
  addOverlay({ el, trigger, onEscape: close, onOutsidePress: close }, life.signal);
  // Its anchor is scrolled away from under it.
  const onWheel = (event: Event) => event.composedPath().includes(el) || close();
  window.addEventListener("wheel", onWheel, { passive: true, signal: life.signal });
  focus();

  function close(): void {
    if (life.signal.aborted) return;
    life.abort();
    if (hasFocusWithin(el)) restoreFocus();
    el.remove();
  }

  opened = { close };
  return opened;
}

/** For whoever takes the anchor off the page. */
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

/** Under the anchor, else above it. Its edge at the anchor stays there while the list gets shorter. */
function place(el: HTMLElement, anchor: DOMRect): void {
  el.style.minWidth = `${Math.max(LEAST_WIDTH, anchor.width)}px`;
  const { offsetWidth: width, offsetHeight: height } = el;
  el.style.width = `${width}px`;
  el.style.left = `${clamp(anchor.left, 0, window.innerWidth - WINDOW_MARGIN - width)}px`;

  const below = window.innerHeight - WINDOW_MARGIN - anchor.bottom - GAP;
  const above = anchor.top - GAP - WINDOW_MARGIN - document.body.getBoundingClientRect().top;
  const isBelow = height <= below || below >= above;
  el.style.setProperty("--room", `${isBelow ? below : above}px`);
  if (isBelow) el.style.top = `${anchor.bottom + GAP}px`;
  else el.style.bottom = `${window.innerHeight - anchor.top + GAP}px`;
}

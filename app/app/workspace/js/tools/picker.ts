/**
 * The floating panel in which the condition bar and the tools let the user choose: categories, values
 * of a list, or texts of the user's own. There is one, and each use ends the one before it.
 */

import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import { button, type Child, h, setChildren } from "#js/lib/dom.ts";
import { hasFocusWithin } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { addOverlay } from "#js/lib/overlays.ts";
import { followAnchor } from "#js/lib/popover.ts";
import { textButton } from "#js/ui/controls.ts";
import { dropSecondClick } from "../kit/second-click.ts";
import { categoryKey, categoryOfKey } from "../model/conditions.ts";
import { pressOnEnter } from "./controls.ts";

export interface Picker {
  /** Shows the panel under the trigger. An earlier use ends without a call of its callback. */
  open(options: PickerOptions): void;
  close(): void;
  isOpen(): boolean;
}

/** Without a trigger, the panel opens where it was last. */
export type PickerOptions = { trigger?: HTMLElement; title?: string } & (
  | ({ mode: "category"; tree: readonly CategoryTreeNode[] } & (ManyKeys | OneValue<Labels>))
  | ({ mode: "list"; items: readonly string[]; emptyLabel?: string } & (
      | ManyKeys
      | OneValue<string>
    ))
  | { mode: "text"; textValues: string[]; onApply(texts: readonly string[]): void }
);

interface ManyKeys {
  multi: true;
  /** In the mode "category", a key is the category or, after a tab, both names. */
  selected: readonly string[];
  onApply(keys: ReadonlySet<string>): void;
}

interface OneValue<Value> {
  multi?: false;
  current?: Value;
  /** In the mode "list", the user can also choose none, which is "". */
  onSelect(value: Value): void;
}

/** The subcategory is "" for the category as a whole. */
export interface Labels {
  cat: string;
  sub: string;
}

/** The distances that the panel keeps from the window's edges, which leave room for all of it. */
const ROOM = { below: 340, right: 260, left: 8 };
const GAP = 4;

interface Use {
  options: PickerOptions;
  /** The chosen rows, where several can be chosen. */
  keys?: Set<string>;
  life: AbortController;
}

let use: Use | undefined;

const panel = h("div", {
  id: "quibPicker",
  class: "quib-picker quib-popover",
  role: "dialog",
  tabindex: -1,
  onkeydown: pressOnEnter,
});
const rowList = h("div", {
  class: "quib-picker__rows",
  onclick({ target }) {
    const row = target instanceof Element && target.closest<HTMLElement>("[data-key]");
    if (row) _select(row);
  },
});
const noMatches = h("p", { class: "quib-picker__none", role: "status" }, "No matches");
const hint = h("span", { class: "quib-picker__hint", role: "status" });

function open(options: PickerOptions): void {
  close();
  const life = new AbortController();
  const keys = "multi" in options && options.multi ? new Set(options.selected) : undefined;
  use = { options, keys, life };
  if (!panel.isConnected) document.body.append(panel);
  const { trigger } = options;
  const follow = () => trigger?.isConnected && place(trigger);
  follow();
  panel.classList.add("is-open");
  panel.classList.toggle("is-mode-list", options.mode !== "category" && options.mode !== "text");
  if (options.mode === "text") drawTexts(options.textValues);
  else drawChoices(options, keys);
  panel.querySelector("input")?.focus();
  addOverlay({ el: panel, trigger, onEscape: close, onOutsidePress: close }, life.signal);
  followAnchor(follow, life.signal);
}

function close(): void {
  if (!use) return;
  const { life, options } = use;
  use = undefined;
  life.abort();
  if (hasFocusWithin(panel)) options.trigger?.focus({ preventScroll: true });
  panel.classList.remove("is-open");
  dropSecondClick();
}

function isOpen(): boolean {
  return use !== undefined;
}

/** Hides the rows that do not contain the text. Drawing them anew would take the search field away. */
function _filter(text: string): void {
  const wanted = text.toLowerCase();
  let isAnyShown = false;
  for (const row of rowList.querySelectorAll<HTMLElement>("[data-key]")) {
    row.hidden = !row.textContent?.toLowerCase().includes(wanted);
    isAnyShown ||= !row.hidden;
  }
  noMatches.hidden = isAnyShown;
}

/** Chooses the row or, where several can be chosen, adds or removes it. */
function _select(row: HTMLElement): void {
  if (!use) return;
  const { options, keys } = use;
  const { key = "" } = row.dataset;
  if (keys) {
    if (!keys.delete(key)) keys.add(key);
    row.ariaChecked = String(keys.has(key));
    showCount(keys);
    return;
  }
  // The trigger has the focus again by then, so that whoever redraws it can keep it there.
  close();
  if (options.mode === "text" || options.multi) return;
  if (options.mode === "category") options.onSelect(labelsOf(row));
  else options.onSelect(key);
}

function _apply(): void {
  if (!use) return;
  const { options, keys } = use;
  close();
  if (options.mode === "text") options.onApply([...options.textValues]);
  else if (options.multi) options.onApply(new Set(keys));
}

/** Adds what was typed to the list of texts. */
function _textAdd(): void {
  if (use?.options.mode !== "text") return;
  const { textValues } = use.options;
  const text = quibPickerTextInput.value.trim();
  quibPickerTextInput.value = "";
  if (text === "" || textValues.includes(text)) return;
  textValues.push(text);
  drawTexts(textValues);
  quibPickerTextInput.focus();
}

function _textRemove(index: number): void {
  if (use?.options.mode !== "text") return;
  use.options.textValues.splice(index, 1);
  drawTexts(use.options.textValues);
  quibPickerTextInput.focus();
}

const quibPickerTextInput = h("input", {
  id: "quibPickerTextInput",
  class: "quib-field",
  type: "text",
  placeholder: "Type and press Enter…",
  "aria-label": "New value",
  autocomplete: "off",
  onkeydown(event) {
    if (event.isComposing || (event.key !== "Enter" && event.key !== ",")) return;
    event.preventDefault();
    _textAdd();
  },
});

function drawTexts(texts: readonly string[]): void {
  const chips = texts.map((text, index) => {
    const remove = { "aria-label": `Remove ${text}`, onclick: () => _textRemove(index) };
    return h(
      "span",
      { class: "quib-chip" },
      h("span", { class: "quib-cut" }, text),
      button(remove, "×"),
    );
  });
  const apply = () => {
    _textAdd();
    _apply();
  };
  hint.textContent = "Enter or comma to add";
  draw(
    use?.options.title ?? "Values",
    chips.length > 0 && h("div", { class: "quib-picker__chips" }, ...chips),
    quibPickerTextInput,
    footer(apply),
  );
}

type Choices = Exclude<PickerOptions, { mode: "text" }>;

function drawChoices(options: Choices, keys?: ReadonlySet<string>): void {
  const placeholder = options.mode === "category" ? "Search categories…" : "Search…";
  const search = h("input", {
    type: "search",
    placeholder,
    "aria-label": placeholder,
    autocomplete: "off",
    spellcheck: "false",
    oninput: () => _filter(search.value),
  });
  const rows = options.mode === "category" ? categoryRows(options.tree) : listRows(options);
  const current = currentKey(options);
  for (const row of rows) {
    if (keys) {
      row.role = "checkbox";
      row.ariaChecked = String(keys.has(row.dataset.key ?? ""));
    } else if (row.dataset.key === current) row.ariaCurrent = "true";
  }
  noMatches.hidden = rows.length > 0;
  rowList.replaceChildren(...rows, noMatches);
  if (keys) showCount(keys);
  draw(
    options.mode === "category" ? "Category" : (options.title ?? "Select"),
    h("div", { class: "quib-field" }, icon("search"), search),
    rowList,
    keys && footer(_apply),
  );
  drawIcons(panel);
  rowList.scrollTop = 0;
  rowList.querySelector("[aria-current]")?.scrollIntoView({ block: "nearest" });
}

function currentKey(options: Choices): string | undefined {
  if (options.multi) return undefined;
  if (options.mode === "category") return options.current && categoryKey(options.current);
  return options.current ?? "";
}

function listRows(options: Extract<Choices, { mode: "list" }>): HTMLElement[] {
  const { items, emptyLabel = "— none —", multi } = options;
  const rows = items.map((item) => rowOf(item, item));
  return multi ? rows : [rowOf("", emptyLabel), ...rows];
}

/** Returns a row for each category and subcategory. `labelsOf` gives what a row stands for. */
export function categoryRows(tree: readonly CategoryTreeNode[]): HTMLElement[] {
  return tree.flatMap(({ label: cat, color, subs }) => {
    const dot = h("span", { class: "bulk-cat-dot" });
    dot.style.setProperty("--dot", color || "#888");
    const subRows = subs.map(({ label: sub }) => rowOf(categoryKey({ cat, sub }), sub));
    for (const row of subRows) row.classList.add("is-sub");
    return [rowOf(cat, cat, dot), ...subRows];
  });
}

export function labelsOf({ dataset: { key = "" } }: HTMLElement): Labels {
  const { cat, sub } = categoryOfKey(key);
  return { cat, sub: sub ?? "" };
}

/** Returns "Dining › Coffee", or "" without a category. */
export function categoryLabel({ cat, sub }: Labels): string {
  return sub ? `${cat} › ${sub}` : cat;
}

function rowOf(key: string, label: string, dot?: HTMLElement): HTMLElement {
  const name = h("span", { class: "quib-cut" }, label);
  return button({ class: "quib-menu-row", "data-key": key }, dot, name);
}

function footer(apply: () => void): HTMLElement {
  return h("footer", {}, textButton("Apply", "primary", { onclick: apply }), hint);
}

function draw(title: string, ...content: Child[]): void {
  panel.ariaLabel = title;
  setChildren(panel, h("header", { class: "quib-caption" }, title), ...content);
}

function showCount(keys: ReadonlySet<string>): void {
  hint.textContent = `${keys.size} selected`;
}

function place(trigger: HTMLElement): void {
  const { left, bottom } = trigger.getBoundingClientRect();
  const { innerWidth, innerHeight } = window;
  panel.style.top = `${Math.min(bottom + GAP, innerHeight - ROOM.below)}px`;
  panel.style.left = `${Math.max(ROOM.left, Math.min(left, innerWidth - ROOM.right))}px`;
}

export const picker = {
  open,
  close,
  isOpen,
  _filter,
  _select,
  _apply,
  _textAdd,
  _textRemove,
};

/** Shows a filter's unlocked conditions as a row of removable chips. */

import { attempt } from "../lib/attempt.ts";
import { button, type Child, h, setChildren } from "../lib/dom.ts";
import { keepingFocus } from "../lib/focus.ts";
import { drawIcons, icon } from "../lib/icons.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { named } from "../ui/icon-btn.ts";
import style from "./filter-bar.css?inline";
import type { FilterState } from "./filter-state.ts";
import {
  type Condition,
  type DimInfo,
  dimLabel,
  type FilterOp,
  type FilterPredicate,
} from "./predicates.ts";

export interface FilterBarOptions {
  filterState: FilterState;
  /** Shown while there is no chip. */
  emptyText?: string;
  /** The name of the button that removes all chips. */
  clearLabel?: string;
  /** Whether to show the mode ("and" or "or") when there are several chips. */
  showMode?: boolean;
}

export interface FilterBar {
  el: HTMLElement;
  /**
   * Stops listening to the filter state and removes the element. The conditions stay in the state.
   */
  destroy(): void;
}

/**
 * The type asks for an entry per operator, so a new `FilterOp` does not compile until it has a
 * symbol here.
 */
export const OP_SYMBOLS: Readonly<Record<FilterOp, string>> = {
  eq: "=",
  ne: "≠",
  in: "in",
  nin: "not in",
  contains: "∼",
  gt: ">",
  gte: "≥",
  lt: "<",
  lte: "≤",
  between: "∈",
};

/**
 * Appends the bar to `host` and redraws all of it on every change of the filter state. The buttons
 * never touch the chips themselves: they change the state, and its "change" event brings the
 * redraw.
 */
export function createFilterBar(host: Element | null, options: FilterBarOptions): FilterBar {
  required(host, "createFilterBar: host element required");
  required(options?.filterState, "createFilterBar: filterState required");
  addStyleOnce("tv-filter-bar-styles-v1", style);
  const { filterState, emptyText, clearLabel = "Clear", showMode = true } = options;

  const el = host.appendChild(h("div", { class: "tv-fb-root" }));
  const unsubscribe = filterState.on("change", render);
  render();

  function render(): void {
    // `content` builds new elements each time, so without `keepingFocus` a focused button would be
    // lost with the old ones. `list()` leaves out locked conditions, which therefore get no chip.
    keepingFocus(el, () => setChildren(el, ...content(filterState.list())));
    drawIcons(el, 2.2);
  }

  function content(predicates: FilterPredicate[]): Child[] {
    if (predicates.length === 0) return emptyText ? [part("tv-fb-empty", emptyText)] : [];
    const chips = predicates.map(chip);
    // A single chip needs neither a mode, as there is nothing to join, nor a clear button, as its
    // own button does the same.
    if (chips.length === 1) return chips;
    const clear = {
      class: "tv-fb-clear quib-clear",
      ...named(clearLabel),
      // Without a scope, `clear` keeps the locked conditions.
      onclick: () => filterState.clear(),
    };
    return [
      showMode && part("tv-fb-mode", filterState.getMode()),
      ...chips,
      button(clear, icon("x")),
    ];
  }

  function chip(predicate: FilterPredicate): HTMLElement {
    const dim = filterState.getDim(predicate.dim);
    const label = dimLabel(predicate.dim, dim);
    const { id } = predicate;
    const onclick = () => filterState.remove(id);
    return h(
      "span",
      { class: "tv-fb-chip quib-chip", "data-id": id, "data-key": id, "data-dim": predicate.dim },
      part("tv-fb-chip-dim", label),
      part("tv-fb-chip-op", symbolOf(predicate.op)),
      part("tv-fb-chip-val quib-cut", formatChipValue(predicate, dim)),
      button({ class: "tv-fb-chip-x", "aria-label": `Remove filter ${label}`, onclick }, "×"),
    );
  }

  return {
    el,
    destroy() {
      unsubscribe();
      el.remove();
    },
  };
}

/** Formats a condition as one line of plain text: `Amount ≥ 50`. */
export function formatPredicateText(predicate: Condition, dim?: DimInfo | null): string {
  const start = `${dimLabel(predicate.dim, dim)} ${symbolOf(predicate.op)}`;
  const value = formatChipValue(predicate, dim);
  // An empty value, such as that of null, adds no trailing space.
  return value ? `${start} ${value}` : start;
}

/**
 * The dimension's own format comes first, and only undefined falls through to the general one. An
 * empty string from it is kept.
 */
export function formatChipValue(predicate: Condition, dim?: DimInfo | null): string {
  const { op, value } = predicate;
  const own = attempt(() => dim?.formatValue?.(value, predicate));
  if (own !== undefined) return own;
  if (!Array.isArray(value)) return scalarText(value);
  const texts = value.map(scalarText);
  // `[10, 50]` becomes `10 – 50`. A "between" list of another length falls through to the next
  // line.
  if (op === "between" && texts.length === 2) return texts.join(" – ");
  // Other operators take no list, so the array is written as JavaScript joins it: `["a", "b"]`
  // becomes `a,b`, without quotes.
  if (op !== "in" && op !== "nin") return scalarText(value);
  // Up to three values are shown in full. Of four, the first two are shown and the rest counted:
  // `"a", "b" +2`.
  return texts.length > 3 ? `${texts[0]}, ${texts[1]} +${texts.length - 2}` : texts.join(", ");
}

/**
 * The quotes keep the text "5" apart from the number 5. Null and undefined become an empty string.
 */
function scalarText(value: unknown): string {
  return typeof value === "string" ? `"${value}"` : String(value ?? "");
}

function symbolOf(op: FilterOp): string {
  return OP_SYMBOLS[op] ?? op;
}

function part(className: string, text: string): HTMLElement {
  return h("span", { class: className }, text);
}

/** A text field for typing conditions. Enter adds them to the filter. */

import { attempt } from "../lib/attempt.ts";
import { h } from "../lib/dom.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { parseExpression } from "./filter-expression.ts";
import type { FilterDims, FilterState } from "./filter-state.ts";
import style from "./filter-text-entry.css?inline";

export { parseExpression, parseToken, tokenize } from "./filter-expression.ts";

export interface FilterTextEntryOptions {
  filterState: FilterState;
  /** The dimension that plain words search; without it they are dropped. */
  defaultDim?: string;
  placeholder?: string;
  /** The dimensions to parse with. Defaults to the filter's own. */
  dims?: FilterDims;
}

export interface FilterTextEntry {
  el: HTMLInputElement;
  focus(): void;
  destroy(): void;
}

/**
 * In milliseconds, counted from the latest Enter that added nothing.
 */
const FLASH_FOR = 600;

export function createFilterTextEntry(
  host: Element | null,
  options: FilterTextEntryOptions,
): FilterTextEntry {
  required(host, "createFilterTextEntry: host element required");
  required(options?.filterState, "createFilterTextEntry: filterState required");
  addStyleOnce("tv-filter-text-entry-styles-v1", style);
  const {
    filterState,
    defaultDim,
    placeholder = "Filter…",
    dims = filterState.getDims(),
  } = options;

  const el = h("input", {
    type: "text",
    class: "tv-fte-input quib-field",
    placeholder,
    "aria-label": "Filter",
    spellcheck: "false",
    onkeydown: takeKey,
  });
  let flashing: ReturnType<typeof setTimeout> | undefined;
  host.append(el);

  function takeKey(event: KeyboardEvent): void {
    // While an input method is composing, Enter confirms the composed text, so acting on it here
    // would submit a half-typed condition. A key that another handler has already taken is left
    // alone too.
    if (event.defaultPrevented || event.isComposing) return;
    if (event.key === "Enter") {
      event.preventDefault();
      // Blank text, such as a few spaces, is not marked as unreadable: Enter then does nothing.
      if (el.value.trim()) addConditions();
    } else if (event.key === "Escape") {
      event.preventDefault();
      el.value = "";
      el.blur();
    }
  }

  function addConditions(): void {
    const conditions = parseExpression(el.value, dims, defaultDim);
    // The callback does the adding as it filters. Each condition is tried on its own, so one that
    // fails does not keep the later ones from being added.
    const added = conditions.filter((condition) => attempt(() => filterState.add(condition)));
    // One added condition is enough to empty the field, even if others from the same text failed.
    if (added.length > 0) {
      el.value = "";
      return;
    }
    markUnreadable(el, true);
    // Restarts the countdown. Otherwise, after a second failed Enter at 500 ms, the first timer
    // would take the new mark away at 600 ms.
    clearTimeout(flashing);
    flashing = setTimeout(() => markUnreadable(el, false), FLASH_FOR);
  }

  return { el, focus: () => el.focus(), destroy: () => el.remove() };
}

/** Marks the input as invalid, visually and for screen readers, or clears that mark. */
export function markUnreadable(input: HTMLInputElement, isUnreadable: boolean): void {
  input.classList.toggle("tv-fte-error", isUnreadable);
  input.ariaInvalid = isUnreadable ? "true" : null;
}

/** A simple menu that adds a condition: the user picks a dimension and then a value. */

import { button, h } from "../lib/dom.ts";
import { keepingFocus, moveFocus, tabStops } from "../lib/focus.ts";
import { createPopover } from "../lib/popover.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { alphabetical } from "../lib/text.ts";
import { coerceForDim } from "./filter-expression.ts";
import style from "./filter-menu.css?inline";
import type { FilterState } from "./filter-state.ts";
import { markUnreadable } from "./filter-text-entry.ts";
import { type DimInfo, dimLabel, type FilterOp } from "./predicates.ts";

export interface FilterMenuOptions {
  filterState: FilterState;
  /** The button's text. */
  label?: string;
}

export interface FilterMenu {
  el: HTMLElement;
  open(): void;
  close(): void;
  destroy(): void;
}

const HEADING = "Filter by";

/**
 * A type without an entry, such as "date", is shown under its own name.
 */
const TYPE_LABEL: Record<string, string> = { enum: "list", string: "text", number: "num" };

const PLACEHOLDERS: Record<string, string> = {
  number: "> number  (e.g. 50)",
  date: "since…  (e.g. 2026-04-17)",
};

/**
 * The popup shows either the list of dimensions or the values of one, and each step replaces its
 * children. Clicking an option adds or removes its condition at once and leaves the menu open. A
 * typed value is added by Enter or the Apply button, which then closes the menu.
 */
export function createFilterMenu(host: Element | null, options: FilterMenuOptions): FilterMenu {
  required(host, "createFilterMenu: host element required");
  required(options?.filterState, "createFilterMenu: filterState required");
  addStyleOnce("tv-filter-menu-styles-v1", style);
  const { filterState, label = "+ Add filter" } = options;

  const trigger = button({ class: "tv-fm-trigger quib-btn", "aria-haspopup": "dialog" }, label);
  const el = h("div", { class: "tv-fm-root" }, trigger);
  const popup = h("div", { class: "tv-fm-popup", role: "dialog", "aria-label": HEADING });
  // Each opening starts again from the dimensions, whatever was shown when the menu closed.
  const popover = createPopover(popup, { trigger, home: el, onOpen: showDims });
  trigger.addEventListener("click", () => popover.toggle());
  popup.addEventListener("keydown", (event) => {
    // While the value input is shown, its keys are left to it for moving the caret.
    if (!popup.querySelector("input"))
      moveFocus(event, [...popup.querySelectorAll("button")], "column");
  });
  showDims();
  host.append(el);

  function showDims(): void {
    // Each entry is a pair of name and dimension, spread into the two arguments of `dimLabel`, so
    // the order follows the visible labels and not the keys.
    const dims = alphabetical(Object.entries(filterState.getDims()), (dim) => dimLabel(...dim));
    const rows = dims.map(([name, dim]) =>
      button(
        { class: "tv-fm-row quib-menu-row", "data-dim": name, onclick: () => showValues(name) },
        h("span", { class: "quib-cut" }, dimLabel(name, dim)),
        h("span", { class: "tv-fm-row-type" }, dim.type && (TYPE_LABEL[dim.type] ?? dim.type)),
      ),
    );
    popup.replaceChildren(
      h("div", { class: "tv-fm-section-label quib-caption" }, HEADING),
      ...rows,
    );
    // Replacing the children removes the row that had the focus. Without this call a keyboard user
    // would lose their place. The popup itself takes the focus if there are no dimensions.
    (rows[0] ?? popup).focus();
  }

  function showValues(name: string): void {
    const dim = filterState.getDim(name);
    if (!dim) {
      popover.close();
      return;
    }
    const { type, options: values } = dim;
    const stage = h("div", { class: "tv-fm-stage" });
    // An enum without a list of options gets the text input instead.
    if (type === "enum" && Array.isArray(values)) showOptions(stage, name, values);
    else stage.append(...valueEntry(name, dim));
    const back = { class: "tv-fm-back quib-menu-row", onclick: showDims };
    const title = h("span", { class: "quib-cut" }, `← ${dimLabel(name, dim)}`);
    popup.replaceChildren(button(back, title), stage);
    (tabStops(stage)[0] ?? popup).focus();
  }

  // Draws the options and hands each row a way to draw them again, because a row's pressed state
  // is fixed when it is built. `keepingFocus` lets the user toggle several options in turn from
  // the keyboard.
  function showOptions(stage: HTMLElement, name: string, values: unknown[]): void {
    const redraw = () => keepingFocus(stage, () => showOptions(stage, name, values));
    stage.replaceChildren(...values.map((value) => optionRow(name, value, redraw)));
  }

  function optionRow(name: string, option: unknown, onToggled: () => void): HTMLElement {
    // Looks the condition up at each click, since it may have been removed elsewhere after the row
    // was drawn. The comparison is strict, so the option 404 does not match a condition with the
    // text "404". Locked conditions are not listed and so do not mark an option as active.
    const findOwn = () =>
      filterState
        .list()
        .find(({ dim, op, value }) => dim === name && op === "eq" && value === option);
    const isActive = String(findOwn() !== undefined);
    const onclick = () => {
      const own = findOwn();
      if (own) filterState.remove(own.id);
      else filterState.add({ dim: name, op: "eq", value: option });
      // Must follow the change, because the redraw reads the filter state and the menu does not
      // listen for its events.
      onToggled();
    };
    return button(
      {
        class: "tv-fm-row quib-menu-row",
        "data-key": String(option),
        "data-active": isActive,
        "aria-pressed": isActive,
        onclick,
      },
      h("span", { class: "quib-cut" }, String(option)),
    );
  }

  function valueEntry(name: string, dim: DimInfo): HTMLElement[] {
    const input = h("input", {
      type: "text",
      class: "tv-fm-input quib-field",
      placeholder: PLACEHOLDERS[dim.type ?? ""] ?? "contains…",
      "aria-label": dimLabel(name, dim),
      onkeydown(event) {
        // During composition, Enter confirms the characters being composed and must not submit the
        // value.
        if (event.key !== "Enter" || event.isComposing) return;
        event.preventDefault();
        apply();
      },
    });

    function apply(): void {
      const text = input.value.trim();
      if (!text) return;
      // For a number, `50` becomes the number 50 and `abc` becomes undefined. In the second case
      // the input is marked, nothing is added and the menu stays open for another try.
      const value = coerceForDim(text, dim);
      // Called on success too, with false, so that the input's state follows the latest attempt.
      markUnreadable(input, value === undefined);
      if (value === undefined) return;
      filterState.add({ dim: name, op: dimDefaultOp(dim), value });
      popover.close();
    }

    const primary = "tv-fm-btn tv-fm-btn-primary quib-btn quib-btn--primary";
    const actions = [
      button({ class: primary, onclick: apply }, "Apply"),
      button({ class: "tv-fm-btn quib-btn", onclick: popover.close }, "Cancel"),
    ];
    return [input, h("div", { class: "tv-fm-actions" }, ...actions)];
  }

  return {
    el,
    open: () => popover.open(),
    close: popover.close,
    destroy() {
      popover.destroy();
      el.remove();
    },
  };
}

/**
 * Chooses the operator for a typed value, as the menu offers no choice: `50` for a number means
 * greater than 50. An enum without options, or a dimension without a type, is compared for
 * equality.
 */
function dimDefaultOp({ type }: DimInfo): FilterOp {
  if (type === "string") return "contains";
  return type === "number" || type === "date" ? "gt" : "eq";
}

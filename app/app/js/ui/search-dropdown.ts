/** Shows suggestions under an empty search field. The focus stays in the field. */

import { h } from "../lib/dom.ts";
import { listOf } from "../lib/lists.ts";
import { followAnchor, type Placement, placeBelow } from "../lib/popover.ts";

export interface DropdownSection {
  section?: string;
  items?: readonly DropdownItem[];
}

export interface DropdownItem {
  /** The text that picking this item puts into the field. An item without one is not shown. */
  value?: string;
  label?: string;
  hint?: string;
}

export interface SearchDropdown {
  /** Shows the suggestions, or stays closed if there are none. */
  open(sections: readonly DropdownSection[] | undefined): void;
  close(): void;
  isOpen(): boolean;
  /** Handles Up, Down, and Enter on a highlighted row. Returns true if it handled the key. */
  takeKey(event: KeyboardEvent): boolean;
}

const PLACEMENT: Placement = { align: "left", variables: "--sd-anchor", gap: 4 };

/**
 * Numbers the dropdowns so that their ids are unique in the page, as the ARIA attributes refer to
 * the list and its rows by id.
 */
let dropdownCount = 0;

/**
 * The caller decides when to open and close, and passes key presses to `takeKey`. Picking an item
 * only calls `onPick` and does not close the dropdown by itself.
 */
export function createSearchDropdown(
  widget: HTMLElement,
  input: HTMLInputElement,
  onPick: (value: string) => void,
): SearchDropdown {
  dropdownCount += 1;
  const el = h("div", {
    id: `quib-search-dropdown-${dropdownCount}`,
    class: "quib-search-dropdown quib-popover",
    role: "listbox",
    "aria-label": "Suggestions",
    "data-testid": "search-dropdown",
    // A press on the scrollbar would otherwise blur the field and close the dropdown.
    onmousedown: (event) => event.preventDefault(),
  });
  let rows: HTMLElement[] = [];
  let highlighted: HTMLElement | undefined;
  // Exists only while the dropdown is open, so it also answers `isOpen`. Its signal ends the
  // following of the anchor.
  let opening: AbortController | undefined;
  input.role = "combobox";
  input.setAttribute("aria-controls", el.id);
  // Gives the field its initial ARIA state: collapsed, with no active row.
  close();

  function open(sections: readonly DropdownSection[] | undefined): void {
    // Opening again starts afresh: the old rows are dropped, their numbering restarts at 0 and the
    // earlier anchor is released.
    close();
    // Building the content also fills `rows` through `addRow`, so the check for an empty list has
    // to come after it.
    el.replaceChildren(...listOf(sections).flatMap(sectionContent));
    if (rows.length === 0) return;
    opening = new AbortController();
    document.body.append(el);
    input.ariaExpanded = "true";
    place();
    followAnchor(place, opening.signal);
  }

  function sectionContent({ section, items }: DropdownSection): HTMLElement[] {
    const own = listOf(items).flatMap((item) => (item.value ? addRow(item.value, item) : []));
    // A heading whose items were all left out is left out too.
    if (!section || own.length === 0) return own;
    return [h("div", { class: "quib-search-dropdown__section quib-caption" }, section), ...own];
  }

  function addRow(value: string, { label, hint }: DropdownItem): HTMLElement {
    const row = h(
      "div",
      {
        id: `${el.id}-${rows.length}`,
        class: "quib-search-dropdown__item quib-menu-row",
        role: "option",
        "data-value": value,
        // The press bubbles up to the list, which prevents its default action, so the field keeps
        // the focus while the item is picked.
        onmousedown: () => onPick(value),
      },
      h("span", { class: "quib-search-dropdown__label quib-cut" }, label || value),
      hint ? h("span", { class: "quib-search-dropdown__hint" }, hint) : null,
    );
    rows.push(row);
    return row;
  }

  function place(): void {
    el.style.setProperty("--sd-anchor-min-w", `${widget.offsetWidth}px`);
    placeBelow(el, widget, PLACEMENT);
  }

  function highlight(row: HTMLElement | undefined): void {
    highlighted = row;
    for (const each of rows) {
      // `toggle` returns whether the class is now set, which is also the value for `ariaSelected`.
      each.ariaSelected = String(each.classList.toggle("is-highlighted", each === row));
    }
    // The focus never moves to a row, so this attribute tells assistive technology which one is
    // active.
    input.setAttribute("aria-activedescendant", row?.id ?? "");
    row?.scrollIntoView({ block: "nearest" });
  }

  function takeKey({ key }: KeyboardEvent): boolean {
    // Without a highlighted row, Enter is reported as not handled, which leaves it to the caller.
    if (key === "Enter" && highlighted) {
      onPick(highlighted.dataset.value ?? "");
      return true;
    }
    if (rows.length === 0 || (key !== "ArrowDown" && key !== "ArrowUp")) return false;
    const order = key === "ArrowDown" ? rows : rows.toReversed();
    // Steps on by one and wraps around. With three rows, Down from the last gives (2 + 1) % 3 = 0,
    // the first. Up does the same on the reversed list, so with nothing highlighted it starts at
    // the bottom.
    highlight(order[(highlighted ? order.indexOf(highlighted) + 1 : 0) % order.length]);
    return true;
  }

  // Does no harm on a closed dropdown, which `open` and the initial set-up rely on.
  function close(): void {
    opening?.abort();
    opening = undefined;
    rows = [];
    highlight(undefined);
    el.remove();
    input.ariaExpanded = "false";
  }

  return { open, close, isOpen: () => opening !== undefined, takeKey };
}

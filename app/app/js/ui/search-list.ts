/** A text field that filters a list. The arrow keys move through the list, and Enter chooses. */

import { clamp } from "../lib/clamp.ts";
import { type Child, h, setChildren } from "../lib/dom.ts";
import { drawIcons } from "../lib/icons.ts";
import { addStyleOnce } from "../lib/style.ts";
import style from "./search-list.css?inline";

export interface SearchListOptions<Item> {
  /** The list's accessible name. It is also used in the ids of its elements. */
  name: string;
  placeholder: string;
  emptyText: string;
  /** Returns the items that match. The query is trimmed and in lower case. */
  find(query: string): readonly Item[];
  renderRow(item: Item, query: string): Child[];
  /** Renders content to go before an item's row, such as a group heading. */
  renderLead?(item: Item, previous: Item | undefined): Child[];
  /** Identifies the current value. Its row is marked, and the arrow keys start from it. */
  isCurrent?(item: Item): boolean;
  /** Makes the arrow keys go on from the last row to the first, and back. */
  wraps?: boolean;
  onChoose(item: Item): void;
}

export interface SearchList {
  field: HTMLInputElement;
  list: HTMLElement;
  /** Focuses the field and scrolls to the active row. Both elements must be in the document. */
  focus(): void;
  /** Calls `find` again and renders the result. The active row keeps its index. */
  refresh(): void;
}

const STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };

export function createSearchList<Item>(options: SearchListOptions<Item>): SearchList {
  addStyleOnce("quib-search-list-styles-v1", style);
  const { name, placeholder, isCurrent = () => false, onChoose } = options;
  const id = `quib-${name.toLowerCase()}`;
  let items: readonly Item[] = [];
  let rows: HTMLElement[] = [];
  let active = 0;

  const field = h("input", {
    class: "search-list__field",
    type: "text",
    role: "combobox",
    placeholder,
    autocomplete: "off",
    spellcheck: "false",
    "aria-label": placeholder,
    "aria-expanded": "true",
    "aria-controls": id,
    oninput: render,
    onkeydown: takeKey,
  });
  const list = h("div", {
    id,
    class: "search-list",
    tabindex: -1,
    "aria-label": name,
    // The field handles the keys, so a click on the list must not take the focus from it.
    onmousedown: (event) => event.preventDefault(),
  });
  render();

  function render(): void {
    const query = field.value.trim().toLowerCase();
    items = options.find(query);
    rows = items.map((item, index) => row(item, index, query));
    const lines = items.flatMap((item, index) => [
      ...(options.renderLead?.(item, items[index - 1]) ?? []),
      rows[index],
    ]);
    const none = items.length === 0 && h("div", { class: "search-list__empty" }, options.emptyText);
    setChildren(list, ...lines, none);
    list.role = none ? "status" : "listbox";
    drawIcons(list);
    list.scrollTop = 0;
    activate(items.findIndex(isCurrent), "center");
  }

  function row(item: Item, index: number, query: string): HTMLElement {
    const props = {
      id: `${id}-${index}`,
      class: "search-list__row quib-menu-row",
      role: "option",
      "aria-selected": String(isCurrent(item)),
      onclick: () => onChoose(item),
    };
    return h("div", props, ...options.renderRow(item, query));
  }

  function activate(index: number, block: ScrollLogicalPosition): void {
    rows[active]?.classList.remove("is-active");
    active = clamp(index, 0, rows.length - 1);
    rows[active]?.classList.add("is-active");
    rows[active]?.scrollIntoView({ block });
    field.setAttribute("aria-activedescendant", rows[active]?.id ?? "");
  }

  function takeKey(event: KeyboardEvent): void {
    const step = STEPS[event.key];
    if (event.isComposing || (!step && event.key !== "Enter")) return;
    event.preventDefault();
    // Choosing may close the list and move the focus. No other handler should then see this key.
    event.stopPropagation();
    const item = items[active];
    if (step) activate(options.wraps ? wrapped(active + step) : active + step, "nearest");
    else if (item) onChoose(item);
  }

  function wrapped(index: number): number {
    return (index + rows.length) % rows.length;
  }

  return {
    field,
    list,
    refresh() {
      const place = active;
      render();
      activate(place, "nearest");
    },
    focus() {
      field.focus({ preventScroll: true });
      activate(active, "center");
    },
  };
}

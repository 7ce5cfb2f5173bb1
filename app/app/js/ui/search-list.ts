/** A text field over a list that narrows as one types. The arrow keys move in it, and Enter chooses. */

import { clamp } from "../lib/clamp.ts";
import { type Child, h, setChildren } from "../lib/dom.ts";
import { drawIcons } from "../lib/icons.ts";
import { addStyleOnce } from "../lib/style.ts";
import style from "./search-list.css?inline";

export interface SearchListOptions<Item> {
  /** Names the list, and is part of its elements' ids. */
  name: string;
  placeholder: string;
  emptyText: string;
  /** The query comes trimmed and in lower case. */
  find(query: string): readonly Item[];
  renderRow(item: Item, query: string): Child[];
  /** What stands before an item's row: the heading of its group, say. */
  renderLead?(item: Item, previous: Item | undefined): Child[];
  /** The item that holds now. It is marked, and where it is shown the keys start from it. */
  isCurrent?(item: Item): boolean;
  onChoose(item: Item): void;
}

export interface SearchList {
  field: HTMLInputElement;
  list: HTMLElement;
  /** For when both stand on the page: takes the focus, and scrolls to the active row. */
  focus(): void;
  /** Asks for the items again, and leaves the active place where it is. */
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
    // The keys are the field's, so the focus stays there.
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
    // What is chosen may close the list and hand the focus on; the key is not for that place.
    event.stopPropagation();
    const item = items[active];
    if (step) activate(active + step, "nearest");
    else if (item) onChoose(item);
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

/** A field that drops down a list of options. Unlike those of a `<select>`, they can show pictures. */

import { button, type Child, h, setChildren } from "#js/lib/dom.ts";
import { moveFocus } from "#js/lib/focus.ts";
import { createPopover } from "#js/lib/popover.ts";

export interface PickerOptions {
  label: string;
  values: readonly string[];
  /** The value at the start. It need not be one of `values`. */
  current: string;
  renderOption(value: string): Child[];
  /** Runs at the start and after each pick. Defaults to `renderOption`. */
  renderTrigger?(value: string): Child[];
  /** The list is removed when this aborts. */
  signal: AbortSignal;
}

export interface Picker {
  el: HTMLElement;
  value(): string;
}

/** The class of every picker's list. */
export const PICKER_LIST = "account-picker__list";

export function makePicker(options: PickerOptions): Picker {
  const { label, values, renderOption, renderTrigger = renderOption } = options;
  let { current } = options;
  let items: HTMLElement[] = [];

  const id = `account-picker-${label.toLowerCase()}`;
  const trigger = button({
    class: "quib-field account-picker",
    role: "combobox",
    "aria-label": label,
    "aria-controls": id,
    onclick: () => (popover.isOpen() ? popover.close() : open()),
    onkeydown: onTriggerKey,
  });
  const list = h("div", {
    id,
    class: PICKER_LIST,
    role: "listbox",
    "aria-label": label,
    onkeydown: onListKey,
  });
  const popover = createPopover(list, {
    trigger,
    placement: { align: "left", variables: "--list", gap: 4 },
  });
  const matchWidth = new ResizeObserver(() => {
    list.style.width = `${trigger.getBoundingClientRect().width}px`;
    popover.place();
  });
  matchWidth.observe(trigger);
  options.signal.addEventListener("abort", () => {
    matchWidth.disconnect();
    popover.destroy();
  });
  showCurrent();

  function open(): void {
    items = values.map(item);
    list.replaceChildren(...items);
    // The list always opens downwards. The trigger's scroll margin makes room for it.
    trigger.scrollIntoView({ block: "nearest" });
    popover.open();
    const marked = items[Math.max(values.indexOf(current), 0)];
    marked?.setAttribute("tabindex", "0");
    marked?.focus();
  }

  function item(value: string): HTMLElement {
    return button(
      {
        class: "quib-menu-row",
        role: "option",
        tabindex: -1,
        "aria-selected": String(value === current),
        onmousedown(event) {
          event.preventDefault();
          pick(value);
        },
        // `detail` is 0 for a click that came from the keyboard.
        onclick: ({ detail }) => detail === 0 && pick(value),
      },
      ...renderOption(value),
    );
  }

  function pick(value: string): void {
    current = value;
    showCurrent();
    popover.close();
  }

  function showCurrent(): void {
    const caret = h("span", { class: "account-picker__caret", "aria-hidden": "true" }, "▾");
    setChildren(trigger, ...renderTrigger(current), caret);
  }

  function onTriggerKey(event: KeyboardEvent): void {
    if (event.key !== "ArrowDown" && event.key !== "ArrowUp") return;
    event.preventDefault();
    open();
  }

  function onListKey(event: KeyboardEvent): void {
    if (event.key === "Tab") popover.close();
    else moveFocus(event, items, "column");
  }

  return { el: trigger, value: () => current };
}

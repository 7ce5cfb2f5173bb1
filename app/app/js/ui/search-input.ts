/** A search field that can collapse to its icon. Its styles are in css/06-search-input.css. */

import { attempt } from "../lib/attempt.ts";
import { button, classes, h, stop } from "../lib/dom.ts";
import { drawIcons, icon } from "../lib/icons.ts";
import { required } from "../lib/required.ts";
import { named } from "./icon-btn.ts";
import { createSearchDropdown, type DropdownSection } from "./search-dropdown.ts";

export type { DropdownSection } from "./search-dropdown.ts";

export interface SearchInputOptions {
  placeholder?: string;
  /**
   * With "auto", a field that the user has expanded collapses again when it loses the focus while
   * empty. With "collapsed", it starts as its icon. With "expanded", it never collapses by itself.
   */
  initialMode?: "auto" | "expanded" | "collapsed";
  /** Called whenever the text changes, including through `setValue`. */
  onInput?(value: string): void;
  onClear?(): void;
  onEnter?(value: string): void;
  onFocus?(): void;
  onBlur?(): void;
  /** Returns the suggestions to show when the empty field gets the focus. */
  getDropdownItems?(): readonly DropdownSection[] | undefined;
  inputId?: string;
  inputTestId?: string;
  testId?: string;
  /** The tooltip. */
  title?: string;
}

export interface SearchInput {
  el: HTMLElement;
  input: HTMLInputElement;
  setCollapsed(collapsed: boolean): void;
  isCollapsed(): boolean;
  /** Sets the text and dispatches an input event, so `onInput` is called. */
  setValue(value: string | number | null | undefined): void;
  value(): string;
  focus(): void;
  openDropdown(): void;
  closeDropdown(): void;
  isDropdownOpen(): boolean;
  destroy(): void;
}

export function createSearchInput(
  host: Element | null,
  options: SearchInputOptions = {},
): SearchInput {
  required(host, "createSearchInput: host required");
  const { placeholder = "Search…", initialMode: mode = "auto", testId = "search" } = options;

  const input = h("input", {
    type: "text",
    id: options.inputId || null,
    placeholder,
    "aria-label": options.title || placeholder,
    autocomplete: "off",
    spellcheck: "false",
    "data-testid": options.inputTestId || null,
    oninput: tellInput,
    onkeydown: takeKey,
    onfocus: gainFocus,
    onblur: loseFocus,
  });
  const clearProps = { ...named("Clear Search"), tabindex: -1, onclick: clear };
  const el = h(
    "div",
    {
      class: classes("quib-search", mode === "collapsed" && "is-collapsed"),
      role: "search",
      "data-testid": testId || null,
      "data-tip": options.title || null,
      onclick: takeClick,
    },
    icon("search"),
    input,
    button({ class: "quib-search-clear quib-clear", ...clearProps }, icon("x")),
  );
  const { getDropdownItems } = options;
  const dropdown = getDropdownItems && createSearchDropdown(el, input, pick);
  host.append(el);
  drawIcons(el);

  // The state lives in the class, because an adaptive toolbar sets it too.
  function isCollapsed(): boolean {
    return el.classList.contains("is-collapsed");
  }

  function setCollapsed(collapsed: boolean): void {
    if (el.classList.toggle("is-collapsed", Boolean(collapsed))) input.blur();
  }

  function setValue(value: string | number | null | undefined): void {
    input.value = String(value ?? "");
    input.dispatchEvent(new Event("input", { bubbles: true }));
  }

  function tellInput(): void {
    if (el.classList.toggle("has-value", input.value !== "")) dropdown?.close();
    options.onInput?.(input.value);
  }

  function pick(value: string): void {
    setValue(value);
    input.focus();
  }

  function clear(event: MouseEvent): void {
    stop(event);
    setValue("");
    options.onClear?.();
    input.focus();
  }

  function takeClick(event: MouseEvent): void {
    if (!isCollapsed()) return;
    stop(event);
    expandForUser();
    input.focus();
  }

  function expandForUser(): void {
    el.dataset.autoExpanded = mode === "auto" ? "1" : "";
    setCollapsed(false);
  }

  function gainFocus(): void {
    if (isCollapsed()) expandForUser();
    options.onFocus?.();
    openDropdown();
  }

  function loseFocus(): void {
    options.onBlur?.();
    setTimeout(() => document.activeElement === input || dropdown?.close());
    if (input.value !== "" || el.dataset.autoExpanded !== "1") return;
    el.dataset.autoExpanded = "";
    setCollapsed(true);
  }

  function openDropdown(): void {
    if (input.value !== "") return;
    dropdown?.open(attempt(() => getDropdownItems?.(), "[search-input] getDropdownItems threw"));
  }

  function takeKey(event: KeyboardEvent): void {
    if (event.defaultPrevented || event.isComposing) return;
    if (event.key === "Escape") {
      event.preventDefault();
      stepBack();
    } else if (dropdown?.takeKey(event)) {
      event.preventDefault();
    } else if (event.key === "Enter") {
      options.onEnter?.(input.value);
    }
  }

  /**
   * Each Escape takes one step: it closes the suggestions, clears the text or collapses the field.
   */
  function stepBack(): void {
    if (dropdown?.isOpen()) {
      dropdown.close();
      return;
    }
    if (input.value !== "") {
      input.value = "";
      tellInput();
      options.onClear?.();
    } else if (mode !== "expanded") {
      setCollapsed(true);
    }
    input.blur();
  }

  return {
    el,
    input,
    setCollapsed,
    isCollapsed,
    setValue,
    value: () => input.value,
    focus() {
      setCollapsed(false);
      input.focus();
    },
    openDropdown,
    closeDropdown: () => dropdown?.close(),
    isDropdownOpen: () => dropdown?.isOpen() ?? false,
    destroy() {
      dropdown?.close();
      el.remove();
    },
  };
}

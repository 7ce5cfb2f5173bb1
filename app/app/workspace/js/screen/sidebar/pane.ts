/** What the panes of the sidebar are made of. */

import { button, type Child, h, type Props, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { closeAllDropdowns, DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import { fmtCompact } from "../../model/formats.ts";
import { SORT_DEFAULT, SORT_OPTIONS, type SortMode } from "../../model/sorting.ts";
import type { Total } from "../../model/totals.ts";

const SEARCH_PAUSE_MS = 80;
const FEEDBACK_MS = 3000;

export interface PanelOptions {
  onOpen?(): void;
  onClose?(): void;
}

export function paneHeader(title: string, ...tools: Child[]): HTMLElement {
  const name = h("h2", { class: "quib-caption quib-cut" }, title);
  return h("header", { class: "pane-header" }, name, ...tools);
}

/** Returns the total and the number of rows, for the end of a row. */
export function figures({ total, count }: Total): HTMLElement {
  const amount = h("span", { class: total < 0 ? "negative" : "positive" }, fmtCompact(total));
  return h("span", { class: "pane-figures" }, amount, ` (${count})`);
}

/** Returns a button with a glyph. Its title is also its name. */
export function tool(id: string, glyph: string, title: string, props = {}): HTMLButtonElement {
  const look = { id, class: "quib-icon-btn", title, "aria-label": title };
  return button({ ...look, ...props }, icon(glyph));
}

export function setTitle(control: HTMLElement, title: string): void {
  control.title = title;
  control.ariaLabel = title;
}

/** Marks a row of the overflow menu as on or off, and names what a press does. */
export function setToggle(row: HTMLElement, isOn: boolean, title: string): void {
  row.classList.toggle("active", isOn);
  row.title = title;
  const label = row.querySelector(".ctrl-overflow-label");
  if (label) label.textContent = title;
}

/** Opens or closes a part of a pane. Returns whether it is open now. */
export function togglePanel(
  panel: HTMLElement,
  btn: HTMLElement,
  { onOpen, onClose }: PanelOptions = {},
): boolean {
  const isOpen = panel.classList.toggle("open");
  btn.classList.toggle("active", isOpen);
  btn.ariaExpanded = String(isOpen);
  if (isOpen) onOpen?.();
  else onClose?.();
  return isOpen;
}

/** Opens or closes a pane's search. Closing it ends the search. */
export function togglePaneSearch(
  wrap: HTMLElement,
  btn: HTMLElement,
  input: HTMLInputElement,
  setSearch: (text: string) => void,
): void {
  const isOpen = togglePanel(wrap, btn, {
    onOpen: () => input.focus(),
    onClose() {
      input.value = "";
      setSearch("");
    },
  });
  setTitle(btn, isOpen ? "Close search" : (input.ariaLabel ?? ""));
}

/** Makes Escape press the button that opened the panel, and returns the focus to it. */
export function closeOnEscape(panel: HTMLElement, btn: HTMLElement): void {
  panel.addEventListener("keydown", (event) => {
    if (event.key !== "Escape" || event.isComposing) return;
    event.preventDefault();
    btn.focus();
    btn.click();
  });
}

/** Fills a sort panel. Both panels have the same buttons, and differ in what these call. */
export function _renderSortPanel(
  panel: HTMLElement,
  activeMode: SortMode,
  setFn: "setCatSort" | "setTagSort",
): void {
  const choice = (mode: SortMode, title: string, props: Props, label: string) => {
    return button({ title, "data-key": mode, ...press(setFn, mode), ...props }, label);
  };
  const options = SORT_OPTIONS.map(({ mode, label, title }) => {
    const isActive = mode === activeMode;
    const look = { class: isActive && "active", "aria-pressed": String(isActive) };
    return choice(mode, title, look, label);
  });
  const isDefault = activeMode === SORT_DEFAULT;
  const reset = { class: "quib-clear", "aria-label": "Reset sort", hidden: isDefault };
  keepingFocus(panel, () =>
    setChildren(
      panel,
      h("div", { class: "quib-segments", role: "group", "aria-label": "Sort by" }, ...options),
      choice(SORT_DEFAULT, "Reset sort", reset, "✕"),
    ),
  );
}

/** Reports the text after a short pause in typing. */
export function paneSearch(id: string, label: string, onText: (text: string) => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return h("input", {
    id,
    type: "text",
    placeholder: `${label}…`,
    "aria-label": label,
    autocomplete: "off",
    spellcheck: "false",
    oninput: ({ currentTarget }) => {
      clearTimeout(timer);
      timer = setTimeout(() => onText((currentTarget as HTMLInputElement).value), SEARCH_PAUSE_MS);
    },
  });
}

/** A line that tells what was done, and is emptied after a few seconds. */
export function createFeedback(id: string) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const el = h("p", { id, class: "bulk-feedback", role: "status" });
  const clear = () => {
    clearTimeout(timer);
    el.textContent = "";
  };
  const show = (text: string) => {
    clear();
    el.textContent = text;
    timer = setTimeout(clear, FEEDBACK_MS);
  };
  return { el, show, clear };
}

export interface Overflow {
  wrapEl: HTMLElement;
  btnEl: HTMLElement;
  panelEl: HTMLElement;
}

/** The further controls of a pane, as rows with their names. A press on one closes the menu. */
export function createOverflow(
  id: "catOverflow" | "tagOverflow",
  title: string,
  ...rows: HTMLButtonElement[]
): Overflow {
  const btnEl = tool(`${id}Btn`, "more-horizontal", title);
  const onclick = () => closeAllDropdowns();
  const panelEl = h("div", { id: `${id}Panel`, class: "pane-menu", onclick }, ...rows);
  const wrapEl = h("div", { id: `${id}Wrap`, class: "pane-overflow" }, btnEl, panelEl);
  return { wrapEl, btnEl, panelEl };
}

export function wireOverflow(overflow: Overflow): void {
  const onOpen = () => drawIcons(overflow.panelEl);
  DropdownButton({ ...overflow, align: "right", onOpen });
}

export function overflowRow(glyph: string, label: string, props: Props): HTMLButtonElement {
  const name = h("span", { class: "ctrl-overflow-label" }, label);
  return button({ class: "quib-menu-row", ...props }, icon(glyph), name);
}

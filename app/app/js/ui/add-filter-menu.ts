/** The menu that adds filter conditions. It lists the dimensions, then shows a picker for one. */

import { attempt } from "../lib/attempt.ts";
import { button, h, type Props, setChildren } from "../lib/dom.ts";
import { drawIcons, icon } from "../lib/icons.ts";
import { createPopover } from "../lib/popover.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { alphabetical } from "../lib/text.ts";
import type { FilterState } from "../table/filter-state.ts";
import { type CategoryBranch, dimLabel } from "../table/predicates.ts";
import style from "./add-filter-menu.css?inline";
import { createPicker, pickerForDim } from "./filter-pickers.ts";
import { iconBtn } from "./icon-btn.ts";

/** A section that the caller renders. Its controls apply their own changes. */
export interface InlineSection {
  id: string;
  label: string;
  icon?: string;
  /**
   * Called once while the menu is being built, even though the section starts closed. If it
   * throws, the error is logged and the section keeps its row.
   */
  body?(container: HTMLElement): void;
}

export interface AddFilterMenuOptions {
  /**
   * The dimensions are listed as they are when the menu opens. Later changes do not alter the
   * rows.
   */
  filterState: FilterState;
  /** If not empty, `catTree` overrides a dimension's `tree`, and `allTags` its tag `options`. */
  catTree?: readonly CategoryBranch[];
  allTags?: Iterable<string>;
  inlineSections?: readonly InlineSection[];
  /** Called once when the menu closes, for any reason. */
  onClose?(): void;
}

export interface AddFilterMenu {
  el: HTMLElement;
  close(): void;
}

/**
 * Panel widths in pixels, by the view's kind. A kind that is not listed here, such as "text", gets
 * `PICKER_W`.
 */
const PANEL_W: Record<string, number> = { list: 210, tag: 200, amount: 200 };
const PICKER_W = 240;

/**
 * Opens the menu. A press on the anchor does not close it; the anchor's own listener must do that.
 */
export function openAddFilterMenu(
  anchor: HTMLElement | null,
  options: AddFilterMenuOptions,
): AddFilterMenu {
  required(anchor, "openAddFilterMenu: anchor required");
  // The `?.` lets a call without options fail with this message instead of an error about reading
  // a property.
  required(options?.filterState, "openAddFilterMenu: filterState required");
  addStyleOnce("quib-add-filter-menu-v1", style);
  const { filterState, catTree, inlineSections = [], onClose } = options;
  // Copied to an array because some iterables can be read only once, while every visit to a picker
  // needs the tags again.
  const allTags = [...(options.allTags ?? [])];

  const dims = Object.entries(filterState.getDims()).filter(([, dim]) => !dim.hidden);
  // Sorted by the label that the user sees, not by the dimension's name.
  const dimRows = alphabetical(dims, (entry) => dimLabel(...entry)).map(([name, dim]) => {
    const row = menuRow(dimLabel(name, dim), dim.icon, { "data-dim": name });
    row.addEventListener("click", () => showPicker(name, row));
    return row;
  });
  // A section gives two siblings, its row and its body, hence `flatMap`. The divider appears only
  // if there are sections above it.
  const listView = h(
    "div",
    { class: "afm-view" },
    ...inlineSections.flatMap(inlineSection),
    inlineSections.length > 0 && h("div", { class: "afm-divider" }),
    ...dimRows,
  );
  const pickerView = h("div", { class: "afm-view" });
  const props = { class: "afm-popup", role: "dialog", "aria-label": "Add Filter" };
  const el = h("div", props, listView, pickerView);
  const popover = createPopover(el, {
    trigger: anchor,
    placement: { align: "right", variables: "--afm" },
    onClose,
  });
  // `show` uses `popover`, so it cannot run before the popover has been created.
  show(listView, "list");
  popover.open();

  // Switches between the two views, which both stay in the panel. Placing comes last because the
  // width and the content have just changed.
  function show(view: HTMLElement, kind: string): void {
    for (const each of [listView, pickerView]) each.classList.toggle("is-active", each === view);
    el.style.setProperty("--panel-w", `${PANEL_W[kind] ?? PICKER_W}px`);
    drawIcons(view, 2);
    popover.place();
  }

  // Builds a new picker and operator on each visit, so nothing chosen earlier is carried over.
  // `row` is kept so that the back button can return the focus to it.
  function showPicker(name: string, row: HTMLElement): void {
    // Looked up again on the click, so a dimension that has gone since the menu opened does
    // nothing.
    const dim = filterState.getDim(name);
    if (!dim) return;
    const kind = pickerForDim(dim);
    const picker = createPicker({ name, dim, catTree, allTags });
    const operator = operatorToggle();
    const back = iconBtn("chevron-left", "Back to Filter Types", () => {
      show(listView, "list");
      row.focus();
    });
    back.classList.add("afm-picker-back");

    // If the picker returns no conditions, the menu stays open and the user can complete the
    // entry, as with "between" and only one amount. One choice can also add several conditions,
    // such as one for categories and one for subcategories.
    function apply(): void {
      const conditions = picker.conditions(operator.isNegated());
      if (!conditions) return;
      for (const condition of conditions) filterState.add(condition);
      popover.close();
    }

    /** Enter applies the choice, as in a form, so the user need not tab past a long list. */
    function applyOnEnter(event: KeyboardEvent): void {
      const { key, target } = event;
      // Enter in a text input is left to the picker, where it can confirm a word. A button is not
      // an input, so Enter still presses it.
      if (key !== "Enter" || !(target instanceof HTMLInputElement) || target.type === "text")
        return;
      // Otherwise the same key press would activate the button that gets the focus back.
      event.preventDefault();
      apply();
    }

    const title = h("span", { class: "afm-picker-title quib-cut" }, dimLabel(name, dim));
    // Replaces the previous picker. For amounts the toggle is not shown, so it stays at "is" and
    // `isNegated` returns false.
    setChildren(
      pickerView,
      h("div", { class: "afm-picker-hdr" }, back, title, kind !== "amount" && operator.el),
      h("div", { class: "afm-picker-body", onkeydown: applyOnEnter }, ...picker.body),
      footer(kind === "text" ? "Enter or comma to add" : "", apply),
    );
    show(pickerView, kind);
    // Focusing comes after `show`, because an element that is not displayed cannot take the focus.
    // A picker without a field of its own gives it to the back button.
    (picker.field ?? back).focus();
  }

  return { el, close: popover.close };
}

function menuRow(label: string, glyph: string | undefined, props: Props): HTMLButtonElement {
  return button(
    { class: "afm-row quib-menu-row", ...props },
    glyph ? icon(glyph) : null,
    h("span", { class: "afm-row__label quib-cut" }, label),
    h("span", { class: "afm-row__chev" }, icon("chevron-right")),
  );
}

function inlineSection(section: InlineSection): HTMLElement[] {
  const body = h("div", { class: "afm-inline-body" });
  const row = menuRow(section.label, section.icon, { "aria-expanded": "false" });
  row.addEventListener("click", () => {
    // `toggle` returns the new state, which keeps the row, the body and `aria-expanded` in step.
    const isOpen = row.classList.toggle("is-open");
    body.classList.toggle("is-open", isOpen);
    row.ariaExpanded = String(isOpen);
  });
  // An error stops here, so the other sections and the dimensions are still listed.
  attempt(() => section.body?.(body), "[afm] inline body error");
  return [row, body];
}

function operatorToggle(): { el: HTMLElement; isNegated(): boolean } {
  const buttons = ["is", "is not"].map((label, index) =>
    button({ class: "afm-op-btn", onclick: () => choose(index) }, label),
  );
  let chosen = 0;
  // Must follow the declaration of `chosen`, which `choose` assigns. It also marks "is" as pressed
  // from the start.
  choose(chosen);

  function choose(index: number): void {
    chosen = index;
    buttons.forEach((each, position) => {
      each.ariaPressed = String(each.classList.toggle("is-active", position === index));
    });
  }

  const el = h("div", { class: "afm-op-toggle quib-segments" }, ...buttons);
  // Position 1 in `buttons` is "is not", so the order of the labels matters here.
  return { el, isNegated: () => chosen === 1 };
}

function footer(hint: string, onclick: () => void): HTMLElement {
  const apply = button({ class: "afm-apply quib-btn quib-btn--primary", onclick }, "Apply");
  return h("div", { class: "afm-footer" }, apply, h("span", { class: "afm-hint" }, hint));
}

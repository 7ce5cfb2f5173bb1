/** A button with a list that shows and hides a table's columns, and remembers the choice. */

import { button, h, setChildren } from "../lib/dom.ts";
import { moveFocus } from "../lib/focus.ts";
import { drawIcons, type IconSource, icon, renderIcon } from "../lib/icons.ts";
import { createPopover } from "../lib/popover.ts";
import { readMapPref, writeJsonPref } from "../lib/prefs.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { iconBtn } from "../ui/icon-btn.ts";
import style from "./column-picker.css?inline";
import type { ColumnInfo, TableView } from "./table-view.ts";

/**
 * The picker uses only these members, so it does not depend on the table's row type.
 */
type View = Pick<
  TableView<unknown>,
  "el" | "getColumns" | "setColumnVisibility" | "getColumnVisibility"
>;

export interface ColumnPickerOptions {
  view: View;
  /** The button's text, or its accessible name if it has an icon. */
  label?: string;
  /**
   * Without a key, toggles still work but are not written.
   */
  storageKey?: string | null;
  icon?: IconSource;
  /** The button's tooltip. Defaults to the label. */
  title?: string;
  /** Uses the round icon button, without a caret. This requires `icon`. */
  chromeless?: boolean;
  /** Makes a click on a header cell open the list there. Sorting then needs `sortModifier` held. */
  autoOpenOnHeaderClick?: boolean;
  /**
   * Defaults to Alt. "meta" accepts Ctrl as well.
   */
  sortModifier?: "alt" | "meta" | "shift";
}

export interface ColumnPicker {
  el: HTMLElement;
  open(): void;
  openAt(anchor?: Element | null): void;
  close(): void;
  destroy(): void;
}

const CAPTION = "Show columns";

export function createColumnPicker(
  host: Element | null,
  options: ColumnPickerOptions,
): ColumnPicker {
  required(host, "createColumnPicker: host element required");
  required(options?.view, "createColumnPicker: view required");
  addStyleOnce("tv-column-picker-styles-v2", style);
  const { view, storageKey } = options;

  const trigger = createTrigger(options);
  const el = h("div", { class: "tv-cp-root" }, trigger);
  const popup = h("div", { class: "tv-cp-popup", role: "menu", "aria-label": CAPTION });
  const popover = createPopover(popup, {
    trigger,
    home: el,
    placement: { align: "left", variables: "--cp", gap: 4, margins: [4, 8] },
    onOpen: renderRows,
  });
  // The table can outlive the picker, so the listener on it needs a way to be removed.
  const listening = new AbortController();

  restoreVisibility(view, storageKey);
  trigger.addEventListener("click", () => popover.toggle(trigger));
  popup.addEventListener("keydown", (event) => {
    // The buttons are looked up at each key press, because every opening replaces the rows.
    moveFocus(event, [...popup.querySelectorAll("button")], "column");
  });
  if (options.autoOpenOnHeaderClick) {
    // Capturing lets the picker see the click before the header cell does, and so keep it from
    // sorting.
    view.el.addEventListener("click", openAtHeader, { capture: true, signal: listening.signal });
  }
  host.append(el);
  drawIcons(el);

  // Runs at each opening, so the list also reflects changes made through the view in the meantime.
  // Columns that cannot be hidden get no row.
  function renderRows(): void {
    const caption = h(
      "div",
      { class: "tv-cp-section quib-caption", "aria-hidden": "true" },
      CAPTION,
    );
    const hideable = view.getColumns().filter((column) => column.hideable);
    setChildren(popup, caption, ...hideable.map((column) => columnRow(column, setVisible)));
    drawIcons(popup);
  }

  // The view changes first, because the stored map is read back from it. The map covers all
  // columns it reports, not just the toggled one: hiding b stores a and c too.
  function setVisible(key: string, visible: boolean): void {
    view.setColumnVisibility(key, visible);
    if (storageKey) writeJsonPref(storageKey, view.getColumnVisibility());
  }

  function openAtHeader(event: MouseEvent): void {
    const { target } = event;
    // Resize handles and inputs in a header, such as a box that selects all rows, keep their own
    // clicks.
    if (!(target instanceof Element) || target.closest(".tv-col-resize, input")) return;
    const cell = target.closest(".tv-th");
    // A click outside a header cell gives undefined here, which also differs from `view.el`. The
    // comparison rules out headers of a table nested in this one, too.
    if (cell?.closest(".tv-root") !== view.el || isHeld(options.sortModifier, event)) return;
    event.stopImmediatePropagation();
    event.preventDefault();
    popover.toggle(cell);
  }

  return {
    el,
    // Drops any argument, so that an event handed over by a caller cannot become the anchor.
    open: () => popover.open(),
    openAt: popover.open,
    close: popover.close,
    destroy() {
      listening.abort();
      // Nothing here appends the popup to `el`, so removing `el` alone need not take the popup
      // away.
      popover.destroy();
      el.remove();
    },
  };
}

function createTrigger(options: ColumnPickerOptions): HTMLButtonElement {
  const { label = "Columns", title, icon: glyph } = options;
  const trigger = bareTrigger(label, glyph, options.chromeless);
  trigger.ariaHasPopup = "menu";
  // An empty label leaves the attribute out. The default applies only if the label is undefined.
  trigger.ariaLabel = label || null;
  if (title || label) trigger.dataset.tip = title || label;
  return trigger;
}

/**
 * Picks one of three forms: text alone, the bare icon button, or icon with caret. Without an icon
 * the first return wins, so `chromeless` has no effect then.
 */
function bareTrigger(label: string, glyph?: IconSource, chromeless?: boolean): HTMLButtonElement {
  if (!glyph) return button({ class: "tv-cp-trigger quib-btn" }, label);
  const slot = renderIcon(h("span", { class: "tv-cp-icon" }), glyph);
  // Takes the drawn icon out of its slot, or uses the slot itself if that is empty.
  if (chromeless) return iconBtn((own) => own.append(slot.firstChild ?? slot), label);
  const caret = h("span", { class: "tv-cp-caret" }, icon("chevron-down"));
  return button({ class: "tv-cp-trigger is-icon" }, slot, caret);
}

/**
 * The row and its mark carry the same state and must change together. A click updates them in
 * place instead of rendering the list again, so the clicked button stays in the document and can
 * keep the focus.
 */
function columnRow(column: ColumnInfo, onToggle: (key: string, visible: boolean) => void): Node {
  const state = { "aria-checked": String(!column.hidden) };
  const mark = h(
    "span",
    { class: "quib-menu-check", "aria-hidden": "true", ...state },
    icon("check"),
  );
  const row = button(
    { class: "tv-cp-row quib-menu-row", role: "menuitemcheckbox", ...state },
    mark,
    column.icon && renderIcon(h("span", { class: "tv-cp-row-icon" }), column.icon),
    h("span", { class: "quib-cut" }, column.label),
  );
  row.addEventListener("click", () => {
    // The mark holds the current state, whereas `column` is as old as the rendering. For a hidden
    // c, the first click reads "false" and shows it, and the second reads "true" and hides it.
    const visible = mark.ariaChecked !== "true";
    for (const marked of [row, mark]) marked.ariaChecked = String(visible);
    onToggle(column.key, visible);
  });
  return row;
}

/**
 * Goes through the view's columns, so stored keys that the view lacks are skipped, and columns
 * without an entry keep their configured state. It calls the view directly, so restoring writes
 * nothing back.
 */
function restoreVisibility(view: View, storageKey: string | null | undefined): void {
  const stored = readMapPref(storageKey);
  for (const { key } of view.getColumns()) {
    const visible = stored.get(key);
    // The type is tested rather than the truth, since a stored false has to hide the column.
    if (typeof visible === "boolean") view.setColumnVisibility(key, visible);
  }
}

/**
 * An undefined modifier ends at the last case, which makes Alt the default.
 */
function isHeld(modifier: ColumnPickerOptions["sortModifier"], event: MouseEvent): boolean {
  if (modifier === "meta") return event.metaKey || event.ctrlKey;
  return modifier === "shift" ? event.shiftKey : event.altKey;
}

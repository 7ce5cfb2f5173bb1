/** The undo and redo buttons, with the histories under them. */

import { button, h, setChildren } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { _redoStack, _undoStack } from "../../actions/history.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import type { HistoryEntry } from "../../model/history.ts";

/**
 * Entry types without an icon of their own fall back to the menu's glyph in `item`.
 */
const ICONS = new Map(
  Object.entries({
    IMPORT_CSV: "file-up",
    FIT_COLUMNS: "columns-3",
    TOGGLE_COLUMN: "eye",
    BULK_TAG: "tag",
    REMOVE_TAG: "tag",
    BULK_CAT: "folder",
    ADD_FILTER: "filter",
  }),
);

const undo = historyMenu("Undo", _undoStack, "undoToIndex", "undo-2");
const redo = historyMenu("Redo", _redoStack, "redoToIndex", "redo-2");

/** For the toolbar. */
export const undoDropdown = undo.wrapEl;
export const redoDropdown = redo.wrapEl;

export function wireHistoryMenus(): void {
  undo.wire();
  redo.wire();
}

export function updateUndoRedoMenu(): void {
  undo.draw();
  redo.draw();
}

function historyMenu(
  name: "Undo" | "Redo",
  stack: readonly HistoryEntry[],
  action: "undoToIndex" | "redoToIndex",
  glyph: string,
) {
  // The lowercase name goes into the panel and wrapper ids, while the button keeps the capital:
  // `undoPanel`, but `voptUndo`.
  const id = name.toLowerCase();
  const btnEl = button({ id: `vopt${name}`, class: "toolbar-icon-btn" }, icon(glyph));
  const panelEl = h("div", { id: `${id}Panel`, class: "history-panel" });
  const wrapEl = h("div", { id: `${id}Dropdown` }, btnEl, panelEl);

  // Undefined until `wire` runs. `draw` reads it with `?.`, so a draw before that sets up the
  // button and leaves the panel empty.
  let dropdown: DropdownButton | undefined;

  function wire(): void {
    dropdown = DropdownButton({ wrapEl, btnEl, panelEl, onOpen: draw });
    draw();
  }

  function draw(): void {
    // The stack is the shared array itself and its newest entry is last, so each draw sees the
    // present history without being handed anything.
    const newest = stack.at(-1);
    const title = newest ? `${name}: ${newest.description}` : name;
    btnEl.classList.toggle("disabled", !newest);
    // Unlike the `disabled` property, `aria-disabled` leaves the button focusable and does not
    // itself block presses.
    btnEl.ariaDisabled = String(!newest);
    btnEl.title = title;
    btnEl.ariaLabel = title;
    // This comes before the `isOpen` check, so a history that has just run out is closed first and
    // its panel then drawn empty.
    if (!newest) dropdown?.close();
    // The history is long after some months, so it is only drawn while it can be seen.
    const shown = dropdown?.isOpen() ? stack : [];
    const heading = shown.length > 0 && h("h2", { class: "quib-caption" }, `${name} history`);
    // Rows are built before they are reversed, so each keeps its index in the stack while the
    // newest stands on top. For a stack of a, b the panel lists b with index 1, then a with index
    // 0.
    setChildren(panelEl, heading, ...shown.map(item).reverse());
    drawIcons(panelEl);
  }

  function item({ type, description }: HistoryEntry, index: number): HTMLElement {
    return button(
      { class: "quib-menu-row", title: description, ...press(action, index) },
      icon(ICONS.get(type) ?? glyph),
      h("span", { class: "quib-cut" }, description),
    );
  }

  return { wrapEl, wire, draw };
}

/** Picks categories or tags from a list that can be searched. */

import { h } from "#js/lib/dom.ts";
import { controlsOf, tabStops } from "#js/lib/focus.ts";
import { icon } from "#js/lib/icons.ts";
import { tagsOf } from "#js/row-fields.ts";
import { categoryOfKey } from "../../model/conditions.ts";
import { state } from "../../state/state.ts";
import { drawCategoryList, drawList, listItem } from "../category-list.ts";
import type { ConditionField } from "./fields.ts";
import { type Picker, showHint } from "./picker.ts";

/**
 * Set by show() and read by condition(), which has no other way to tell whether the ticked keys
 * are categories or tags.
 */
let field: ConditionField | undefined;

/** The keys of the ticked items, in the order in which they were ticked. */
const _tblPanelSel = new Set<string>();

const tblPanelSearch = h("input", {
  id: "tblPanelSearch",
  type: "text",
  autocomplete: "off",
  oninput: () => _filterTblPanelList(tblPanelSearch.value),
  onkeydown: enterList,
});
const tblPanelList = h("div", { id: "tblPanelList", role: "group" });

export const listPicker: Picker = {
  el: h("div", {}, h("div", { class: "quib-field" }, icon("search"), tblPanelSearch), tblPanelList),
  show(wanted) {
    field = wanted;
    // The list is built anew each time, which removes old ticks and shows items that a search had
    // hidden. clear() empties only the keys and the search text.
    if (field === "category") drawCategories();
    else drawTags();
    const placeholder = field === "category" ? "Search categories…" : "Search tags…";
    Object.assign(tblPanelSearch, { placeholder, ariaLabel: placeholder });
    tblPanelList.scrollTop = 0;
    tblPanelSearch.focus();
  },
  condition(op) {
    // A set keeps the order of insertion, so an item that is unticked and ticked again moves to
    // the end.
    const keys = [..._tblPanelSel];
    if (keys.length === 0) return undefined;
    // The key of a category is turned back into its value, while the key of a tag is the tag
    // itself.
    return field === "category"
      ? { field, op, values: keys.map(categoryOfKey) }
      : { field: "tag", op, values: keys };
  },
  clear() {
    _tblPanelSel.clear();
    tblPanelSearch.value = "";
  },
};

/** Ticks a category or tag, or takes the tick away. */
export function _tblPanelItemClick(item: HTMLElement): void {
  const { key = "" } = item.dataset;
  // delete() returns true if the key was there. So a ticked item is removed here and isChosen is
  // false; otherwise it is true and the key is added.
  const isChosen = !_tblPanelSel.delete(key);
  if (isChosen) _tblPanelSel.add(key);
  item.classList.toggle("selected", isChosen);
  // The checkbox is set from the result, so it agrees with the set whatever part of the item was
  // pressed.
  for (const box of item.querySelectorAll("input")) box.checked = isChosen;
  showHint(_tblPanelSel.size > 0 ? `${_tblPanelSel.size} selected` : "");
}

/** Hides the categories or tags that do not contain the text. */
export function _filterTblPanelList(query: string): void {
  const wanted = query.toLowerCase();
  // Items are hidden rather than removed, so what was ticked before a search still counts. An
  // empty query is contained in every text and shows them all.
  for (const item of tblPanelList.querySelectorAll<HTMLElement>("[data-key]")) {
    item.hidden = !item.textContent.toLowerCase().includes(wanted);
  }
  const boxes = controlsOf(tblPanelList);
  const first = boxes.find((box) => box.checkVisibility());
  // Just the first visible box can be reached with Tab, so that Tab does not stop at each one.
  // This has to follow the hiding above, or the box chosen might be out of sight.
  for (const box of boxes) box.tabIndex = box === first ? 0 : -1;
}

/** Returns every tag of the loaded rows, in the order of their character codes. */
export function allTags(): string[] {
  // sort() without a comparison puts capitals first, so "Z" comes before "a".
  return [...new Set(state.ALL_DATA.flatMap(tagsOf))].sort();
}

function drawCategories(): void {
  drawCategoryList(tblPanelList, {
    hasBoxes: true,
    onChoose: (_cat, _sub, item) => _tblPanelItemClick(item),
  });
}

function drawTags(): void {
  const items = allTags().map((tag) =>
    listItem({ key: tag, label: `#${tag}`, hasBox: true, onChoose: _tblPanelItemClick }),
  );
  const none = h("p", { class: "tbl-flt-none" }, "No tags found");
  drawList(tblPanelList, ...(items.length > 0 ? items : [none]));
}

function enterList(event: KeyboardEvent): void {
  if (event.key !== "ArrowDown") return;
  event.preventDefault();
  // Goes to the first box that the search has left. If there is none, the focus stays in the
  // search field.
  tabStops(tblPanelList)[0]?.focus();
}

/** The tag cloud: the tags of the shown rows, each of which is a filter. */

import { button, classes, h } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { setTagSearch } from "../../actions/tags.ts";
import { fillInSteps } from "../../kit/long-list.ts";
import { press } from "../../kit/press.ts";
import { keepTabStop, wireRowKeys } from "../../kit/row-keys.ts";
import { type NamedTotal, sortTotals } from "../../model/sorting.ts";
import { totalsOf } from "../../model/totals.ts";
import { state } from "../../state/state.ts";
import { bulkTagPopup, tagAddBtn } from "./bulk-tags.ts";
import {
  _renderSortPanel,
  closeOnEscape,
  createOverflow,
  figures,
  overflowRow,
  paneHeader,
  paneSearch,
  setToggle,
  togglePanel,
  togglePaneSearch,
  tool,
  wireOverflow,
} from "./pane.ts";

/** See `.tag-row` in sidebar.css. */
const ROW_HEIGHT = 24;
const USED_ONLY = "Show only tags in results";

/**
 * `setTagSearch` gets the text only after the typing pause, so the cloud is not redrawn for each
 * key.
 */
const tagSearchInput = paneSearch("tagSearchInput", "Search tags", setTagSearch);
const tagSearchWrap = h("div", { id: "tagSearchWrap", class: "quib-field" }, tagSearchInput);
const tagFilterBtn = tool("tagFilterBtn", "search", "Search tags", {
  "aria-expanded": "false",
  ...press("toggleTagSearch"),
});
const tagSortPanel = h("div", { id: "tagSortPanel", class: "pane-sort" });
const tagSortBtn = tool("tagSortBtn", "arrow-down-up", "Sort tags", {
  "aria-expanded": "false",
  ...press("toggleTagSort"),
});
const tagClearBtn = tool("tagClearBtn", "x", "Clear the tag filter", {
  hidden: true,
  ...press("clearTagFilter"),
});
/**
 * This row and the next start without a label. `renderTagCloud` names them through `setToggle`,
 * since the words depend on the state.
 */
const tagUsedBtn = overflowRow("list-filter", "", { id: "tagUsedBtn", ...press("toggleTagUsed") });
const tagUntagBtn = overflowRow("tag", "", { id: "tagUntagBtn", ...press("toggleUntagMode") });
const overflow = createOverflow("tagOverflow", "More for tags", tagUntagBtn, tagUsedBtn);
const tagCloud = h("div", { id: "tagCloud", role: "group", "aria-label": "Tags" });

export const tagPane = h(
  "section",
  { id: "tagPane", class: "sidebar-pane" },
  paneHeader("Tags", tagClearBtn, tagFilterBtn, tagSortBtn, tagAddBtn, overflow.wrapEl),
  tagSearchWrap,
  tagSortPanel,
  bulkTagPopup,
  tagCloud,
);

/**
 * Escape presses the button that opened the panel, so closing by key takes the same path as
 * closing by pointer, and ends the search too.
 */
export function wireTags(): void {
  wireRowKeys(tagCloud);
  wireOverflow(overflow);
  closeOnEscape(tagSearchWrap, tagFilterBtn);
  closeOnEscape(tagSortPanel, tagSortBtn);
}

export function toggleTagSearch(): void {
  togglePaneSearch(tagSearchWrap, tagFilterBtn, tagSearchInput, setTagSearch);
}

/**
 * The sort panel is filled when it opens. While it stays open, `renderTagCloud` redraws it, so the
 * pressed button follows the mode.
 */
export function toggleTagSort(): void {
  togglePanel(tagSortPanel, tagSortBtn, { onOpen: drawSortPanel });
}

function drawSortPanel(): void {
  _renderSortPanel(tagSortPanel, state.tagSortMode, "setTagSort");
}

/**
 * Redraws the cloud from `state`: takes the names, filters them by the search, adds the totals,
 * sorts, and fills the list in steps. It must run again after a change to the rows, the tag
 * filter, the search, the sort mode or either switch.
 */
export function renderTagCloud(): void {
  const { tags } = totalsOf(state.filtered);
  const search = state.tagSearch.toLowerCase();
  // The names come from the shown rows, or from all rows if unused tags are wanted too. The
  // figures come from the shown rows in both cases.
  const names = (state.tagShowUsedOnly ? tags : totalsOf(state.ALL_DATA).tags).keys();
  // A tag that no shown row has is missing from `tags`, so spreading undefined leaves its count
  // and total at 0. An empty search is part of each name and keeps them all.
  const found = [...names]
    .filter((label) => label.toLowerCase().includes(search))
    .map((label) => ({ label, count: 0, total: 0, ...tags.get(label) }));
  // The rows are replaced, so the focus would be lost without this wrapper.
  keepingFocus(tagCloud, () =>
    fillInSteps(tagCloud, sortTotals(found, state.tagSortMode, "by name"), tagRow, {
      element: tagCloud,
      rowHeight: ROW_HEIGHT,
    }),
  );
  // Rows are built with `tabindex` -1. One of them has to become the stop for Tab, or the keyboard
  // could not get into the list.
  keepTabStop(tagCloud);
  if (tagSortPanel.classList.contains("open")) drawSortPanel();
  const { tagShowUsedOnly, untagMode, filterState } = state;
  setToggle(tagUsedBtn, tagShowUsedOnly, tagShowUsedOnly ? "Show all tags" : USED_ONLY);
  setToggle(tagUntagBtn, untagMode, untagMode ? "Stop removing tags" : "Remove tags");
  tagClearBtn.hidden = filterState.tags.size === 0;
}

/**
 * The remove button is there only in untag mode and for a used tag, since an unused one has no
 * shown row to be removed from. `data-key` holds the tag, so a row can be told apart after a
 * redraw.
 */
function tagRow({ label, ...total }: NamedTotal): HTMLElement {
  const isActive = state.filterState.tags.has(label);
  const isUsed = total.count > 0;
  const remove = { class: "tag-remove", tabindex: -1, "aria-label": `Remove ${label}` };
  return h(
    "div",
    {
      class: classes("tag-row", isActive && "active", !isUsed && "dimmed"),
      "data-key": label,
    },
    state.untagMode && isUsed && button({ ...remove, ...press("removeTag", label) }, "×"),
    button(
      {
        class: "tag-pick",
        tabindex: -1,
        "aria-pressed": String(isActive),
        ...press("toggleTag", label),
      },
      h("span", { class: "tag-label quib-cut", title: label }, label),
      figures(total),
    ),
  );
}

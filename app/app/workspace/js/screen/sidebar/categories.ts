/** The category tree, which is a report of the shown rows and a filter at once. */

import type { CategoryTreeNode, SelectableSubcategory } from "#js/classify/category-tree.ts";
import { button, type Child, classes, h, type Props, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { isAnyCatExpanded, setCatSearch } from "../../actions/categories.ts";
import { _catIconSvg } from "../../kit/cat-icon.ts";
import { press } from "../../kit/press.ts";
import { keepTabStop, wireRowKeys } from "../../kit/row-keys.ts";
import {
  type CategoryUnit,
  isInActiveFilter,
  isSelected,
  unitsOf,
} from "../../model/category-units.ts";
import { type NamedTotal, sortTotals } from "../../model/sorting.ts";
import { buildCatStats, type CategoryStats, type Total } from "../../model/totals.ts";
import { state } from "../../state/state.ts";
import { bulkCatPopup, catBulkBtn } from "./bulk-categories.ts";
import {
  _renderSortPanel,
  closeOnEscape,
  createOverflow,
  figures,
  overflowRow,
  paneHeader,
  paneSearch,
  setTitle,
  setToggle,
  togglePanel,
  togglePaneSearch,
  tool,
  wireOverflow,
} from "./pane.ts";

const catSearchInput = paneSearch("catSearchInput", "Search categories", setCatSearch);
const catSearchWrap = h("div", { id: "catSearchWrap", class: "quib-field" }, catSearchInput);
const catSearchToggle = tool("catSearchToggle", "search", "Search categories", {
  "aria-expanded": "false",
  ...press("toggleCatSearch"),
});
const catSortPanel = h("div", { id: "catSortPanel", class: "pane-sort" });
const catSortBtn = tool("catSortBtn", "arrow-down-up", "Sort categories", {
  "aria-expanded": "false",
  ...press("toggleCatSort"),
});
const catToggleExpandBtn = tool("catToggleExpandBtn", "chevrons-down", "Expand all", {
  ...press("toggleCatExpandAll"),
});
/**
 * The label is empty here because `showUsedOnly` sets it at each drawing of the tree.
 */
const catUsedBtn = overflowRow("list-filter", "", { id: "catUsedBtn", ...press("toggleCatUsed") });
const overflow = createOverflow(
  "catOverflow",
  "More for categories",
  catUsedBtn,
  overflowRow("arrow-left-right", "Invert selection", press("invertCatSelection")),
  overflowRow("rotate-ccw", "Reset selection", press("resetCatFilter")),
);
const catTree = h("div", { id: "catTree", role: "group", "aria-label": "Categories" });

export const catPane = h(
  "section",
  { id: "catPane", class: "sidebar-pane" },
  paneHeader(
    "Categories",
    catSearchToggle,
    catSortBtn,
    catToggleExpandBtn,
    catBulkBtn,
    overflow.wrapEl,
  ),
  catSearchWrap,
  catSortPanel,
  bulkCatPopup,
  catTree,
);

/**
 * The popup for bulk categories sits in this pane too, but `wireBulkCategories` wires it.
 */
export function wireCategories(): void {
  wireRowKeys(catTree);
  wireOverflow(overflow);
  closeOnEscape(catSearchWrap, catSearchToggle);
  closeOnEscape(catSortPanel, catSortBtn);
}

export function toggleCatSearch(): void {
  togglePaneSearch(catSearchWrap, catSearchToggle, catSearchInput, setCatSearch);
}

export function toggleCatSort(): void {
  togglePanel(catSortPanel, catSortBtn, { onOpen: drawSortPanel });
}

function drawSortPanel(): void {
  _renderSortPanel(catSortPanel, state.catSortMode, "setCatSort");
}

/**
 * Builds the whole tree anew from the shown rows and the state, so any change to the filter,
 * search, folds or sorting can simply call it again.
 */
export function renderCatTree(): void {
  const stats = buildCatStats(state.filtered);
  const items = state.CAT_TREE.map((node) => {
    // A category without shown rows has no entry, and gets zeros and undefined `subs`. `shownSubs`
    // relies on that to tell unused categories apart.
    const { count = 0, total = 0, subs } = stats.get(node.label) ?? {};
    return { node, label: node.label, count, total, subs };
  });
  const inOrder = sortTotals(items, state.catSortMode, "as given");
  // The rows are replaced, which would lose the focus. The new ones all have a tabindex of -1, so
  // a tab stop has to be set afterwards or Tab could not reach the tree.
  keepingFocus(catTree, () => setChildren(catTree, ...inOrder.flatMap(branch)));
  keepTabStop(catTree);
  // A closed panel needs no update, as it is drawn whenever it opens.
  if (catSortPanel.classList.contains("open")) drawSortPanel();
  showUsedOnly();
  _updateCatToggleIcon();
}

interface CategoryItem extends NamedTotal {
  node: CategoryTreeNode;
  /** Undefined if no shown row has the category. */
  subs: CategoryStats["subs"] | undefined;
}

/** Returns the category's row and the block of its subcategories, unless it is left out. */
function branch({ node, subs: totals, ...own }: CategoryItem): Child[] {
  // The category's own color, fold and figures go on its row, and what its checkbox shows is
  // derived from the units below it.
  const { label, color, expanded } = node;
  const subs = shownSubs(node, totals);
  const isLeaf = node.subs.length === 0;
  if (!subs) return [];

  // The units that the checkbox of the category stands for. If no subcategory is drawn, those of
  // the node itself are taken.
  const units: CategoryUnit[] = [...(subs.length > 0 ? subs : unitsOf(node))];
  // With 10 rows in the category and 4 and 3 in its subcategories, inSubs is 7, so the other 3
  // rows add the category itself as a unit. A search can hide subcategories, and the difference
  // would then count their rows too.
  const inSubs = subs.reduce((sum, sub) => sum + (totals?.get(sub.label)?.count ?? 0), 0);
  // Rows without a subcategory that the tree lists are selected too, or they would not be shown.
  if (state.catSearch === "" && own.count > inSubs) units.push({ label });
  // Of three units, three selected give "true", one or two give "mixed" and none gives "false".
  const selected = units.filter(isSelected).length;
  // A search unfolds what it finds without touching `expanded`, so the user's folds are back once
  // it is cleared.
  const isOpen = subs.length > 0 && (expanded || state.catSearch !== "");
  const fold = button({
    class: classes("cat-fold", isOpen && "open", isLeaf && "leaf"),
    tabindex: -1,
    "aria-label": `Subcategories of ${label}`,
    "aria-expanded": String(isOpen),
    disabled: isLeaf,
    ...press("toggleCatExpand", label),
  });
  const row = treeRow({
    key: label,
    label,
    total: own,
    icon: _catIconSvg(label),
    checked: selected === units.length ? "true" : selected > 0 ? "mixed" : "false",
    toggle: press("toggleCatParent", label),
    isolate: press("isolateCat", label),
  });
  // Only categories can be folded, so the button is added here and not in `treeRow`, which draws
  // subcategories too.
  row.prepend(fold);
  // The same subcategory label can occur in two categories, so its key holds both labels, such as
  // ["Food","Other"].
  const children = h(
    "div",
    { class: classes("cat-subs", isOpen && "open") },
    ...subs.map((sub) =>
      treeRow({
        key: JSON.stringify([label, sub.label]),
        label: sub.label,
        total: totals?.get(sub.label),
        icon: _catIconSvg(label, sub.label),
        checked: isSelected(sub) ? "true" : "false",
        toggle: press("toggleCatSub", label, sub.label),
        isolate: press("isolateSub", label, sub.label),
      }),
    ),
  );
  // The block of subcategories is a sibling of the row and not inside it, so it cannot inherit the
  // color from there.
  for (const part of [row, children]) part.style.setProperty("--cat-color", color);
  return [row, !isLeaf && children];
}

/** Returns the subcategories to draw, or undefined if the whole category is left out. */
function shownSubs(
  node: CategoryTreeNode,
  totals: CategoryStats["subs"] | undefined,
): readonly SelectableSubcategory[] | undefined {
  // An empty result differs from undefined: it keeps the category's row but draws no
  // subcategories. An empty search finds everything, as every label includes the empty string.
  const search = state.catSearch.toLowerCase();
  const isFound = ({ label }: CategoryUnit) => label.toLowerCase().includes(search);
  // A category that matches brings all its subcategories. Otherwise only the matching ones are
  // drawn: "cof" gives "Food" with just "Coffee" below it.
  const found = isFound(node) ? node.subs : node.subs.filter(isFound);
  if (!isFound(node) && found.length === 0) return undefined;
  if (!state.catShowUsedOnly) return found;
  // A category that is part of the active filter stays in the tree even if no shown row has it.
  if (!totals && !isInActiveFilter(node)) return undefined;
  // While searching, a match is listed whether it is used or not.
  if (search !== "") return found;
  // A deselected subcategory has no shown rows because of that very choice. It stays listed, or it
  // could not be selected again here.
  const used = node.subs.filter((sub) => !sub.sel || totals?.has(sub.label));
  // Rows without a subcategory, or with one that the tree does not list, keep their category.
  return used.length > 0 || totals ? used : undefined;
}

interface TreeRow {
  key: string;
  label: string;
  /**
   * Undefined if no shown row belongs here. The row is then drawn without figures, as it is for a
   * count of zero.
   */
  total: Total | undefined;
  icon: SVGSVGElement | undefined;
  checked: "true" | "mixed" | "false";
  toggle: Props;
  isolate: Props;
}

/**
 * Draws a checkbox and an "only" button side by side. Neither is a tab stop by itself:
 * `renderCatTree` provides one for the whole tree, and `wireRowKeys` handles its keys.
 */
function treeRow(row: TreeRow): HTMLElement {
  const { key, label, total, icon: glyph, checked, toggle, isolate } = row;
  return h(
    "div",
    { class: "cat-row", "data-key": key },
    button(
      { class: "cat-pick", role: "checkbox", "aria-checked": checked, tabindex: -1, ...toggle },
      h("span", { class: "cat-dot" }),
      glyph,
      h("span", { class: "cat-label quib-cut", title: label }, label),
      total && total.count > 0 && figures(total),
    ),
    button({ class: "cat-only", tabindex: -1, "aria-label": `Only ${label}`, ...isolate }, "only"),
  );
}

function showUsedOnly(): void {
  const isOn = state.catShowUsedOnly;
  // Names what a press will do, not what is shown now.
  const title = isOn ? "Show all categories" : "Show only categories in results";
  setToggle(catUsedBtn, isOn, title);
}

function _updateCatToggleIcon(): void {
  // One unfolded category is enough to offer "Collapse all".
  const isExpanded = isAnyCatExpanded();
  setTitle(catToggleExpandBtn, isExpanded ? "Collapse all" : "Expand all");
  setChildren(catToggleExpandBtn, icon(isExpanded ? "chevrons-up" : "chevrons-down"));
  drawIcons(catToggleExpandBtn);
}

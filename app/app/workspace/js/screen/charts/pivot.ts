/** The pivot panel: the money of the shown rows by category, merchant or tag. */

import { ActionType, actionLog } from "@quibra/actions";
import { createLogger } from "@quibra/logger";
import { button, type Child, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { toCents } from "#js/lib/money.ts";
import { isSubPivotExpanded } from "../../actions/charts.ts";
import { Filters } from "../../actions/filters-facade.ts";
import { DataOps } from "../../data-ops/data-ops.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { fillInSteps } from "../../kit/long-list.ts";
import { press } from "../../kit/press.ts";
import { keepTabStop, wireRowKeys } from "../../kit/row-keys.ts";
import { fmtCompact } from "../../model/formats.ts";
import {
  _buildPivotData,
  _buildSubPivotData,
  type PivotDimension,
  type PivotRow,
  type PivotSectionKey,
} from "../../model/pivot.ts";
import { catColor } from "../../model/row-icons.ts";
import { state } from "../../state/state.ts";
import { barRow } from "./bar-row.ts";

/** How many rows a section shows at first, and the strip's categories card at most. */
export const _PIVOT_TOP_N = 8;
/** How many of the largest expenses are broken down further. */
const SUB_PIVOTS = 3;
/** See `.pc-row` in charts.css. */
const ROW_HEIGHT = 25;
/**
 * For merchants and tags, as `catColor` is asked for categories only.
 */
const NEUTRAL_COLOR = "#6b6b78";

/**
 * What differs between the breakdowns: the tab's label, the texts of the empty panel, and the
 * filter that a press on a row sets.
 */
interface Dimension {
  label: string;
  glyph: string;
  emptyTitle: string;
  emptyText: string;
  choose(key: string): void;
}

/**
 * The type demands an entry for each dimension, and the order of the entries is the order of the
 * tabs.
 */
const DIMENSIONS: Record<PivotDimension, Dimension> = {
  category: {
    label: "Category",
    glyph: "tag",
    emptyTitle: "No transactions",
    emptyText: "Import transactions to see spending by category.",
    choose: (key) => Filters.addCategory(key),
  },
  merchant: {
    label: "Merchant",
    glyph: "building-2",
    emptyTitle: "No merchants",
    emptyText: "Merchants appear after import. Quib detects them automatically.",
    // A merchant is filtered as search text, unlike a category or a tag, which have filters of
    // their own.
    choose: (key) => Filters.addText(key),
  },
  tag: {
    label: "Tag",
    glyph: "hash",
    emptyTitle: "No tags",
    emptyText: "Tags let you group transactions your way. Add tags after importing.",
    choose: (key) => Filters.addTag(key),
  },
};

const log = createLogger("Pivot");

const pivotBtn = button(
  { id: "pivotBtn", class: "toolbar-icon-btn", title: "Breakdown", "aria-label": "Breakdown" },
  icon("chart-bar-decreasing"),
);
/**
 * The tabs are built once and stay. `renderPivotChart` only marks the active one, which it finds
 * by `data-dim`.
 */
const tabs = (Object.keys(DIMENSIONS) as PivotDimension[]).map((dim) =>
  button(
    { class: "pivot-dim-tab", "data-dim": dim, ...press("setPivotDim", dim) },
    DIMENSIONS[dim].label,
  ),
);
const pivotContent = h("div", { id: "pivotContent" });
const pivotPanel = h(
  "div",
  { class: "pivot-panel", role: "dialog", "aria-label": "Breakdown" },
  h("div", { class: "quib-segments", role: "group", "aria-label": "Break down by" }, ...tabs),
  pivotContent,
);

/** For the toolbar, beside the totals that the panel breaks down. */
export const pivotDropdown = h("div", { id: "pivotDropdown" }, pivotBtn, pivotPanel);

/**
 * The wiring goes on elements that last, while each render replaces the children of
 * `pivotContent`.
 */
export function wirePivot(): void {
  wireRowKeys(pivotContent);
  DropdownButton({ wrapEl: pivotDropdown, btnEl: pivotBtn, panelEl: pivotPanel });
}

/**
 * Draws the panel again from the state. The tab stop and the icons are seen to last, because both
 * concern the children that have just been put in.
 */
export function renderPivotChart(): void {
  for (const tab of tabs) {
    const isActive = tab.dataset.dim === state._pivotDim;
    tab.classList.toggle("active", isActive);
    tab.ariaPressed = String(isActive);
  }
  // Without shown rows `breakdown` does not run, so an empty panel is neither recorded as viewed
  // nor logged.
  const content = state.filtered.length > 0 ? breakdown() : [emptyPivot()];
  keepingFocus(pivotContent, () => setChildren(pivotContent, ...content));
  keepTabStop(pivotContent);
  drawIcons(pivotContent);
}

/**
 * Each call records a view and writes to the log, so it should run once for each render and not
 * just to get at the data.
 */
function breakdown(): Child[] {
  const { filtered, filteredBase, _pivotDim: dim } = state;
  const data = _buildPivotData(filtered, dim);
  const { expenseRows, expenseTotal, incomeRows, incomeTotal } = data;
  actionLog.record(ActionType.CHART_VIEWED, { chart_type: `pivot_${dim}` });
  log.info(
    `Rendering: dim=${dim}, txns=${filtered.length}, ` +
      `expenses=$${Math.round(expenseTotal)} (${expenseRows.length} cats), ` +
      `income=$${Math.round(incomeTotal)} (${incomeRows.length} cats)`,
  );
  // A press on a category must not change how the largest ones are broken down.
  const largest =
    dim === "category"
      ? _buildPivotData(filteredBase, "category").expenseRows.slice(0, SUB_PIVOTS)
      : [];
  // These sums come from `filteredBase` while the expenses section uses `filtered`, so the two can
  // show different amounts for the same category.
  const subPivots = largest.map(({ key }) => ({ key, ..._buildSubPivotData(filteredBase, key) }));
  if (dim === "category") {
    const texts = subPivots.map(
      ({ key, rows, total }) => `${key}(${rows.length} subs, $${Math.round(total)})`,
    );
    log.info(`Sub-pivots: ${texts.join(", ")}`);
  }
  return [
    _renderPivotSection(expenseRows, expenseTotal, "expense", "Expenses"),
    ...subPivots.map(({ key, rows, total }) =>
      _renderSubPivotSection(key, catColor(key), rows, total),
    ),
    _renderPivotSection(incomeRows, incomeTotal, "income", "Income"),
    netLine(toCents(incomeTotal - expenseTotal)),
  ];
}

/** Returns nothing if there are no rows. */
export function _renderPivotSection(
  rows: readonly PivotRow[],
  total: number,
  sectionKey: PivotSectionKey,
  sectionLabel: string,
): Child {
  // The caller can pass both sections without asking first, and one without rows adds nothing, not
  // even a header.
  if (rows.length === 0) return null;
  const dim = state._pivotDim;
  const isExpanded = state._pivotExpanded[sectionKey];
  const showsAll = state._pivotShowAll[sectionKey];
  // A category can occur among both expenses and income. The section in front keeps the two rows
  // apart, as in "expense Travel" and "income Travel".
  const keyOf = ({ key }: PivotRow) => `${sectionKey} ${key}`;
  const header = button(
    {
      ...foldingHeader(isExpanded),
      "data-key": sectionKey,
      ...press("_togglePivotSection", sectionKey),
    },
    h("span", { class: "quib-caption" }, `${foldMark(isExpanded)} ${sectionLabel}`),
    h("span", { class: "pc-section-total", "data-section": sectionKey }, fmtCompact(total)),
  );
  // A folded section ends here, so its rows are never built.
  if (!isExpanded) return h("div", {}, header);

  const list = h("div", {});
  const shown = showsAll ? rows : rows.slice(0, _PIVOT_TOP_N);
  const rowOf = (row: PivotRow) =>
    barRow(row, {
      key: keyOf(row),
      color: dim === "category" ? catColor(row.key) : NEUTRAL_COLOR,
      section: sectionKey,
      // `dim` was read when the section was drawn, so a press filters by the dimension that the
      // row belongs to.
      onPress: () => DIMENSIONS[dim].choose(row.key),
    });
  // `list` is passed in empty and filled by this call, so it can be placed in the section below
  // like a finished element.
  fillInSteps(list, shown, rowOf, { element: pivotPanel, rowHeight: ROW_HEIGHT });
  // With eight rows or fewer this is undefined and there is no button. With eleven it is the ninth
  // row, and the button says "Show 3 more…". It remains as "Show less" once all are shown.
  const firstOfRest = rows[_PIVOT_TOP_N];
  const more =
    firstOfRest &&
    button(
      {
        class: "pc-show-more",
        tabindex: -1,
        // The first row that was hidden has the same key, so it gets the focus when it appears.
        "data-key": keyOf(firstOfRest),
        ...press("_togglePivotShowAll", sectionKey),
      },
      showsAll ? "Show less" : `Show ${rows.length - _PIVOT_TOP_N} more…`,
    );
  return h("div", {}, header, list, more);
}

/** Returns nothing if there are no rows. */
export function _renderSubPivotSection(
  cat: string,
  color: string,
  rows: readonly PivotRow[],
  total: number,
): Child {
  if (rows.length === 0) return null;
  const isExpanded = isSubPivotExpanded(cat);
  // The "sub" in front keeps this key apart from that of the same category's row in the expenses
  // section.
  const header = button(
    { ...foldingHeader(isExpanded), "data-key": `sub ${cat}`, ...press("_toggleSubPivot", cat) },
    h("span", { class: "pc-sub-hdr-dot" }),
    h("span", { class: "quib-caption quib-cut", title: cat }, `${foldMark(isExpanded)} ${cat}`),
    h("span", { class: "pc-sub-hdr-total" }, fmtCompact(total)),
  );
  // The colour is handed to the stylesheet as a custom property, since it depends on the category.
  header.style.setProperty("--pc-row-color", color);
  return h("div", { class: "pc-sub" }, header, ...(isExpanded ? subRows(cat, rows) : []));
}

/** Returns the rows of a category's subcategories, for the panel and for the strip. */
export function subRows(cat: string, rows: readonly PivotRow[]): HTMLElement[] {
  const color = catColor(cat);
  // The pair is written as JSON so that its parts cannot run together. Joined by a space, "a b"
  // with "c" and "a" with "b c" would give the same key.
  return rows.map((row) =>
    barRow(row, {
      key: JSON.stringify([cat, row.key]),
      color,
      // This narrows the filter to the subcategory, whereas a row of the expenses section passes
      // the category alone.
      onPress: () => Filters.addCategory(cat, row.key),
    }),
  );
}

/**
 * Shared by the sections and the sub-sections. The header is out of the Tab order when built, and
 * `keepTabStop` runs over the panel after each render.
 */
function foldingHeader(isExpanded: boolean) {
  return { class: "pc-hdr quib-menu-row", tabindex: -1, "aria-expanded": String(isExpanded) };
}

function foldMark(isExpanded: boolean): string {
  return isExpanded ? "▾" : "▸";
}

function netLine(net: number): HTMLElement {
  // Zero counts as positive, so an even balance is shown with a plus.
  const isPositive = net >= 0;
  return h(
    "div",
    { class: "pc-net" },
    h("span", { class: "quib-caption" }, "Net"),
    h(
      "span",
      { class: "pc-net-amt", "data-sign": isPositive ? "pos" : "neg" },
      `${isPositive ? "+" : "−"}${fmtCompact(net)}`,
    ),
  );
}

function emptyPivot(): HTMLElement {
  // The texts follow the chosen dimension, but the button is the same for all and appears only
  // where importing is possible.
  const { glyph, emptyTitle, emptyText } = DIMENSIONS[state._pivotDim];
  return h(
    "div",
    { class: "pc-empty" },
    h("span", { class: "pc-empty-icon" }, icon(glyph)),
    h("span", { class: "pc-empty-title" }, emptyTitle),
    h("span", { class: "pc-empty-sub" }, emptyText),
    DataOps.canImport &&
      button(
        {
          class: "quib-btn quib-btn--primary",
          "data-key": "import",
          onclick: () => DataOps.openImportModal(),
        },
        "Import Transactions",
      ),
  );
}

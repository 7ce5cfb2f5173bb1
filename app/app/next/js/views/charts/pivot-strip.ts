/** The three cards on spending: the largest categories, the donut, and one category's parts. */

import { type Child, h, type Props, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { buildSections, buildSubRows, fmtCompact, type PivotRow } from "#js/ui/pivot.ts";
import type { Transaction } from "../../data/store-adapter.ts";
import { card } from "./card.ts";
import { createClicks } from "./clicks.ts";
import { catColor, renderPie } from "./pie.ts";

export interface PivotStrip {
  el: HTMLElement;
  /** Shows these rows and keeps the selection. */
  show(rows: readonly Transaction[]): void;
  /**
   * Ends with the cancel that createClicks returned. It does not remove el, so that stays the
   * owner's job.
   */
  destroy(): void;
}

/** Opens the payments of a category, or of one of its subcategories. */
type Drill = (filters: { cat: string; sub?: string }) => void;

/** How many categories the list shows. */
const TOP_N = 8;

/**
 * The strip is drawn from state held here. A call of show replaces rows, categories and total
 * together, a click changes the selected key, and both then redraw all the cards. Until the first
 * show, el is empty.
 */
export function createPivotStrip(drill: Drill): PivotStrip {
  const el = h("div", { class: "charts-strip" });
  const { attachClicks, cancel } = createClicks();
  let rows: readonly Transaction[] = [];
  let categories: PivotRow[] = [];
  let total = 0;
  // A key and not a row, because each show builds new rows. If the new rows lack this key, the
  // first category is drilled instead, and the key counts again once its category returns.
  let selectedKey: string | undefined;

  function show(loaded: readonly Transaction[]): void {
    rows = loaded;
    ({ expenseRows: categories, expenseTotal: total } = buildSections(rows, "category"));
    // Read before the redraw discards the old list. On the first show there is no list, and an
    // undefined top then leaves the new one where it is.
    const scrolled = subcategoryList()?.scrollTop;
    renderPivotStrip();
    subcategoryList()?.scrollTo({ top: scrolled });
  }

  function selectCategory(key: string): void {
    // A second click on the same category clears the selection, so the third card falls back to
    // the first category.
    selectedKey = key === selectedKey ? undefined : key;
    renderPivotStrip();
  }

  function renderPivotStrip(): void {
    keepingFocus(el, () => setChildren(el, ...cards()));
  }

  function cards(): Child[] {
    const selected = categories.find(({ key }) => key === selectedKey);
    // The donut gets the explicit selection, which may be missing, while the lists get this row,
    // which is missing only if there are no categories.
    const drilled = selected ?? categories[0];
    if (!drilled) return [h("p", { class: "charts-card charts-strip__empty" }, "No expense data.")];
    const pie = renderPie({ categories, total, selected, clicksFor, selectCategory });
    return [
      card("categories", "Spending by Category", renderCategoriesList(drilled)),
      card("pie", "Categories", pie),
      card("subs", `${drilled.label} — Subcategories`, renderSubcategoriesList(drilled.key)),
    ];
  }

  function clicksFor(cat: string): Props {
    return attachClicks(
      () => selectCategory(cat),
      () => drill({ cat }),
    );
  }

  function renderCategoriesList(drilled: PivotRow): HTMLElement {
    const lines = categories.slice(0, TOP_N).map((row) =>
      makePivotRow(row, catColor(row.key), {
        "data-key": `cat ${row.key}`,
        "data-drilled": row === drilled,
        "aria-pressed": String(row.key === selectedKey),
        ...clicksFor(row.key),
      }),
    );
    return h("div", { class: "charts-list" }, ...lines);
  }

  function renderSubcategoriesList(cat: string): HTMLElement {
    const lines = buildSubRows(rows, cat).rows.map((row) => {
      // A subcategory cannot be selected, so both kinds of click open its payments.
      const open = () => drill({ cat, sub: row.key });
      const props = { "data-key": `sub ${row.key}`, ...attachClicks(open, open) };
      return makePivotRow(row, catColor(cat), props);
    });
    return h("div", { class: "charts-list charts-list--subs" }, ...lines);
  }

  function subcategoryList(): Element | null {
    return el.querySelector(".charts-list--subs");
  }

  return { el, show, destroy: cancel };
}

function makePivotRow(row: PivotRow, color: string, props: Props): HTMLElement {
  return h(
    "div",
    { class: "charts-row", role: "button", tabindex: 0, style: `--color: ${color}`, ...props },
    h("span", { class: "charts-row__bar", style: `width: ${row.percent}%` }),
    h("span", { class: "charts-row__dot" }),
    h("span", { class: "charts-row__label quib-cut", "data-tip": row.label }, row.label),
    h("span", { class: "charts-row__amount" }, fmtCompact(row.amount)),
    h("span", { class: "charts-row__percent" }, `${row.percent.toFixed(1)}%`),
  );
}

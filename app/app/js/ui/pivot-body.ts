/** Renders the spending breakdown for one dimension: its sections, their rows and the net line. */

import { button, type Child, classes, h } from "../lib/dom.ts";
import { lazyImage } from "../lib/icons.ts";
import { formatMoney } from "../lib/money.ts";
import { createDonut } from "./donut.ts";
import {
  buildSections,
  buildSubRows,
  fmtCompact,
  type PivotRow,
  type PivotSide,
  type PivotTransaction,
} from "./pivot.ts";

/** The group that the user chose. If `sub` is set, it is a subcategory of the category `key`. */
export interface FilterRequest {
  dim: string;
  key: string;
  sub?: string;
}

/**
 * One render is described by this object, and nothing in this module keeps state between renders.
 * Folding and choosing go out through `onToggle` and `onChoose`, and the caller renders again with
 * an updated `toggled`.
 */
export interface Breakdown {
  dim: string;
  isPie: boolean;
  /**
   * The number of rows that a section lists before its "Show N more…" button. Subcategory lists
   * and donuts ignore it.
   */
  topN: number;
  /** How many of the largest expenses are broken down further. */
  subPivots: number;
  colorFor(key: string, dim: string): string;
  iconFor(key: string, dim: string): string | undefined;
  /** The parts that the user has collapsed or expanded. The names are opaque to the caller. */
  toggled: ReadonlySet<string>;
  onToggle(name: string): void;
  onChoose(request: FilterRequest): void;
}

type Section = "expense" | "income";

const LABELS: Record<Section, string> = { expense: "Expenses", income: "Income" };

/**
 * Returns the parts in display order: expenses, the subcategories of the largest expenses, income,
 * and the net. A part without rows is null, but the net line is there even if both sides are
 * empty. Expenses of 100 and income of 40 give a net of −60.
 */
export function breakdownContent(txns: readonly PivotTransaction[], view: Breakdown): Child[] {
  const { expenseRows, expenseTotal, incomeRows, incomeTotal } = buildSections(txns, view.dim);
  // The rows arrive sorted, so the first ones are the largest. Without `Math.max`, a negative
  // `subPivots` would make `slice` count from the end and return nearly every row.
  const largest = expenseRows.slice(0, Math.max(view.subPivots, 0));
  return [
    section("expense", { rows: expenseRows, total: expenseTotal }, view),
    ...largest.map(({ key }) => subPivot(key, buildSubRows(txns, key), view)),
    section("income", { rows: incomeRows, total: incomeTotal }, view),
    netLine(incomeTotal - expenseTotal),
  ];
}

function section(name: Section, side: PivotSide, view: Breakdown): Child {
  if (side.rows.length === 0) return null;
  const { dim } = view;
  const label = LABELS[name];
  // The names `fold …`, `all …` and `sub …` share the one `toggled` set, and their prefixes keep
  // them apart.
  const { header, chevron, isExpanded } = foldingHeader("pc-section-hdr", `fold ${name}`, view);
  header.append(
    h("span", { class: "pc-section-label quib-caption" }, `${chevron} ${label}`),
    h("span", { class: "pc-section-total", "data-section": name }, fmtCompact(side.total)),
  );
  const el = h("div", { class: "pc-section", "data-section": name }, header);
  if (!isExpanded) return el;

  const look: RowLook = {
    section: name,
    hasBar: !view.isPie,
    // A group can have both expenses and income, so the key includes the section: "expense Dining"
    // and "income Dining" stay distinct.
    keyOf: ({ key }) => `${name} ${key}`,
    colorOf: ({ key }) => view.colorFor(key, dim),
    iconOf: ({ key }) => view.iconFor(key, dim),
    onActivate: ({ key }) => view.onChoose({ dim, key }),
  };
  // The donut gets all of the side's rows, including those that the list below leaves out because
  // of `topN`.
  if (view.isPie) el.append(createDonut({ ...side, ...look, section: name, label, size: 130 }));

  const toggle = `all ${name}`;
  const showsAll = view.toggled.has(toggle);
  // This is undefined if the section has no more than `topN` rows, and then there is no button. It
  // is read from the full list, so the button remains as "Show less" after expanding.
  const firstOfRest = side.rows[view.topN];
  for (const row of showsAll ? side.rows : side.rows.slice(0, view.topN)) {
    el.append(makeRow(row, look));
  }
  if (firstOfRest) {
    // With 10 rows and a `topN` of 8 the button says "Show 2 more…".
    const text = showsAll ? "Show less" : `Show ${side.rows.length - view.topN} more…`;
    // The button shares the first hidden row's key, so the focus moves to that row on expanding.
    const props = { class: "pc-show-more", "data-key": look.keyOf(firstOfRest) };
    el.append(button({ ...props, onclick: () => view.onToggle(toggle) }, text));
  }
  return el;
}

/**
 * Breaks down one expense category. Unlike a section it lists all its rows, and each takes the
 * colour of the category.
 */
function subPivot(category: string, side: PivotSide, view: Breakdown): Child {
  if (side.rows.length === 0) return null;
  const color = view.colorFor(category, "category");
  const { header, chevron, isExpanded } = foldingHeader("pc-sub-hdr", `sub ${category}`, view);
  const label = { class: "pc-sub-hdr-label quib-caption quib-cut", "data-tip": category };
  header.style.setProperty("--pc-row-color", color);
  header.append(
    mark(view.iconFor(category, "category"), "pc-sub-hdr-icon", "pc-sub-hdr-dot"),
    h("span", label, `${chevron} ${category}`),
    h("span", { class: "pc-sub-hdr-total" }, fmtCompact(side.total)),
  );
  const el = h("div", { class: "pc-sub" }, header);
  if (!isExpanded) return el;

  const look: RowLook = {
    hasBar: !view.isPie,
    // Several categories can have a subcategory of the same name, such as "Other", so the key
    // includes the category too.
    keyOf: ({ key }) => `in ${category} ${key}`,
    colorOf: () => color,
    iconOf: ({ key }) => view.iconFor(key, "sub"),
    // The request names the parent category as `key`, because a subcategory only has a meaning
    // within it.
    onActivate: ({ key }) => view.onChoose({ dim: "category", key: category, sub: key }),
  };
  if (view.isPie) {
    const donut = { section: "expense", label: category, size: 100, fades: true };
    el.append(createDonut({ ...side, ...look, ...donut }));
  }
  el.append(...side.rows.map((row) => makeRow(row, look)));
  return el;
}

/**
 * A part starts expanded, and having its name in `toggled` folds it. The `all …` names work the
 * other way round: there, being in the set shows more.
 */
function foldingHeader(className: string, toggle: string, view: Breakdown) {
  const isExpanded = !view.toggled.has(toggle);
  const header = button({
    class: `${className} quib-menu-row`,
    "data-key": toggle,
    "aria-expanded": String(isExpanded),
    onclick: () => view.onToggle(toggle),
  });
  return { header, isExpanded, chevron: isExpanded ? "▾" : "▸" };
}

/**
 * What differs between section rows and subcategory rows. The object is also spread into the
 * options of `createDonut`, so renaming a member here affects the donut as well.
 */
interface RowLook {
  /** Subcategory rows have no section. */
  section?: Section;
  hasBar: boolean;
  /** Returns the row's `data-key`, which restores the focus after a render. */
  keyOf(row: PivotRow): string;
  colorOf(row: PivotRow): string;
  iconOf(row: PivotRow): string | undefined;
  onActivate(row: PivotRow): void;
}

function makeRow(row: PivotRow, look: RowLook): HTMLElement {
  const { section, hasBar } = look;
  const names = classes("pc-row quib-menu-row", !section && "is-sub", !hasBar && "is-no-bar");
  const el = button(
    { class: names, "data-key": look.keyOf(row), onclick: () => look.onActivate(row) },
    hasBar && h("span", { class: "pc-bar", "data-section": section }),
    mark(look.iconOf(row), "pc-icon", "pc-dot"),
    h("span", { class: "pc-row-label quib-cut", "data-tip": row.label }, row.label),
    h("span", { class: "pc-amt" }, fmtCompact(row.amount)),
    h("span", { class: "pc-pct" }, `${row.percent.toFixed(1)}%`),
  );
  // The share becomes a fraction for the stylesheet: 75 percent is written as "0.7500".
  el.style.setProperty("--pc-row-scale", (row.percent / 100).toFixed(4));
  el.style.setProperty("--pc-row-color", look.colorOf(row));
  return el;
}

/**
 * Returns the icon, or a dot if there is no `src`. An icon that fails to load is only marked with
 * a class, so the row keeps its other content.
 */
function mark(src: string | undefined, iconClass: string, dotClass: string): HTMLElement {
  if (!src) return h("span", { class: dotClass });
  const image = lazyImage(src, () => image.classList.add("is-broken"), iconClass);
  return image;
}

function netLine(net: number): HTMLElement {
  // The sign is shown for both directions, and a net of 0 counts as positive: "+$0".
  const amount = formatMoney(net, { sign: "both", form: "compact" });
  return h(
    "div",
    { class: "pc-net" },
    h("span", { class: "pc-net-label quib-caption" }, "Net"),
    h("span", { class: "pc-net-amt", "data-sign": net < 0 ? "neg" : "pos" }, amount),
  );
}

/** Builds the table's rows. Fifty at a time have to appear at once, so what is alike is copied. */

import { parseDate } from "#js/lib/days.ts";
import { button, classes, h, type Props } from "#js/lib/dom.ts";
import { drawIcons, icon, lazyImage } from "#js/lib/icons.ts";
import { textOf } from "#js/lib/records.ts";
import { iconUrl } from "#js/merchant-icons.ts";
import { accountOf, amountOf, catOf, dayOf, rawOf, subOf, tagsOf } from "#js/row-fields.ts";
import { _catIconSvg } from "../../kit/cat-icon.ts";
import { press } from "../../kit/press.ts";
import { fmtAmt, fmtDate } from "../../model/formats.ts";
import { summaryText } from "../../model/insights.ts";
import { _merchantIconSlug, _merchantName, catColor } from "../../model/row-icons.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { state } from "../../state/state.ts";
import { detailRow } from "./detail.ts";
import { renderTagsCell } from "./tags-cell.ts";

/**
 * Indexed by `getDay()`, which counts from 0 for Sunday.
 */
const _WK = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"];

/** Returns the row, and after it its details if they are open. */
export function _buildRowHtml(tx: WorkspaceRow): HTMLTableRowElement[] {
  // While no row is open `expandedRow` is undefined, which equals no id.
  const isExpanded = tx.id === state.expandedRow;
  const top = topRow(tx, isExpanded);
  return isExpanded ? [top, detailRow(tx)] : [top];
}

/**
 * Builds the row from the current state, without its details. The cells must come in the order of
 * `COLUMN_KEYS`, since the header is built from that list and a table pairs cells with headers by
 * position.
 */
function topRow(tx: WorkspaceRow, isExpanded: boolean): HTMLTableRowElement {
  const isSelected = state.selectedIds.has(tx.id);
  const amount = amountOf(tx);
  // A selected row starts with the same classes that `markRow` sets later, so drawing the table
  // again keeps its marks. `topRows` and `topRowOf` find the row by its `data-id`, which a detail
  // row lacks.
  return h(
    "tr",
    {
      class: isSelected && "row-selected kb-checked",
      "data-id": tx.id,
      "data-key": tx.id,
      ...press("toggleExpand", tx.id),
    },
    h("td", { class: "cell-check col-check" }, rowCheck(tx, isSelected)),
    h("td", { class: "wk-cell col-week" }, _weekday(dayOf(tx))),
    h("td", { class: "date-cell col-date" }, dayOf(tx) && fmtDate(dayOf(tx))),
    description(tx),
    h("td", { class: "merchant-cell col-merchant" }, merchantContent(tx)),
    h("td", { class: "account-cell col-account" }, accountOf(tx)),
    categoryCell(tx),
    h("td", { class: "tags-cell col-tags" }, renderTagsCell(tagsOf(tx), isExpanded)),
    h(
      "td",
      { class: classes("right amount-cell col-amount", amount < 0 ? "neg" : "pos") },
      fmtAmt(amount),
    ),
  );
}

/** Returns the merchant's name, or else the description, or else a dash. */
export function merchantContent(tx: WorkspaceRow): HTMLElement {
  // The class tells the three cases apart, so a cleaned name, a raw description and a missing one
  // can be styled differently.
  const name = _merchantName(tx);
  if (name) return h("span", { class: "merchant-canon" }, name);
  const desc = textOf(tx.desc);
  if (desc) return h("span", { class: "merchant-raw" }, desc);
  return h("span", { class: "merchant-empty" }, "—");
}

/** Returns "" for a date that cannot be read. */
function _weekday(date: string): string {
  // A date that cannot be parsed gives the index -1, which no array element has, and so "". A
  // Wednesday gives 3 and "Wed".
  return _WK[parseDate(date)?.getDay() ?? -1] ?? "";
}

/**
 * The press handler of the table reads the id from this button and not from the row, so `data-id`
 * is needed on both.
 */
function rowCheck(tx: WorkspaceRow, isSelected: boolean): HTMLElement {
  return button({
    class: classes("row-check", isSelected && "checked"),
    role: "checkbox",
    "aria-checked": String(isSelected),
    "aria-label": `Select ${textOf(tx.desc)}`,
    "data-id": tx.id,
  });
}

function description(tx: WorkspaceRow): HTMLElement {
  // An empty string stands for no raw text, either because view mode 1 leaves it out or because
  // the row has none, and then its line is not drawn.
  const raw = state.viewMode === 1 ? "" : rawOf(tx);
  // The recurring entry may still be missing when the row is first drawn. The summary is then made
  // without it.
  const summary = summaryText(tx, state.ALL_DATA, state.RECURRING_MAP.get(tx.id));
  return h(
    "td",
    { class: "desc-cell col-desc" },
    merchantImage(tx),
    tx.needsReview === true && reviewDot(),
    h(
      "div",
      { class: "desc-text" },
      h("div", { class: "desc-main" }, textOf(tx.desc)),
      raw && h("div", { class: "desc-raw" }, raw),
      h("div", { class: "desc-summary" }, summary),
    ),
  );
}

function merchantImage(tx: WorkspaceRow): HTMLElement | undefined {
  const src = iconUrl(_merchantIconSlug(textOf(tx.desc), catOf(tx), subOf(tx)));
  // The callback refers to the constant that this very statement sets, so it may run only after
  // `lazyImage` has returned.
  const image = src ? lazyImage(src, () => image?.remove(), "merchant-icon") : undefined;
  return image;
}

function reviewDot(): HTMLElement {
  const label = "Needs review";
  return h("span", { class: "tx-review-dot", role: "img", "aria-label": label, title: label });
}

/** Adds the buttons that a row shows under the pointer, unless it has them already. */
export function addRowActions(row: HTMLElement): void {
  // Does nothing for a row without a description cell, and nothing the second time, so it can be
  // called whenever the pointer enters a row.
  const cell = row.querySelector(".desc-cell");
  if (!cell || cell.querySelector(".row-actions")) return;
  // Data attributes are text, while ids are compared as numbers with `===`.
  const id = Number(row.dataset.id);
  const action = (title: string, glyph: string, props: Props) =>
    button({ class: "ra-btn", title, "aria-label": title, ...props }, icon(glyph));
  const actions = h(
    "div",
    { class: "row-actions" },
    action("Find like this", "search", press("_openRowFindMenu", id)),
    action("Copy description", "copy", press("_raCopyDesc", id)),
    action("Edit", "pencil", press("toggleExpand", id)),
  );
  // Runs on the new buttons alone, before they join the row, so the rest of the row is not gone
  // through again.
  drawIcons(actions);
  cell.append(actions);
}

function categoryCell(tx: WorkspaceRow): HTMLElement {
  const pill = h("span", { class: "cat-pill" }, ...categoryLabel(tx));
  // Without a category there is nothing to filter by, so the cell gets neither the hint nor the
  // class, but the pill is drawn all the same.
  if (!catOf(tx)) return h("td", { class: "col-cat" }, pill);
  const title = "Double-click to toggle category filter";
  return h("td", { class: "col-cat is-filterable", title }, pill);
}

/** Returns the category's icon and names, of which a row may lack any. */
export function categoryLabel(tx: WorkspaceRow): (HTMLElement | string)[] {
  const [cat, sub] = [catOf(tx), subOf(tx)];
  // Leaves out what is missing, so no stray dot appears: "Dining" and "Coffee" give "Dining ·
  // Coffee", and "Dining" alone stays as it is.
  const label = [cat, sub].filter(Boolean).join(" · ");
  const svg = _catIconSvg(cat, sub);
  if (!svg) return [label];
  const glyph = h("span", { class: "cat-icon" }, svg);
  // Set on the icon's span only, so the label beside it keeps its own colour.
  glyph.style.color = catColor(cat);
  return [glyph, label];
}

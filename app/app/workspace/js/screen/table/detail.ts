/** The details of the one row that is open: where the payment comes from, and what is like it. */

import { button, type Child, h } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { accountOf, tagsOf } from "#js/row-fields.ts";
import { _visibleColCount } from "../../actions/columns.ts";
import { press } from "../../kit/press.ts";
import { fmtAmt } from "../../model/formats.ts";
import { _recurringLabelLong, _txGroupStats, overDuration } from "../../model/insights.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { events } from "../../state/events.ts";
import { state } from "../../state/state.ts";
import { DetailEdit } from "../../tools/detail-edit.ts";
import { _renderDetailMore } from "../menus/find-menu.ts";
import { fieldGrid } from "./detail-fields.ts";
import { tbody } from "./elements.ts";
import { topRowOf } from "./selection.ts";

/** Opens the row's details and closes any others, or closes them if they are open. */
export function toggleExpand(id: number): void {
  // The state changes before anything is drawn, because a full drawing of the table reads
  // `expandedRow` to decide which row gets details. With row 2 open, 1 switches to row 1, and 1
  // again sets undefined.
  const isOpening = state.expandedRow !== id;
  state.expandedRow = isOpening ? id : undefined;
  const top = topRowOf(id);
  const row = state.filtered.find((each) => each.id === id);
  // Without a drawn row to put the details after, or on mobile, the page cannot be patched in
  // place, so the whole table is asked to draw itself again.
  if (state.isMobile || !top || !row) {
    events.emit("table");
    return;
  }
  // Runs for closing and for switching alike, before the new details go in, so there is at most
  // one detail row.
  tbody.querySelector(":scope > .detail-row")?.remove();
  if (isOpening) top.after(detailRow(row));
}

/**
 * Safe to repeat: calling `toggleExpand` for a row that is already open would close it.
 */
export function expandRow(id: number): void {
  if (state.expandedRow !== id) toggleExpand(id);
}

export function detailRow(row: WorkspaceRow): HTMLTableRowElement {
  DetailEdit.prewarmMerchants();
  const tags = tagsOf(row);
  const header = h(
    "div",
    { class: "detail-header" },
    h("span", { class: "detail-account" }, accountOf(row)),
    tags.length > 0 &&
      h("div", { class: "detail-tags desc-tags" }, ...tags.map((tag) => tagChip(row.id, tag))),
    _renderDetailMore(row),
  );
  const content = h(
    "div",
    { class: "detail-inner" },
    header,
    _renderDetailInsights(row),
    fieldGrid(row),
  );
  // Called once, after every part that contains icons is in the tree.
  drawIcons(content);
  // The columns are counted at the time of drawing, so the cell spans those that are visible then.
  const cell = h("td", { colspan: _visibleColCount() }, content);
  return h("tr", { class: "detail-row" }, cell);
}

/** Returns undefined if there is nothing to say. */
export function _renderDetailInsights(row: WorkspaceRow): HTMLElement | undefined {
  // Compares with all rows and not just the filtered ones, so a filter does not change the
  // numbers.
  const stats = _txGroupStats(row, state.ALL_DATA);
  const recurring = state.RECURRING_MAP.get(row.id);
  if (!stats && !recurring) return undefined;
  const item = (glyph: string, ...content: Child[]) =>
    h("span", { class: "detail-insight" }, icon(glyph), h("span", {}, ...content));
  const link = { class: "link-btn", ...press("_openSimilarPopup", row.id) };
  return h(
    "div",
    { class: "detail-insights" },
    stats &&
      item(
        "activity",
        button(link, `${stats.count} transactions like this`),
        `${overDuration(stats)} Σ ${fmtAmt(stats.total)}`,
      ),
    recurring && item("repeat", _recurringLabelLong(recurring)),
  );
}

/**
 * The tag goes into the page as a text child and to the handler as an argument, so quotes or
 * markup in it stay plain text.
 */
function tagChip(id: number, tag: string): HTMLElement {
  const props = { class: "tag-remove", title: "Remove tag", "aria-label": `Remove tag ${tag}` };
  const remove = button({ ...props, ...press("removeTagFromTx", id, tag) }, "×");
  return h("span", { class: "row-tag" }, remove, tag);
}

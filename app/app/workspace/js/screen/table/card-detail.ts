/** The details of the open card, for the layout of a narrow window. */

import { button, type Child, h } from "#js/lib/dom.ts";
import { drawIcons } from "#js/lib/icons.ts";
import { fieldOf, isPresent, textOf } from "#js/lib/records.ts";
import { accountOf, balanceOf, catOf, subOf, tagsOf } from "#js/row-fields.ts";
import { press } from "../../kit/press.ts";
import { fmtAmt } from "../../model/formats.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { _renderDetailMore } from "../menus/find-menu.ts";
import { _renderDetailInsights } from "./detail.ts";

/** Any other type is shown as it is stored. */
const FRIENDLY_TYPES: ReadonlyMap<string, string> = new Map([
  ["ZELLE_OUT", "Zelle"],
  ["ZELLE_IN", "Zelle"],
  ["PAYPAL_MERCHANT", "PayPal"],
  ["PAYPAL_PERSON", "PayPal"],
  ["PAYPAL_UNKNOWN", "PayPal"],
  ["VENMO_OUT", "Venmo"],
  ["VENMO_IN", "Venmo"],
  ["CC_PAYMENT", "Credit Card"],
  ["INCOME", "Income"],
  ["INTEREST", "Income"],
  ["UNKNOWN", "Unknown"],
]);

export function cardDetail(row: WorkspaceRow): HTMLElement {
  // Built ahead of the tree because its length also decides whether the divider is drawn.
  const source = _renderParsedSourceMobile(row.parsed);
  const [cat, sub] = [catOf(row), subOf(row)];
  // A space follows each tag as a text node of its own, so two tags give four children. Without
  // the spaces, neighbouring tags would run together in copied text and have no place to wrap.
  const tags = tagsOf(row).flatMap((tag) => [h("span", { class: "row-tag" }, tag), " "]);
  const detail = h(
    "div",
    { class: "tx-card-detail" },
    line("Account", accountOf(row)),
    line("Category", sub ? `${cat} · ${sub}` : cat),
    line("Tags", ...(tags.length > 0 ? tags : ["—"])),
    _renderDetailMore(row),
    source.length > 0 && h("hr", { class: "tx-detail-divider" }),
    ...source,
    _renderDetailInsights(row),
    ...technicalBlock(row),
  );
  // Runs once the whole tree is put together, so that icons from the nested parts are included.
  drawIcons(detail);
  return detail;
}

/** Opens or closes what is shown of the payment's technical fields. */
export function _toggleTechnical(id: number): void {
  // Finds the block by the row's id. If that card is not in the document, both lookups give
  // undefined and nothing happens.
  const block = document.querySelector(`[data-tx-technical="${id}"]`);
  const isOpen = block?.classList.toggle("open");
  // Relies on technicalBlock placing the button directly before the block. An element put between
  // them would have its text overwritten instead.
  const toggle = block?.previousElementSibling;
  if (toggle) toggle.textContent = isOpen ? "Hide details" : "Show details";
}

export function _renderParsedSourceMobile(parsed: unknown): HTMLElement[] {
  return linesOf(parsed, { Merchant: "merchant", Memo: "purpose", Channel: "method" });
}

export function _renderParsedTechnicalMobile(parsed: unknown): HTMLElement[] {
  return linesOf(parsed, { Reference: "referenceId", Provider: "companyId" });
}

/**
 * Gives the button and the folded block as two siblings, which cardDetail spreads into the card.
 */
function technicalBlock(row: WorkspaceRow): HTMLElement[] {
  const type = textOf(row.type);
  const lines = [
    ...(type ? [line("Source", FRIENDLY_TYPES.get(type) ?? type)] : []),
    ...(isPresent(row.balance) ? [line("Balance", fmtAmt(balanceOf(row)))] : []),
    ..._renderParsedTechnicalMobile(row.parsed),
  ];
  // Without any line there is no button either, so the user gets no toggle that opens nothing.
  if (lines.length === 0) return [];
  // The action is given by name as a string, so renaming _toggleTechnical means changing this text
  // too.
  const toggle = { class: "quib-btn detail-tech-toggle", ...press("_toggleTechnical", row.id) };
  return [
    button(toggle, "Show details"),
    h("div", { class: "detail-technical", "data-tx-technical": row.id }, ...lines),
  ];
}

/**
 * Turns a map from label to field name into lines, in the order in which the map is written. A
 * field whose text comes out empty is left out: if only the merchant has text, the result is a
 * single Merchant line.
 */
function linesOf(parsed: unknown, names: Readonly<Record<string, string>>): HTMLElement[] {
  return Object.entries(names).flatMap(([label, name]) => {
    const value = textOf(fieldOf(parsed, name));
    return value ? [line(label, value)] : [];
  });
}

/**
 * Takes several children as the value, because the tags arrive as a list of elements and spaces.
 */
function line(label: string, ...value: Child[]): HTMLElement {
  return h(
    "div",
    { class: "tx-detail-row" },
    h("span", { class: "tx-detail-label" }, label),
    h("span", { class: "tx-detail-value" }, ...value),
  );
}

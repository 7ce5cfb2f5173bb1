/** The list's columns and its figures, where a view does not bring its own. */

import { inferBankSlug } from "#js/banks.ts";
import { classes, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { formatMoney, numberOf, toCents } from "#js/lib/money.ts";
import { isPresent } from "#js/lib/records.ts";
import {
  iconUrl,
  resolveCategoryIconSlug,
  resolveMerchantIconSlug,
  resolveMerchantName,
} from "#js/merchant-icons.ts";
import { cadenceOf, groupLineOf } from "#js/repeats.ts";
import {
  accountOf,
  amountOf,
  catOf,
  descriptionOf,
  shownDescriptionOf,
  subOf,
} from "#js/row-fields.ts";
import type { ColumnDefinition } from "#js/table/columns.ts";
import { createInCellIcon, createRichCell } from "#js/table/rich-cell.ts";
import type { Transaction } from "../../../data/store-adapter.ts";
import { diagnosticsLine, type TxnDiagnostics } from "./diagnostics.ts";
import { formatAmount, formatDate, mutedDash, toneOf } from "./format.ts";

export type TxnColumn = ColumnDefinition<Transaction>;

export interface ExtraColumn extends TxnColumn {
  /** "start", "end", a position, "before:KEY" or "after:KEY". Else, and without it, at the end. */
  insertAt?: string | number;
}

/** What the cells ask of their list. */
export interface ColumnSources {
  /** All that are loaded, shown or not. */
  getRows(): readonly Transaction[];
  /** Those among which rhythms are looked for. */
  getRecurringRows(): readonly Transaction[];
  getDiagnostics(row: Transaction): TxnDiagnostics | undefined;
}

/**
 * The cells call `sources` each time they are drawn, so the same columns serve whatever rows are
 * loaded by then.
 */
export function defaultColumns(sources: ColumnSources): TxnColumn[] {
  return [
    {
      key: "date",
      label: "Date",
      width: "100px",
      icon: "calendar",
      className: "txn-date",
      format: formatDate,
    },
    {
      key: "raw",
      label: "Description",
      minWidth: 180,
      icon: "file-text",
      format: (_, row) => descriptionCell(row, sources),
    },
    {
      key: "merchant",
      label: "Merchant",
      width: "160px",
      icon: "store",
      // Sorts by the resolved name that the cell shows; a row without one sorts as empty text.
      sortValue: (row) => resolveMerchantName(row) ?? "",
      format(_, row) {
        const name = resolveMerchantName(row);
        return name ? h("span", { class: "txn-merchant" }, name) : mutedDash();
      },
    },
    {
      key: "cat",
      label: "Category",
      width: "160px",
      icon: "folder",
      format: (_, row) => {
        const [cat, sub] = [catOf(row), subOf(row)];
        // A subcategory without a category is not shown: the label stays empty and the cell
        // becomes a dash. "Dining" and "Coffee" give "Dining · Coffee".
        const label = cat && [cat, sub].filter(Boolean).join(" · ");
        return iconCell(label, resolveCategoryIconSlug(cat, sub));
      },
    },
    {
      key: "sub",
      label: "Subcategory",
      width: "140px",
      hidden: true,
      icon: "tag",
      format: (_, row) => subOf(row) || mutedDash(),
    },
    {
      key: "account",
      label: "Account",
      width: "160px",
      icon: "wallet",
      format: (_, row) => iconCell(accountOf(row), inferBankSlug(accountOf(row))),
    },
    { ...moneyColumn("amount", "Amount"), icon: "dollar-sign", format: formatAmount },
    {
      ...moneyColumn("balance", "Balance"),
      hidden: true,
      icon: "scale",
      // A missing balance is a dash, whereas a missing amount goes through `formatAmount` and
      // leaves its cell empty.
      format: (balance) => (isPresent(balance) ? formatAmount(balance) : mutedDash()),
    },
    {
      key: "diagnostics",
      label: "Diagnostics",
      width: "320px",
      hidden: true,
      sortable: false,
      icon: "flask-conical",
      className: "txn-diagnostics",
      format: (_, row) => diagnosticsLine(sources.getDiagnostics(row)),
    },
  ];
}

/**
 * Gives a new array and leaves `columns` as it was. `leftOut` does not touch the extras, so a view
 * can replace a default column by one with the same key. Extras go in one by one and may name an
 * earlier extra as neighbour; of two at "start", the later one ends up first.
 */
export function arrangeColumns(
  columns: readonly TxnColumn[],
  leftOut: readonly string[] = [],
  extras: readonly ExtraColumn[] = [],
): TxnColumn[] {
  const arranged = columns.filter(({ key }) => !leftOut.includes(key));
  for (const { insertAt = "end", ...column } of extras) {
    arranged.splice(positionOf(insertAt, arranged), 0, column);
  }
  return arranged;
}

/** Of the rows that pass every filter, on all pages. */
export function defaultRenderStats(
  rows: readonly Transaction[],
  totalCount: number,
  searchTerm: string,
): Node {
  let [spent, income] = [0, 0];
  for (const row of rows) {
    const amount = amountOf(row);
    if (amount < 0) spent += amount;
    else income += amount;
  }
  // Binary fractions can miss zero by a hair: 0.3 of income against 0.1 and 0.2 spent leaves about
  // −5.6e-17. `toCents` comes first because the sign of the result picks the tone.
  const net = toCents(income + spent);
  // The tone is passed in rather than taken from the amount, as a spent sum of 0 would otherwise
  // be coloured as income.
  const dollars = (amount: number, tone: string) =>
    h("span", { class: tone }, formatMoney(amount, { form: "whole" }));
  const count = countText(rows.length, totalCount, searchTerm);
  return h(
    "div",
    { class: "txn-stats" },
    stat("hash", searchTerm ? "Transactions matching search" : "Transactions shown", count),
    stat("banknote-arrow-down", "Spent", dollars(spent, toneOf(-1))),
    stat("banknote-arrow-up", "Income", dollars(income, toneOf(1))),
    stat("banknote", "Cash flow", dollars(net, toneOf(net)), toneOf(net)),
  );
}

/** While searching, with the number of all that are loaded. */
export function countText(count: number, totalCount: number, searchTerm: string): string {
  // With 12 of 340 rows left, a search gives "12 of 340"; other filters alone give just "12".
  return searchTerm ? `${count} of ${totalCount}` : String(count);
}

function stat(glyph: string, name: string, figure: Node | string, tone?: string): HTMLElement {
  // The role lets the label count for assistive technology, which ignores a name on a plain span.
  const props = { class: classes("txn-stat", tone), role: "group", "aria-label": name };
  return h("span", { ...props, "data-tip": name }, icon(glyph), h("b", {}, figure));
}

/** A backup may hold its amounts as text, which would sort 200 after 1000. */
function moneyColumn(key: "amount" | "balance", label: string): TxnColumn {
  // An absent figure sorts as undefined, so that it is not taken for a real 0.
  const sortValue = (row: Transaction) => (isPresent(row[key]) ? numberOf(row[key]) : undefined);
  return { key, label, width: "110px", align: "right", sortValue };
}

function descriptionCell(row: Transaction, sources: ColumnSources): HTMLElement {
  // The group is counted over all loaded rows, so filtering the list does not change its line,
  // while the cadence has its own set of rows.
  const lines = [groupLineOf(row, sources.getRows()), cadenceOf(row, sources.getRecurringRows())];
  // "3 transactions over 2mo · Σ −$48" and "Monthly, around the 5th" become three phrases, each in
  // its own span; a missing line adds none.
  const phrases = lines.flatMap((line) => line?.split(" · ") ?? []);
  return createRichCell({
    leading: { src: iconUrl(resolveMerchantIconSlug(descriptionOf(row), catOf(row), subOf(row))) },
    status: row.needsReview,
    primary: shownDescriptionOf(row),
    subscript: phrases.map((phrase) => h("span", { class: "txn-phrase" }, phrase)),
  });
}

function iconCell(label: string, slug: string | undefined): HTMLElement {
  return label ? createInCellIcon({ src: iconUrl(slug), label, title: label }) : mutedDash();
}

function positionOf(insertAt: string | number, columns: readonly TxnColumn[]): number {
  // Goes to `splice` as it is: past the end it appends, and a negative one counts from the end.
  if (typeof insertAt === "number") return insertAt;
  if (insertAt === "start") return 0;
  // The pattern matches any text, so a bare key comes out with no side and is treated like
  // "after:". Among a and c, "before:c" and "after:a" both give 1.
  const [, side, neighbour] = /^(before:|after:)?(.*)$/s.exec(insertAt) ?? [];
  const index = insertAt === "end" ? -1 : columns.findIndex(({ key }) => key === neighbour);
  if (index < 0) return columns.length;
  return side === "before:" ? index : index + 1;
}

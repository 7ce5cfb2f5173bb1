/** Fits the columns to the table's width. The user's choices hold, except in a narrow window. */

import { clamp } from "#js/lib/clamp.ts";
import type { ColumnPickerOptions } from "#js/table/column-picker.ts";
import { parseCssWidth, type TableView } from "#js/table/table-view.ts";
import type { Transaction } from "../../../data/store-adapter.ts";
import type { TxnColumn } from "./columns.ts";

export interface ColumnFit {
  /** The table as the column picker is to see it, which then stores the user's own choices alone. */
  view: ColumnPickerOptions["view"];
  /** Before the first rows, which would else be drawn again for each column that gives way. */
  apply(): void;
  destroy(): void;
}

/** What the description needs to be read, and from where it has room to spare. */
const DESCRIPTION = { least: 200, ample: 280 };

/** The columns that give way to it in a narrow table, in this order. */
const GIVING_WAY = ["merchant", "account"];

/** A window this narrow shows no other columns than these, whatever the user has chosen. */
const NARROW = { query: "(width <= 768px)", keys: ["date", "raw", "amount"] };

/** The columns that grow in a wide table: by this share of the spare room, and at most so much. */
const GROWING = [
  { key: "cat", share: 2 / 3, most: 130 },
  { key: "merchant", share: 1 / 10, most: 100 },
  { key: "account", share: 1 / 20, most: 60 },
  { key: "amount", share: 1 / 20, most: 30 },
];

export function fitColumns(
  table: TableView<Transaction>,
  columns: readonly TxnColumn[],
): ColumnFit {
  const chosen: Record<string, boolean> = {};
  const widths = new Map(columns.map(({ key, width }) => [key, parseCssWidth(width) ?? 0]));

  const narrowWindow = matchMedia(NARROW.query);
  const isAllowed = (key: string) => !narrowWindow.matches || NARROW.keys.includes(key);

  /** What these columns leave for the description. */
  function roomBeside(shown: readonly TxnColumn[]): number {
    const own = table.getColumnWidths();
    return shown
      .filter(({ key }) => key !== "raw")
      .reduce((room, { key }) => room - (own[key] ?? widths.get(key) ?? 0), table.el.clientWidth);
  }

  /** Nothing gives way to a column that the user has added: the table scrolls sideways instead. */
  function keysGivingWay(): string[] {
    let shown = columns.filter(({ key, hidden }) => !hidden && chosen[key] !== false);
    const keys: string[] = [];
    for (const key of GIVING_WAY.filter((each) => !(each in chosen))) {
      if (roomBeside(shown) >= DESCRIPTION.least) break;
      keys.push(key);
      shown = shown.filter((column) => column.key !== key);
    }
    return keys;
  }

  function grow(): void {
    const isShown = table.getColumnVisibility();
    const spare = roomBeside(columns.filter(({ key }) => isShown[key])) - DESCRIPTION.ample;
    for (const { key, share, most } of GROWING) {
      table.configureWidth(key, (widths.get(key) ?? 0) + Math.floor(clamp(spare * share, 0, most)));
    }
  }

  function apply(): void {
    const givingWay = keysGivingWay();
    for (const { key, hidden } of columns) {
      const isWanted = chosen[key] ?? !(hidden || givingWay.includes(key));
      table.setColumnVisibility(key, isWanted && isAllowed(key));
    }
    grow();
  }

  const observer = new ResizeObserver(apply);
  observer.observe(table.el);
  narrowWindow.addEventListener("change", apply);
  table.on("columns-changed", grow);

  return {
    view: {
      ...table,
      // The picker does not offer a column that cannot be shown.
      getColumns: () =>
        table
          .getColumns()
          .map((info) => ({ ...info, hideable: info.hideable && isAllowed(info.key) })),
      getColumnVisibility: () => chosen,
      setColumnVisibility(key, visible) {
        chosen[key] = visible;
        return table.setColumnVisibility(key, visible && isAllowed(key));
      },
    },
    apply,
    destroy() {
      observer.disconnect();
      narrowWindow.removeEventListener("change", apply);
    },
  };
}

/** Makes the most of the table's width, for as long as the user has not said otherwise. */

import { clamp } from "../../../../../js/lib/clamp.ts";
import { readPref } from "../../../../../js/lib/prefs.ts";
import { parseCssWidth, type TableView } from "../../../../../js/table/table-view.ts";
import type { Transaction } from "../../../data/store-adapter.ts";
import type { TxnColumn } from "./columns.ts";

/** What the description needs to be read, and from where it has room to spare. */
const DESCRIPTION = { least: 200, ample: 280 };

/** The columns that give way to it in a narrow table, in this order. */
const GIVING_WAY = ["merchant", "account"];

/** The columns that grow in a wide one: by this share of the spare room, and at most so much. */
const GROWING = [
  { key: "cat", share: 2 / 3, most: 130 },
  { key: "merchant", share: 1 / 10, most: 100 },
  { key: "account", share: 1 / 20, most: 60 },
  { key: "amount", share: 1 / 20, most: 30 },
];

/** Once a choice of columns is stored under the key, none gives way. Gives the way to stop. */
export function fitColumns(
  table: TableView<Transaction>,
  columns: readonly TxnColumn[],
  choiceKey: string,
): () => void {
  const widthOf = (key: string) =>
    parseCssWidth(columns.find((each) => each.key === key)?.width) ?? 0;

  /** What the other columns, where they are shown, leave for the description. */
  function roomBeside(shown: Record<string, boolean>): number {
    const own = table.getColumnWidths();
    return columns
      .filter(({ key }) => key !== "raw" && shown[key])
      .reduce((room, { key }) => room - (own[key] ?? widthOf(key)), table.el.clientWidth);
  }

  function giveWay(): void {
    if (readPref(choiceKey) !== undefined) return;
    const shown = table.getColumnVisibility();
    for (const key of GIVING_WAY) shown[key] = true;
    for (const key of GIVING_WAY) {
      shown[key] = roomBeside(shown) >= DESCRIPTION.least;
      table.setColumnVisibility(key, shown[key]);
    }
  }

  function grow(): void {
    const spare = roomBeside(table.getColumnVisibility()) - DESCRIPTION.ample;
    for (const { key, share, most } of GROWING) {
      table.configureWidth(key, widthOf(key) + Math.floor(clamp(spare * share, 0, most)));
    }
  }

  function fit(): void {
    giveWay();
    grow();
  }

  const observer = new ResizeObserver(fit);
  observer.observe(table.el);
  table.on("columns-changed", grow);
  fit();
  return () => observer.disconnect();
}

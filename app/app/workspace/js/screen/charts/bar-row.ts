/** The row of the pivot panel and of the charts strip: a bar behind a name, an amount and a share. */

import { button, classes, h } from "#js/lib/dom.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import style from "#js/ui/pivot-chart.css?inline";
import { fmtCompact } from "../../model/formats.ts";
import type { PivotRow, PivotSectionKey } from "../../model/pivot.ts";

export interface BarRowLook {
  /** Identifies the row among all that are drawn: see `data-key`. */
  key: string;
  color: string;
  /** Gives the bar the colour of money in or out. Without it, the bar has the row's colour. */
  section?: PivotSectionKey;
  isChosen?: boolean;
  onPress(): void;
}

/** The last length of each bar, from which it grows or shrinks to the new one. */
const lengths = new Map<string, string>();

export function barRow({ label, amount, percent }: PivotRow, look: BarRowLook): HTMLElement {
  addStyleOnce("quib-pivot-chart-styles-v1", style);
  const { key, color, section, isChosen, onPress } = look;
  const names = classes("pc-row quib-menu-row", !section && "is-sub", isChosen && "is-chosen");
  const row = button(
    { class: names, "data-key": key, tabindex: -1, onclick: onPress },
    h("span", { class: "pc-bar", "data-section": section }),
    h("span", { class: "pc-dot" }),
    h("span", { class: "pc-row-label quib-cut", title: label }, label),
    h("span", { class: "pc-amt" }, fmtCompact(amount)),
    h("span", { class: "pc-pct" }, `${percent.toFixed(1)}%`),
  );
  const length = (percent / 100).toFixed(4);
  row.style.setProperty("--pc-row-from", lengths.get(key) ?? "0");
  row.style.setProperty("--pc-row-scale", length);
  row.style.setProperty("--pc-row-color", color);
  lengths.set(key, length);
  return row;
}

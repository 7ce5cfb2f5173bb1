/** A table as plain data, which can be stored with a notice and drawn anywhere. */

import { h } from "#js/lib/dom.ts";

export interface TextTable {
  head: readonly string[];
  rows: readonly (readonly string[])[];
}

/** A text that is cut for want of room is shown in full by its tooltip. */
export function textTable({ head, rows }: TextTable): HTMLTableElement {
  const row = (cells: readonly string[]) =>
    h("tr", {}, ...cells.map((text) => h("td", { title: text }, text)));
  return h(
    "table",
    { class: "text-table" },
    h("thead", {}, h("tr", {}, ...head.map((name) => h("th", {}, name)))),
    h("tbody", {}, ...rows.map(row)),
  );
}

/** The elements of the table, apart from the modules that draw into them, which import each other. */

import { h } from "#js/lib/dom.ts";
import { thead } from "./header.ts";

export const tbody = h("tbody", { id: "tbody" });
export const mainTable = h("table", { id: "mainTable", "data-view": 1 }, thead, tbody);
/** Stands for the rows until they have been read. */
export const tableSkeleton = h(
  "div",
  { id: "tableSkeleton", "aria-hidden": "true" },
  ...Array.from({ length: 12 }, () => h("div")),
);
export const tableWrap = h(
  "div",
  { id: "tableWrap", class: "table-wrap", "aria-busy": "true" },
  mainTable,
  tableSkeleton,
);

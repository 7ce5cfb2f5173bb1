/** What a list of 100,000 rows makes the widgets do. */

import { createTableView, sortRows, type TableView } from "../../app/app/js/table/table-view.ts";
import { createPivotChart } from "../../app/app/js/ui/pivot-chart.ts";
import "../kit/page-look.ts";
import { CHART_LOOK, COLUMNS, type Payment, paymentFilter, payments } from "../kit/payments.ts";
import { time } from "./time.ts";

const ROWS = payments(100_000);
const PAGE_SIZE = 100;

/** To the first page of the rows that meet a new condition, as most of them do. */
export function filterList(): Promise<number> {
  const filterState = paymentFilter();
  return timeInList(() => {
    filterState.add({ dim: "desc", op: "contains", value: "e" });
    return sortRows(filterState.filter(ROWS), COLUMNS, { key: "date", dir: "desc" });
  });
}

/** By the column that has the most different values. */
export function sortList(): Promise<number> {
  return timeInList(() => sortRows(ROWS, COLUMNS, { key: "amount", dir: "desc" }));
}

export function openBreakdown(): Promise<number> {
  showList();
  return time(createPivotChart(document.body, { ...CHART_LOOK, txns: ROWS }).open);
}

function timeInList(findRows: () => Payment[]): Promise<number> {
  const table = showList();
  return time(() => {
    table.setRows(findRows().slice(0, PAGE_SIZE));
    table.el.getBoundingClientRect();
  });
}

/** Laid out, as it is when the user does something with it. */
function showList(): TableView<Payment> {
  const rows = ROWS.slice(0, PAGE_SIZE);
  const table = createTableView(document.body, { columns: COLUMNS, rows });
  table.el.getBoundingClientRect();
  return table;
}

/** What a list of 100,000 rows makes the widgets do. */

import { createTableView, sortRows, type TableView } from "#js/table/table-view.ts";
import { createPivotChart } from "#js/ui/pivot-chart.ts";
import "../kit/page-look.ts";
import { CHART_LOOK, COLUMNS, type Payment, paymentFilter, payments } from "../kit/payments.ts";
import { AN_INSTANT, type Figure } from "./figure.ts";
import { atRest, time } from "./time.ts";

const ROWS = payments(100_000);
const PAGE_SIZE = 100;

export const figures: Figure[] = [
  {
    work: "widgets: filter 100,000 rows and show their first page",
    measure: filterList,
    yardstick: AN_INSTANT,
    goal: 1,
  },
  {
    work: "widgets: sort them by amount and show their first page",
    measure: sortList,
    yardstick: AN_INSTANT,
    goal: 1.5,
  },
  {
    work: "widgets: open their spending breakdown",
    measure: openBreakdown,
    yardstick: AN_INSTANT,
    goal: 1.5,
  },
];

/** To the first page of the rows that meet a new condition, as most of them do. */
function filterList(): Promise<number> {
  const filterState = paymentFilter();
  return timeInList(() => {
    filterState.add({ dim: "desc", op: "contains", value: "e" });
    return sortRows(filterState.filter(ROWS), COLUMNS, { key: "date", dir: "desc" });
  });
}

/** By the column that has the most different values. */
function sortList(): Promise<number> {
  return timeInList(() => sortRows(ROWS, COLUMNS, { key: "amount", dir: "desc" }));
}

async function openBreakdown(): Promise<number> {
  await showList();
  return time(createPivotChart(document.body, { ...CHART_LOOK, txns: ROWS }).open);
}

async function timeInList(findRows: () => Payment[]): Promise<number> {
  const table = await showList();
  return time(() => {
    table.setRows(findRows().slice(0, PAGE_SIZE));
    table.el.getBoundingClientRect();
  });
}

/** Painted and at rest, as it is when the user does something with it. */
async function showList(): Promise<TableView<Payment>> {
  const rows = ROWS.slice(0, PAGE_SIZE);
  const table = createTableView(document.body, { columns: COLUMNS, rows });
  await atRest();
  return table;
}

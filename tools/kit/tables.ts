/** The kit's page: a whole list as a view puts it together, and tables and toolbars by themselves. */

import { h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { createBatchActions } from "#js/table/batch-actions.ts";
import { createColumnPicker } from "#js/table/column-picker.ts";
import type { FilterState } from "#js/table/filter-state.ts";
import { createInCellIcon, createRichCell } from "#js/table/rich-cell.ts";
import { createTableView, sortRows, type TableView } from "#js/table/table-view.ts";
import { type AddFilterMenu, openAddFilterMenu } from "#js/ui/add-filter-menu.ts";
import { openContextMenu } from "#js/ui/context-menu.ts";
import { createDateRangePicker, formatDateFilterLabel } from "#js/ui/date-picker.ts";
import { createPager } from "#js/ui/pager.ts";
import { createPivotChart } from "#js/ui/pivot-chart.ts";
import { createTableToolbar, type TableToolbar } from "#js/ui/table-toolbar.ts";
import {
  CHART_LOOK,
  COLUMNS,
  ICONS,
  LONG_WORD,
  type Payment,
  paymentFilter,
  payments,
} from "./payments.ts";
import { click, opened, type Section, tell } from "./specimen.ts";

const PAGE_SIZE = 100;
const NEWEST_FIRST = { key: "date", dir: "desc" } as const;
const rowKey = ({ id }: Payment) => id;

/**
 * Filter and sort changes both lead to showFirstPage, which works out the passing rows anew; the
 * pager leads to showPage, which only cuts another slice from them. The table itself never holds
 * more than one page.
 */
export function showList({ specimen }: Section): void {
  const all = payments(100_000);
  const host = specimen("100,000 rows behind it", { width: "full", height: 400, boxed: true });
  const filterState = paymentFilter();
  // The toolbar is made before the table, as both are given the same host.
  const toolbar = filterToolbar(host, filterState);
  const table = createTableView(host, {
    columns: COLUMNS,
    rowKey,
    selectable: "multi",
    density: "compact",
    defaultSort: NEWEST_FIRST,
  });
  // These callbacks use page, which is declared further down. That works because they run on a
  // click; a call while the pager is being made would fail.
  const pager = createPager(toolbar.pagerEl, {
    onPrev: () => showPage(page - 1),
    onNext: () => showPage(page + 1),
  });
  let passing = all;
  let page = 0;

  function showPage(wanted: number): void {
    page = wanted;
    // On page 2, counted from 0, first is 200, the rows are those at 200 to 299 and the text reads
    // "201–300".
    const first = page * PAGE_SIZE;
    const rows = passing.slice(first, first + PAGE_SIZE);
    const total = passing.length.toLocaleString();
    table.setRows(rows);
    toolbar.setStats(h("span", {}, `${total} payments`));
    const info = `${first + 1}–${first + rows.length} of ${total}`;
    // Rounded up so that a part of a page counts: 250 payments make 3 pages.
    pager.setState({ page, totalPages: Math.ceil(passing.length / PAGE_SIZE), info });
  }

  function showFirstPage(): void {
    // The sorting is done here over all the passing rows, because the table could only put its own
    // hundred in order.
    passing = sortRows(filterState.filter(all), COLUMNS, table.getSort());
    // Back to the start, since a shorter list may no longer have the page that was shown.
    showPage(0);
  }

  // Passed as a function because passing is replaced with each change; the array itself would
  // leave the charts with the first one.
  addListTools(toolbar, () => passing);
  createColumnPicker(toolbar.trailingEl, { view: table, icon: "columns-3", chromeless: true });
  addRowActions(table);
  filterState.on("change", showFirstPage);
  table.on("sort", showFirstPage);
  // Neither event has fired yet, so the first rows have to be asked for.
  showFirstPage();
}

function filterToolbar(host: HTMLElement, filterState: FilterState<Payment>): TableToolbar {
  // Holds the menu while it is open, so a second press of the button closes it. onClose clears it
  // however the menu was closed, or the next press would close a menu that has gone.
  let menu: AddFilterMenu | undefined;
  const onClose = () => {
    menu = undefined;
  };
  return createTableToolbar(host, {
    filterState,
    onAddFilter(button) {
      if (menu) menu.close();
      else menu = openAddFilterMenu(button, { filterState, onClose });
    },
    onOpenHistory(button) {
      // Places the menu at the button's left edge, 4 pixels below it, and closing it gives the
      // button the focus back.
      const { left: x, bottom } = button.getBoundingClientRect();
      const items = [{ label: "No history yet", disabled: true }];
      openContextMenu({ x, y: bottom + 4, items, onClose: () => button.focus() });
    },
  });
}

/**
 * The dates and the charts only report what was chosen in a toast; nothing here changes the
 * filters.
 */
function addListTools({ trailingEl }: TableToolbar, getTxns: () => Payment[]): void {
  createDateRangePicker(trailingEl, {
    getYears: () => [2024, 2025, 2026],
    onChange: (value) => tell(`Dates: ${formatDateFilterLabel(value)}`),
  });
  const chart = { ...CHART_LOOK, getTxns, onFilterAdd: ({ key = "" }) => tell(`Filter: ${key}`) };
  createPivotChart(trailingEl, chart);
  createPivotChart(trailingEl, { ...chart, variant: "pie", icon: "chart-pie" });
}

function addRowActions(table: TableView<Payment>): void {
  table.on("row-activate", ({ key, row }) => {
    // collapseRow tells whether there was an open row to close, so activating a row switches its
    // details on and off.
    if (!table.collapseRow(key)) table.expandRow(key, details(row));
  });
  table.on("row-contextmenu", ({ selection, x, y, event }) => {
    // Keeps the browser's own menu from opening as well.
    event.preventDefault();
    // Read now, because the browser clears currentTarget once the event has been handled, and
    // onClose runs later, to give the row its focus back.
    const { currentTarget: line } = event;
    const items = [
      { label: "Edit…", disabled: selection.length > 1, onClick: () => tell("Edit") },
      { divider: true },
      { label: "Delete", destructive: true, onClick: () => tell(`Delete ${selection.length}`) },
    ];
    openContextMenu({ x, y, items, onClose: () => line instanceof HTMLElement && line.focus() });
  });
}

function details({ desc, sub, account }: Payment): HTMLElement {
  return h("p", { class: "kit-padded" }, `${desc} · ${sub} · paid from ${account}`);
}

export function showTables({ specimen }: Section): void {
  const frame = { width: 600, boxed: true };
  const config = { rows: payments(5), columns: COLUMNS, rowKey };

  const comfy = createTableView(specimen("Comfy, sorted, selected, expanded", frame), {
    ...config,
    selectable: "multi",
    defaultSort: { key: "amount", dir: "asc" },
  });
  // Rows are named by rowKey, so these are the payments with ids 1 and 3, wherever the sorting by
  // amount puts them. The next line expands the one with id 2.
  comfy.setSelection([1, 3]);
  comfy.expandRow(2, h("p", { class: "kit-padded" }, "Whatever the caller puts under a row."));

  const actions = [
    { id: "review", label: "Mark reviewed", run: () => tell("Reviewed") },
    { id: "delete", label: "Delete", danger: true, run: () => tell("Deleted") },
  ];
  // The parts depend on this order: the selection column goes into the table's columns, the table
  // is then attached, the strip is mounted in it, and only then are two checkboxes clicked to fill
  // the strip.
  const batch = createBatchActions<Payment>({ rowKey, actions });
  const checked = createTableView(specimen("Compact, with batch actions", frame), {
    ...config,
    density: "compact",
    columns: [batch.selectionColumn(), ...COLUMNS],
  });
  batch.attach(checked);
  batch.mountStrip(checked.el).el.classList.add("kit-in-flow");
  click(checked.el, '.tv-ba-cb[data-row-key="0"]', '.tv-ba-cb[data-row-key="2"]');

  // The cells hold finished elements, which have no order to sort by, so both columns switch
  // sorting off.
  createTableView(specimen("Rich cells", frame), {
    rows: richRows(),
    selectable: "single",
    columns: [
      { key: "main", label: "Rich cell", sortable: false },
      { key: "mark", label: "In-cell icon", width: 150, sortable: false },
    ],
  }).setSelection([0]);
  createTableView(specimen("Empty", frame), { columns: COLUMNS, emptyText: "No payments match." });
}

/**
 * Covers a cell with everything, one with an empty logo, a status and an overlong name, and one
 * with only its text.
 */
function richRows(): { main: HTMLElement; mark: HTMLElement }[] {
  const actions = [
    { icon: icon("check"), title: "Mark reviewed", onClick: () => tell("Reviewed") },
    { icon: icon("x"), title: "Dismiss", onClick: () => tell("Dismissed") },
  ];
  const leading = { src: `${ICONS}netflix.svg` };
  const subscript = ["12 payments", "Monthly, around the 15th"];
  return [
    {
      main: createRichCell({ leading, primary: "Netflix", subscript, actions }),
      mark: createInCellIcon({ src: `${ICONS}chase.svg`, label: "Chase Checking" }),
    },
    {
      main: createRichCell({
        leading: {},
        status: true,
        primary: LONG_WORD,
        secondary: "SEPA",
        actions,
      }),
      mark: createInCellIcon({ label: LONG_WORD, title: LONG_WORD }),
    },
    { main: createRichCell({ primary: "No logo" }), mark: createInCellIcon({ fallback: "visa" }) },
  ];
}

export function showToolbars({ specimen, picture }: Section): void {
  // chips says how many filters to start with: 0 adds none, 1 the amount and 2 the category as
  // well. Each toolbar has its own filter state.
  const toolbar = (caption: string, width: number, chips: number) => {
    const filterState = paymentFilter();
    if (chips > 0) filterState.add({ dim: "amount", op: "gt", value: 50 });
    if (chips > 1) filterState.add({ dim: "cat", op: "in", value: ["Dining"] });
    const made = filterToolbar(specimen(caption, { width, boxed: true }), filterState);
    made.setStats("<span><b>1,203</b> payments</span><span>In <b>$8,120.00</b></span>");
    addListTools(made, () => payments(200));
    createPager(made.pagerEl, { initialState: { page: 0, totalPages: 9, info: "1–25 of 1,203" } });
    return made;
  };
  toolbar("Wide", 900, 2);
  toolbar("Narrow", 300, 1);
  toolbar("Without a filter", 560, 0);
  const tight = toolbar("Tight", 150, 2);
  // It spills at the next frame.
  requestAnimationFrame(() => {
    click(tight.el, "[data-adaptive-more]");
    // Only the panel that is not hidden is wanted, as the other toolbars may have panels of their
    // own.
    picture("Its panel", opened(".quib-toolbar-more-panel:not([hidden])"));
    // The same button closes the panel again once it has been copied.
    click(tight.el, "[data-adaptive-more]");
  });

  const pagers = specimen("Pager: first, middle and last page");
  pagers.classList.add("pager-show-info");
  for (const page of [0, 1, 2]) {
    // Pages of 25: page 1 is the middle one and reads "26–50 of 75".
    const info = `${page * 25 + 1}–${page * 25 + 25} of 75`;
    createPager(pagers.appendChild(h("div")), { initialState: { page, totalPages: 3, info } });
  }
}

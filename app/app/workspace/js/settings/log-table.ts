/** The table of the log viewer with its filters. The viewer loads this module when it first opens. */

import { button, setChildren } from "#js/lib/dom.ts";
import { textOf } from "#js/lib/records.ts";
import { capitalized } from "#js/lib/text.ts";
import type { ColumnDefinition } from "#js/table/columns.ts";
import { createFilterBar } from "#js/table/filter-bar.ts";
import { createFilterState, type FilterDims } from "#js/table/filter-state.ts";
import { createFilterTextEntry } from "#js/table/filter-text-entry.ts";
import { createTableView } from "#js/table/table-view.ts";
import type { LogRow } from "./log-rows.ts";

export interface LogTable {
  destroy(): void;
}

interface Places {
  rail: HTMLElement;
  search: HTMLElement;
  bar: HTMLElement;
  body: HTMLElement;
}

const LEVELS = ["DEBUG", "INFO", "WARN", "ERROR"];

const _LOG_LEVEL_CHIPS = ["all", ...LEVELS];

const _LOG_DIMS: FilterDims<LogRow> = {
  ts: {
    label: "Time",
    type: "date",
    // Text that is no date gives NaN, which is false in any comparison by < or >.
    accessor: ({ ts }) => Date.parse(textOf(ts)),
    // Throws for what is no time, which is then shown as it was typed.
    formatValue: (value) => new Date(Number(value)).toISOString().slice(0, 19).replace("T", " "),
  },
  level: { label: "Level", type: "enum", options: LEVELS },
  scope: { label: "Scope", type: "string" },
  msg: { label: "Message", type: "string" },
  _search: {
    label: "Search",
    type: "string",
    // The data is searched as JSON, so typing "rows":3 finds an entry whose data is {"rows":3}.
    accessor: ({ scope, msg, data }) => `${textOf(scope)} ${textOf(msg)} ${jsonOf(data)}`,
  },
};

const COLUMNS: ColumnDefinition<LogRow>[] = [
  {
    key: "ts",
    label: "Time",
    width: "80px",
    className: "log-ts",
    // Cuts the time of day out of an ISO timestamp: 2026-05-04T10:11:12.345Z gives 10:11:12, still
    // in UTC. A row without a time gets an empty cell.
    format: (ts) => textOf(ts).slice(11, 19),
  },
  {
    key: "level",
    label: "Level",
    width: "50px",
    className: (row) => `log-level log-level-${levelOf(row)}`,
    format: (_, row) => levelOf(row),
  },
  { key: "scope", label: "Scope", width: "160px", className: "log-scope", format: textOf },
  { key: "msg", label: "Message", className: "log-msg", format: textOf },
  { key: "data", label: "Data", className: "log-data", format: jsonOf },
];

/**
 * Ties the chips, the text entry, the filter bar and the table to one filter state, whose change
 * event filters the full list of rows anew. The caller ends it with destroy.
 */
export function _mountLogViewer({ rail, search, bar, body }: Places, rows: LogRow[]): LogTable {
  const filterState = createFilterState({ dims: _LOG_DIMS });
  /** The condition that the chips have added. Typed ones are independent of it. */
  let levelPredicate: string | undefined;

  const chips = _LOG_LEVEL_CHIPS.map((level) =>
    button(
      { "data-log-level": level, onclick: () => _setLogLevel(level) },
      capitalized(level.toLowerCase()),
    ),
  );
  setChildren(rail, ...chips);
  search.replaceChildren();
  const entry = createFilterTextEntry(search, {
    filterState,
    defaultDim: "_search",
    placeholder: "Search…  level:ERROR  scope~bank",
  });
  entry.el.classList.add("log-viewer-search");
  bar.replaceChildren();
  const filterBar = createFilterBar(bar, {
    filterState,
    emptyText: "",
    showMode: false,
  });
  // Takes away the loading message that the viewer has put here.
  body.replaceChildren();
  const table = createTableView<LogRow>(body, {
    // Entries have no id and can repeat word for word, so the position serves as the key.
    rowKey: (_, index) => index,
    density: "compact",
    emptyText: "No matching log entries.",
    defaultSort: null,
    columns: COLUMNS.map((column) => ({ ...column, sortable: false })),
  });
  // The first draw below is explicit, as nothing has changed the filter yet.
  filterState.on("change", showMatches);
  markChip("all");
  showMatches();

  function showMatches(): void {
    table.setRows(filterState.filter(rows));
    table.showTop();
  }

  // Removes the chips' previous condition before it adds the next, so two clicks on ERROR leave
  // one condition. Typed conditions stay: ERROR together with a typed level:warn matches nothing.
  function _setLogLevel(level: string): void {
    markChip(level);
    if (levelPredicate) filterState.remove(levelPredicate);
    levelPredicate =
      level === "all" ? undefined : filterState.add({ dim: "level", op: "eq", value: level });
  }

  function markChip(level: string): void {
    for (const chip of chips) chip.ariaPressed = String(chip.dataset.logLevel === level);
  }

  return {
    // The chips stay in the rail, which the caller empties.
    destroy() {
      entry.destroy();
      filterBar.destroy();
      table.destroy();
    },
  };
}

/**
 * A missing or empty level counts as INFO, the level that parseLogLine gives to plain text.
 */
function levelOf({ level }: LogRow): string {
  return textOf(level) || "INFO";
}

/**
 * JSON.stringify returns undefined, not text, for undefined, which would put that word into the
 * searched text.
 */
function jsonOf(data: unknown): string {
  return data === undefined ? "" : JSON.stringify(data);
}

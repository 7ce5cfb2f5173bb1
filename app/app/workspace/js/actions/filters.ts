/** The filter pass, in which every change of a filter, of the order or of the rows ends. */

import { createLogger } from "@quibra/logger";
import { runPipeline } from "../model/pipeline.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";

const log = createLogger("Filters");

/** Finds the rows to show anew. It returns to the first page and closes an open detail row. */
export function applyFilters(): void {
  Object.assign(state, runPipeline(state), { page: 0, expandedRow: undefined });
  logPass();
  events.emit("filtered");
}

/** Sorts by another column, or by the same one in the other direction. */
export function sortBy(col: string): void {
  state.sortDir = col === state.sortCol && state.sortDir === -1 ? 1 : -1;
  state.sortCol = col;
  applyFilters();
}

function logPass(): void {
  const { ALL_DATA, filtered, filteredBase, dateFilter, ACCOUNTS } = state;
  const selected = ACCOUNTS.filter((account) => account.selected).length;
  log.info(
    `Applied: ${ALL_DATA.length} → ${filtered.length} (base=${filteredBase.length}), ` +
      `date=${dateFilter.type}, accts=${selected}, ` +
      `tblFilters=${state.tableFilters.conditions.length}, chips=${state._activeFilters.length}`,
  );
}

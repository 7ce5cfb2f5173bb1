/** A snapshot of the filters, for the console. */

import { state } from "./state.ts";

/**
 * Later changes to the table filters or the sub-pivot map leave the snapshot as it was, since both
 * are copied here. `dateFilter` is handed over by reference. Active filters and accounts keep two
 * fields each.
 */
export function _debugState(): object {
  const { ALL_DATA, filtered, filteredBase, dateFilter, sortCol, sortDir } = state;
  return {
    allDataCount: ALL_DATA.length,
    filteredCount: filtered.length,
    filteredBaseCount: filteredBase.length,
    dateFilter,
    pivotDim: state._pivotDim,
    subPivotExpanded: Object.fromEntries(state._subPivotExpanded),
    activeFilters: state._activeFilters.map(({ type, value }) => ({ type, value })),
    tableFilters: structuredClone(state.tableFilters),
    accounts: state.ACCOUNTS.map(({ label, selected }) => ({ label, selected })),
    sortCol,
    sortDir,
  };
}

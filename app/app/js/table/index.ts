/** Re-exports the table and its filter widgets. */

export { createBatchActions } from "./batch-actions.ts";
export { createColumnPicker } from "./column-picker.ts";
export { createFilterBar, formatChipValue } from "./filter-bar.ts";
export { createFilterMenu } from "./filter-menu.ts";
export { createFilterState, evaluatePredicate } from "./filter-state.ts";
export {
  createFilterTextEntry,
  parseExpression,
  parseToken,
  tokenize,
} from "./filter-text-entry.ts";
export {
  createTableView,
  createTableView as createTable,
  defaultCmp,
  normalizeColumn,
  sortRows,
} from "./table-view.ts";

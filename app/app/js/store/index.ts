/** Re-exports the store's public operations and record types for the facade, `js/store.ts`. */

export * from "./accounts.ts";
export { exportJSON, importJSON } from "./backup.ts";
export type { Backup } from "./backup-format.ts";
export * from "./batch-edits.ts";
export { _resetDB, getDB } from "./connection.ts";
export * from "./documents.ts";
export {
  countDovets,
  type Dovet,
  type DovetFilters,
  getDovet,
  getDovetByCode,
  listDovets,
  patchDovet,
  restoreDovet,
  saveDovet,
  softDeleteDovet,
} from "./dovets.ts";
export { type DuplicateCheck, findDuplicates, type StoredDuplicate } from "./duplicates.ts";
export * from "./import-history.ts";
export * from "./rules.ts";
export {
  clearAllData,
  clearTransactions,
  deleteTransactionsByIds,
  getLatestTransactions,
  getTransactionCount,
  getTransactions,
  type ImportResult,
  importTransactions,
  migrateEntertainment,
  type Override,
  storeNewRows,
  type Transaction,
  type TransactionFields,
  type TransactionFilters,
  updateTransaction,
} from "./transactions.ts";
export {
  clearStack,
  getStack,
  popStack,
  pushStack,
  type StackName,
  type StoredUndoEntry,
  type UndoEntry,
} from "./undo-stacks.ts";

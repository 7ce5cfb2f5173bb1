/*
 * Compares the names that the store module exports at run time with a fixed list, so adding or
 * removing an export fails until the list agrees. Exported types are erased and do not count.
 */
import { expect, test } from "vitest";
import * as store from "./store.ts";

test("the facade offers the store's operations and none of its inner workings", () => {
  const names = `
    getDB _resetDB findDuplicates storeNewRows exportJSON importJSON
    importTransactions deleteTransactionsByIds getTransactions updateTransaction
    clearTransactions clearAllData migrateEntertainment getTransactionCount getLatestTransactions
    getAccounts addAccount updateAccountMeta renameAccount mergeAccounts
    recordImport getImportHistory clearImportHistory getStack pushStack popStack clearStack
    getRules addRule updateRule deleteRule
    batchUpdateTag batchUpdateCategory batchUpdate batchRestore
    saveDovet getDovet getDovetByCode listDovets softDeleteDovet restoreDovet countDovets
    saveDocument getDocument getDocumentByCode listDocuments softDeleteDocument restoreDocument
    archiveDocument unarchiveDocument countDocuments saveDocumentReconciled markDocumentFileStale
    patchDocument patchDovet parseSourcePath`;
  // Sorting both sides leaves the list free in its order, and trimming keeps the leading line
  // break from yielding an empty name.
  expect(Object.keys(store).sort()).toEqual(names.trim().split(/\s+/).sort());
});

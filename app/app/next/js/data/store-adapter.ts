/** The one door through which the shell and its views reach stored data. It keeps nothing itself. */

import { type AccountSummary, summarizeAccounts } from "#js/balances.ts";
import { parseDate } from "#js/lib/days.ts";
import { getAccounts, getTransactions } from "#js/store.ts";

export type { AccountSummary } from "#js/balances.ts";
export { restoreBackup as importJSON } from "#js/import/restore.ts";
export { applyDovetMigration } from "#js/store/dovets.ts";
export { checkAndRecoverBackup, type RecoveryNotice } from "#js/store/recovery.ts";
export {
  archiveDocument,
  clearAllData,
  type Document,
  type Dovet,
  deleteTransactionsByIds,
  exportJSON,
  getAccounts as listAccounts,
  getDocument,
  getDocumentByCode,
  getDovet,
  getDovetByCode,
  getLatestTransactions as listLatestTransactions,
  getTransactionCount as countTransactions,
  getTransactions as listTransactions,
  listDocuments,
  listDovets,
  markDocumentFileStale,
  parseSourcePath,
  patchDocument,
  patchDovet,
  type Reconciliation,
  renameAccount,
  restoreDocument,
  restoreDovet,
  saveDocument,
  saveDocumentReconciled,
  saveDovet,
  softDeleteDocument,
  softDeleteDovet,
  type Transaction,
  unarchiveDocument,
  updateAccountMeta,
  updateTransaction,
} from "#js/store.ts";

/** As of a day or a moment; without one, after all that is stored. */
export async function getAccountSummaries(asOf?: string | Date): Promise<AccountSummary[]> {
  const [transactions, accounts] = await Promise.all([getTransactions(), getAccounts()]);
  return summarizeAccounts(transactions, accounts, parseDate(asOf));
}

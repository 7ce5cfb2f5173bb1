/** The one door through which the shell and its views reach stored data. */

export { checkAndRecoverBackup, type RecoveryNotice } from "../../../js/store/recovery.ts";
export { getTransactionCount as countTransactions } from "../../../js/store.ts";

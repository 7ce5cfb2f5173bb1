/** The one door through which the shell and its views reach stored data. */

export { getTransactionCount as countTransactions } from "../../../js/store.ts";

/** The one door through which the shell and its views reach stored data. */

import { idbCount } from "../../../js/store/connection.ts";
import { getDB } from "../../../js/store.ts";

export async function countTransactions(): Promise<number> {
  const db = await getDB();
  return idbCount(db.transaction("transactions").objectStore("transactions"));
}

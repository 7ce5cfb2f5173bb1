/** Each file of page tests begins with empty storage: the one before it has run in the same browser. */

import { requestResult } from "../app/app/js/lib/idb.ts";

localStorage.clear();
const databases = await indexedDB.databases();
await Promise.all(databases.map(({ name = "" }) => requestResult(indexedDB.deleteDatabase(name))));

import { requestResult } from "#js/lib/idb.ts";
import { getDB } from "#js/store.ts";
import type { Yardstick } from "./figure.ts";
import { time } from "./time.ts";

/** The yardstick for opening a view that needs every stored row. */
export const READING_ALL: Yardstick = {
  name: "reading them with getAll",
  async measure() {
    const store = (await getDB()).transaction("transactions").objectStore("transactions");
    return time(() => requestResult(store.getAll()));
  },
};

/** Opening the database. Import little here: after many modules, the browser opens it slowly. */

import { requestResult } from "#js/lib/idb.ts";
import { DB_NAME, getDB } from "#js/store/connection.ts";
import type { Figure } from "./figure.ts";
import { time } from "./time.ts";

export const figures: Figure[] = [
  {
    work: "open the database",
    measure: () => time(getDB),
    yardstick: {
      name: "the browser's own opening",
      measure: () => time(() => requestResult(indexedDB.open(DB_NAME))),
    },
    goal: 5,
  },
];

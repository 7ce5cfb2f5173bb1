/** The line in a row that says how often its payment came. */

import { summaryText } from "../../model/insights.ts";
import { state } from "../../state/state.ts";
import { topRows } from "./selection.ts";

/** Adds to the drawn rows how regularly their payments recur, which is found after the first paint. */
export function completeSummaries(): void {
  for (const top of topRows()) {
    const line = top.querySelector(".desc-summary");
    const row = line && state.filtered.find(({ id }) => id === Number(top.dataset.id));
    if (!row) continue;
    line.textContent = summaryText(row, state.ALL_DATA, state.RECURRING_MAP.get(row.id));
  }
}

/** Banks list payments from the newest down or from the oldest up. */

import type { CsvRow } from "../csv/csv-core.ts";
import { countSteps, exactSteps } from "../csv/running-balance.ts";

/**
 * The rows of a file, turned round where it runs backward in time. Its days tell that; where they do
 * not, as in a file of one day, its balances do.
 */
export function oldestFirst(rows: readonly CsvRow[]): readonly CsvRow[] {
  const reversed = rows.toReversed();
  const lead =
    laterDays(reversed) - laterDays(rows) ||
    exactSteps(countSteps(reversed)) - exactSteps(countSteps(rows));
  return lead > 0 ? reversed : rows;
}

/** How often a row is of a later day than the one before it. */
function laterDays(rows: readonly CsvRow[]): number {
  return rows.filter(({ date }, index) => date > (rows[index - 1]?.date ?? date)).length;
}

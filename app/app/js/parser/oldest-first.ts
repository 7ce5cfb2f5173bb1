/** Banks list payments from the newest down or from the oldest up. */

import type { CsvRow } from "../csv/csv-core.ts";
import { countSteps, exactSteps } from "../csv/running-balance.ts";
import { groupBy } from "../lib/lists.ts";

/**
 * The rows of a file, turned round where its days run backward. The rows of one day go with them,
 * unless their balances tell that they run the other way.
 */
export function oldestFirst(rows: readonly CsvRow[]): readonly CsvRow[] {
  const reversed = rows.toReversed();
  const byDay = laterDays(reversed) > laterDays(rows) ? reversed : rows;
  const turned = [...groupBy(byDay, ({ date }) => date).values()].flatMap((day) => day.reverse());
  return exactSteps(countSteps(turned)) > exactSteps(countSteps(byDay)) ? turned : byDay;
}

/** How often a row is of a later day than the one before it. */
function laterDays(rows: readonly CsvRow[]): number {
  return rows.filter(({ date }, index) => date > (rows[index - 1]?.date ?? date)).length;
}

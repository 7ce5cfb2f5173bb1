/** Records which kinds of filters are in use, once the user has stopped changing them. */

import { ActionType, actionLog } from "@quibra/actions";
import { isAllDates } from "#js/filters.ts";
import { isDefaultSelection } from "../model/filter-summary.ts";
import { state } from "../state/state.ts";

const SETTLE_MS = 2000;

/**
 * Shared by all calls, so at most one record is pending.
 */
let settling: ReturnType<typeof setTimeout> | undefined;

/** Called after every pass. */
export function recordFilterUseSoon(): void {
  clearTimeout(settling);
  // The state is read when the timer fires, so a run of quick changes gives one record, of the
  // last state.
  settling = setTimeout(recordFilterUse, SETTLE_MS);
}

function recordFilterUse(): void {
  const { types, tags, debits, credits } = state.filterState;
  const inUse = {
    search: state.search !== "",
    category: !isDefaultSelection(state.CAT_TREE),
    tag: tags.size > 0,
    type: types.size > 0 || debits || credits,
    date: !isAllDates(state.dateFilter),
  };
  // The order is that of the keys above: a search together with a tag gives "search+tag".
  const filter_id = Object.entries(inUse)
    .flatMap(([kind, isInUse]) => (isInUse ? kind : []))
    .join("+");
  // Clearing all filters is not recorded.
  if (filter_id === "") return;
  actionLog.record(ActionType.FILTER_APPLIED, { filter_id, match_count: state.filtered.length });
}

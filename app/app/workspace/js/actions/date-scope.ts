/** The stretch of time that is shown, and how the date panel picks it. */

import type { DateFilter, DatePreset } from "#js/ui/date-picker.ts";
import { closeAllDropdowns } from "../kit/dropdown.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";
import { applyFilters } from "./filters.ts";

export function setDatePreset(value: DatePreset): void {
  choosePreset(value);
  finishPick();
}

/** Changes the preset without a pass. */
export function choosePreset(value: DatePreset): void {
  choose({ ...state.dateFilter, type: "preset", value });
  state.lastDatePreset = value;
}

export function setDateYear(year: number): void {
  choose({ ...state.dateFilter, type: "year", year });
  state.rangeYear = year;
  finishPick();
}

/** Shows the months of another year. What is filtered stays as it is until one is pressed. */
export function shiftRangeYear(years: number): void {
  state.rangeYear += years;
  state.rangeAnchor = undefined;
  events.emit("dates");
}

/** The first press chooses one end of a range, and the second the other. January is 0. */
export function clickMonth(month: number): void {
  const { rangeYear: year, rangeAnchor: anchor } = state;
  if (anchor === undefined) {
    state.rangeAnchor = month;
    events.emit("dates");
    return;
  }
  const [from, to] = [Math.min(anchor, month), Math.max(anchor, month)];
  choose({ type: "range", year, from, to });
  finishPick();
}

function choose(filter: DateFilter): void {
  state.dateFilter = filter;
  state.rangeAnchor = undefined;
}

function finishPick(): void {
  applyFilters();
  closeAllDropdowns();
}

/** The toolbar's calendar button, with the panel that picks a stretch of time. */

import { button, classes, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { icon } from "#js/lib/icons.ts";
import { rememberFor } from "#js/lib/remember.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { dayOf } from "#js/row-fields.ts";
import style from "#js/ui/date-picker.css?inline";
import type { DatePreset } from "#js/ui/date-picker.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import { MONTHS } from "../../model/filter-summary.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { setSection } from "../../state/sections.ts";
import { state } from "../../state/state.ts";

/** The looks are those of the date picker that the widgets have. */
const OPTION = "date-opt quib-dp-opt";

/**
 * Built once, while the module loads, and kept with their values so that `renderDatePanel` can
 * mark them without making new buttons. `preset` may stand further down because function
 * declarations are hoisted, but `OPTION` has to be defined above this line.
 */
const presets = [
  preset("30d", "30d"),
  preset("ytd", "YTD"),
  preset("6m", "6m"),
  preset("1y", "1y"),
  preset("all", "All"),
];
const dateBtn = button(
  { id: "dateBtn", class: "date-btn", "aria-label": "Date range" },
  icon("calendar-1"),
);
/**
 * Stays empty until the panel is drawn open, as does the month grid.
 */
const dateYearRow = h("div", { id: "dateYearRow", class: "quib-dp-year-row" });
const rangeYearLabel = h("span", { id: "rangeYearLabel", "aria-live": "polite" });
const monthGrid = h("div", { id: "monthGrid", class: "quib-dp-month-grid" });
const monthHint = h("div", { id: "monthHint", class: "quib-dp-hint", "aria-live": "polite" });
const datePanel = h(
  "div",
  { id: "datePanel", role: "dialog", "aria-label": "Date range" },
  caption("Quick range"),
  h("div", { class: "quib-dp-preset-row" }, ...presets.map(({ el }) => el)),
  caption("Year"),
  dateYearRow,
  caption("Months"),
  h(
    "div",
    { class: "quib-dp-year-nav" },
    yearArrow("‹", "Previous year", -1),
    rangeYearLabel,
    yearArrow("›", "Next year", 1),
  ),
  monthGrid,
  monthHint,
);

/** For the toolbar. */
export const dateDropdown = h("div", { id: "dateDropdown" }, dateBtn, datePanel);

/**
 * Undefined until `wireDatePicker` has run. Before that, `openDatePicker` only changes the
 * section, and `renderDatePanel` stops after marking the presets.
 */
let dropdown: DropdownButton | undefined;

export function wireDatePicker(): void {
  addStyleOnce("quib-date-picker-styles-v1", style);
  // `renderDatePanel` fills in years and months only if `isOpen()` holds, so `onOpen` has to run
  // when the dropdown already counts as open.
  dropdown = DropdownButton({
    wrapEl: dateDropdown,
    btnEl: dateBtn,
    panelEl: datePanel,
    onOpen: renderDatePanel,
  });
}

export function openDatePicker(): void {
  setSection("transactions");
  dropdown?.open();
}

/** The years are only listed while the panel is open, because that takes a walk over all rows. */
export function renderDatePanel(): void {
  const { dateFilter, lastDatePreset } = state;
  for (const { value, el } of presets) {
    // The look follows the last chosen preset, while the pressed state follows the filter itself.
    // With a year as the filter, a preset that is still the last one looks marked but is not
    // announced as pressed.
    const isInForce = dateFilter.type === "preset" && dateFilter.value === value;
    showChosen(el, value === lastDatePreset, isInForce);
  }
  if (!dropdown?.isOpen()) return;
  // Each drawing makes new buttons, so the focus would be lost with the old ones.
  keepingFocus(dateYearRow, () =>
    setChildren(dateYearRow, ...yearsOf(state.ALL_DATA).map(yearButton)),
  );
  renderMonthGrid();
}

export function renderMonthGrid(): void {
  const { rangeYear, rangeAnchor } = state;
  rangeYearLabel.textContent = String(rangeYear);
  // Compared with undefined and not tested for truth, because the first month has the index 0 and
  // is a valid anchor.
  monthHint.textContent =
    rangeAnchor === undefined
      ? ""
      : `Select end month (or click ${MONTHS[rangeAnchor]} again for single month)`;
  keepingFocus(monthGrid, () => setChildren(monthGrid, ...MONTHS.map(monthButton)));
}

/** A date that has no readable year counts as one of this year. */
const yearsOf = rememberFor((rows: readonly WorkspaceRow[]): number[] => {
  // Reducing the rows to their distinct first four characters means that each text is parsed only
  // once, however many rows share it.
  const texts = new Set(rows.map((row) => dayOf(row).slice(0, 4)));
  const years = [...texts].map((text) => Number.parseInt(text, 10) || state.NOW.getFullYear());
  // The second set is needed because different texts can give the same year. If this year is 2026,
  // the texts "2026", "" and "2025" become 2026, 2026 and 2025, and the result is 2025, 2026.
  return [...new Set(years)].sort((a, b) => a - b);
});

function preset(value: DatePreset, label: string) {
  const props = { id: `dp_${value}`, class: OPTION, ...press("setDatePreset", value) };
  return { value, el: button(props, label) };
}

function yearButton(year: number): HTMLElement {
  const { dateFilter } = state;
  const el = button({ class: OPTION, "data-key": year, ...press("setDateYear", year) }, year);
  // One condition serves for both the look and the pressed state, unlike for the presets.
  const isChosen = dateFilter.type === "year" && dateFilter.year === year;
  showChosen(el, isChosen, isChosen);
  return el;
}

function showChosen(el: HTMLElement, isMarked: boolean, isInForce: boolean): void {
  // Both class names have to change together. The explicit boolean makes repeated calls harmless,
  // since it sets the class and does not flip it.
  for (const name of ["active", "is-active"]) el.classList.toggle(name, isMarked);
  el.ariaPressed = String(isInForce);
}

function monthButton(label: string, month: number): HTMLElement {
  const mark = markOf(month);
  const names = classes(
    "month-btn quib-dp-month",
    mark === "anchor" && "sel-anchor is-anchor",
    mark === "range" && "sel-range is-range",
  );
  // The ends of a range and the months between them all count as pressed.
  const props = { class: names, "data-key": label, "aria-pressed": String(mark !== undefined) };
  return button({ ...props, ...press("clickMonth", month) }, label);
}

function markOf(month: number): "anchor" | "range" | undefined {
  const { rangeAnchor, rangeYear, dateFilter } = state;
  // A range that is being picked comes first: until its second month is chosen, only the anchor is
  // marked, and the range in force is hidden.
  if (rangeAnchor !== undefined) return month === rangeAnchor ? "anchor" : undefined;
  // Month numbers carry no year, so without this check the range would show up in every year that
  // the arrows lead to.
  if (dateFilter.type !== "range" || dateFilter.year !== rangeYear) return undefined;
  // With `from` 2 and `to` 5, months 2 and 5 are anchors, 3 and 4 are the range, and the rest have
  // no mark. If both ends are the same month, it is the single anchor. `from` must not be after
  // `to`, or nothing between them is marked.
  if (month === dateFilter.from || month === dateFilter.to) return "anchor";
  return month > dateFilter.from && month < dateFilter.to ? "range" : undefined;
}

/**
 * `years` is the step passed to the action, here -1 or 1, and not a year.
 */
function yearArrow(sign: string, label: string, years: number): HTMLElement {
  const props = { class: "quib-dp-year-arrow", "aria-label": label };
  return button({ ...props, ...press("shiftRangeYear", years) }, sign);
}

function caption(text: string): HTMLElement {
  return h("div", { class: "quib-dp-section-label quib-caption" }, text);
}

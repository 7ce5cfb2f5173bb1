/*
 * Drives the date range picker through clicks and keys in a real page, and reads the results from
 * three places: the classes on the buttons, the filters passed to `onChange`, and `getValue`.
 * `openPicker` gives each test a picker that is already open, while the table of labels needs no
 * page at all.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import {
  createDateRangePicker,
  type DateFilter,
  type DateRangePickerOptions,
  formatDateFilterLabel,
} from "./date-picker.ts";
import { click, fail, loggedErrors, one, stage, texts, untilTheEnd } from "./testing.ts";

function openPicker(options: DateRangePickerOptions = {}) {
  const onChange = vi.fn();
  // The fixed date makes the month grid start at 2026 in whichever year the tests run. `options`
  // is spread last, so a test can replace `onChange` as well.
  const all = { onChange, now: new Date(2026, 5), ...options };
  const picker = untilTheEnd(createDateRangePicker(stage(), all));
  picker.open();
  return { picker, chosen: () => onChange.mock.calls.flat() };
}

const month = (name: string) => click(".quib-dp-month", name);
const range = (year: number, from: number, to: number): DateFilter => ({
  type: "range",
  year,
  from,
  to,
});

test.each([
  [undefined, "All"],
  [{ type: "preset", value: "ytd" }, "YTD"],
  [{ type: "preset", value: "2w" }, "All"],
  [{ type: "year", year: 2025 }, "2025"],
  [{ type: "range", year: 2025 }, "All"],
  [range(2025, 2, 2), "Mar 2025"],
  [range(2025, 0, 2), "Jan–Mar 2025"],
])("%j is called %s", (filter, label) => {
  expect(formatDateFilterLabel(filter as DateFilter)).toBe(label);
});

test("two months make a range, in either order, and within one year", async () => {
  const { picker, chosen } = openPicker({ initial: range(2025, 5, 8) });
  await month("Mar");
  // March is the new first click, while June and September are the ends of the initial range,
  // which stays marked until a second month is picked. All three share one class.
  expect([texts(".is-anchor"), texts(".is-range")]).toEqual([
    ["Mar", "Jun", "Sep"],
    ["Jul", "Aug"],
  ]);
  expect(texts(".quib-dp-hint")).toEqual([
    "Select end month (or click Mar again for single month)",
  ]);
  // Changing the year drops March as the first click, so May starts a new range in 2024 and
  // nothing is reported yet.
  await click("[aria-label='Previous Year']");
  await month("May");
  expect([texts(".is-anchor, .is-range"), chosen()]).toEqual([["May"], []]);
  await month("Jan");
  expect([chosen(), picker.trigger.ariaExpanded]).toEqual([[range(2024, 0, 4)], "false"]);
});

test("the keyboard alone picks a preset, and a single month", async () => {
  const { chosen } = openPicker();
  await userEvent.keyboard("{Tab}{Tab}{Enter}");
  // The first Enter reopens the popup from its trigger, so the focus must have returned there.
  // Going backwards then reaches December, and two presses on it make a range of one month. The
  // second press works only if the focus survives the redrawing of the grid.
  await userEvent.keyboard("{Enter}{Shift>}{Tab}{Tab}{/Shift}{Enter}{Enter}");
  expect(chosen()).toEqual([{ type: "preset", value: "ytd" }, range(2026, 11, 11)]);
});

test("offers the caller's years in order, and a choice holds though the caller fails", async () => {
  const errors = loggedErrors();
  const years: number[] = [];
  const { picker } = openPicker({ getYears: () => years, onChange: fail });
  expect(texts(".quib-dp-year-row")).toEqual(["No data yet"]);
  years.push(2025, 999, 2024);
  picker.refreshYears();
  // As text, 999 would sort after 2025. The unchanged `years[0]` shows that the caller's own array
  // is not reordered.
  expect([texts("[data-year]"), years[0]]).toEqual([["999", "2024", "2025"], 2025]);
  await click("[data-year='2024']");
  expect([picker.getValue(), errors]).toEqual([
    { type: "year", year: 2024 },
    ["[date-picker] onChange"],
  ]);
});

test("opening shows the value's year and forgets half a range; setting a value tells nobody", async () => {
  const { picker, chosen } = openPicker();
  const reopen = () => {
    picker.close();
    picker.open();
    return one(".quib-dp-year-label").textContent;
  };
  await click("[aria-label='Next Year']");
  await month("Mar");
  // A value of "all" has no year, so reopening keeps the grid at 2027 but forgets March.
  expect([reopen(), texts(".is-anchor")]).toEqual(["2027", []]);
  picker.setValue({ type: "year", year: 2023 });
  await click("[aria-label='Next Year']");
  // The arrow moved the grid to 2024, and reopening brings it back to the year of the value.
  expect(reopen()).toBe("2023");
  picker.setValue();
  expect([texts(".is-active"), chosen()]).toEqual([["All"], []]);
});

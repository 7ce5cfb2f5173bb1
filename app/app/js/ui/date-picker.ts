/** A calendar button that opens a date range picker. The caller does the filtering. */

import { attempt } from "../lib/attempt.ts";
import { button, classes, h, type Props, setChildren } from "../lib/dom.ts";
import { keepingFocus } from "../lib/focus.ts";
import { drawIcons } from "../lib/icons.ts";
import { listOf } from "../lib/lists.ts";
import { createPopover } from "../lib/popover.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import style from "./date-picker.css?inline";
import { iconBtn, named } from "./icon-btn.ts";

/**
 * The picker hands these ids to the caller as they are and derives no dates from them.
 */
export type DatePreset = "30d" | "ytd" | "6m" | "1y" | "all";

export type DateFilter =
  | { type: "preset"; value: DatePreset }
  | { type: "year"; year: number }
  /** A range of months within one year, including both ends. January is 0. */
  | { type: "range"; year: number; from: number; to: number };

export interface DateRangePickerOptions {
  initial?: DateFilter | null;
  /** Returns the years to offer, without duplicates. */
  getYears?(): readonly number[] | undefined;
  /** Called when the user picks a range. `setValue` does not call it. */
  onChange?(value: DateFilter): void;
  /** The month grid starts at this date's year, unless `initial` has a year. */
  now?: Date;
  /**
   * Names both the trigger and the dialog.
   */
  title?: string;
}

export interface DateRangePicker {
  el: HTMLElement;
  trigger: HTMLButtonElement;
  getValue(): DateFilter;
  /**
   * Null or no argument selects "all".
   */
  setValue(value?: DateFilter | null): void;
  /**
   * Reads `getYears` again if the popup is open. A closed popup needs no call, because opening it
   * reads the years anyway.
   */
  refreshYears(): void;
  open(): void;
  close(): void;
  destroy(): void;
}

/**
 * The index is the month number used in `DateFilter`, so January must stay first.
 */
const MONTHS = "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec".split(" ");

const PRESETS: readonly { id: DatePreset; label: string }[] = [
  { id: "30d", label: "30d" },
  { id: "ytd", label: "YTD" },
  { id: "6m", label: "6m" },
  { id: "1y", label: "1y" },
  { id: "all", label: "All" },
];

export function createDateRangePicker(
  host: Element | null,
  options: DateRangePickerOptions = {},
): DateRangePicker {
  // The type admits null so that the result of an element lookup can be passed directly. The
  // `host.appendChild` below relies on this check.
  required(host, "createDateRangePicker: host element required");
  addStyleOnce("quib-date-picker-styles-v1", style);
  const { title = "Date Range", now = new Date() } = options;

  let value = copyOf(options.initial);
  // The year that the month grid shows. It is separate from `value`, because the arrows browse
  // through years without choosing anything.
  let gridYear = yearOf(value) ?? now.getFullYear();
  /** The month that the user clicked first, while the other end of the range is still open. */
  let anchor: number | undefined;

  // `popover` is declared further down and needs this trigger. The arrow function reads it only on
  // a click, when both exist.
  const trigger = iconBtn("calendar-1", title, () => popover.toggle());
  trigger.ariaHasPopup = "true";
  const el = host.appendChild(h("span", { class: "quib-dp-root" }, trigger));
  drawIcons(el);

  const presetRow = h("div", { class: "quib-dp-preset-row" });
  const yearRow = h("div", { class: "quib-dp-year-row" });
  const yearLabel = h("span", { class: "quib-dp-year-label", "aria-live": "polite" });
  const monthGrid = h("div", { class: "quib-dp-month-grid" });
  const hint = h("div", { class: "quib-dp-hint", "aria-live": "polite" });
  const arrows = [yearArrow("‹", "Previous Year", -1), yearArrow("›", "Next Year", 1)];
  const popup = h(
    "div",
    { class: "quib-dp-popup", role: "dialog", "aria-label": title },
    sectionLabel("Quick Range"),
    presetRow,
    sectionLabel("Year"),
    yearRow,
    sectionLabel("Year + Months"),
    h("div", { class: "quib-dp-year-nav" }, arrows[0], yearLabel, arrows[1]),
    monthGrid,
    hint,
  );
  const popover = createPopover(popup, {
    trigger,
    placement: { align: "left", variables: "--dp" },
    onOpen() {
      // Reopening starts afresh: a half-made range is dropped, and `setValue(value)` moves the
      // grid back to the year of the value. With 2023 chosen and the grid left at 2025, it shows
      // 2023 again, while a preset has no year and leaves it at 2025. The direct call to `render`
      // draws the content whatever `isOpen` reports at this point.
      anchor = undefined;
      setValue(value);
      render();
    },
  });

  function setValue(given?: DateFilter | null): void {
    value = copyOf(given);
    // A preset, or a filter without a valid year, leaves the grid where it is.
    gridYear = yearOf(value) ?? gridYear;
    refresh();
  }

  function refresh(): void {
    if (popover.isOpen()) render();
  }

  function render(): void {
    // The comparison is numeric because the default sort compares text, which would put 999 after
    // 2024.
    const years = listOf(options.getYears?.()).sort((a, b) => a - b);
    const none = years.length === 0 && h("span", { class: "quib-dp-empty" }, "No data yet");
    // Each draw replaces the buttons, so without `keepingFocus` a keyboard user would lose their
    // place.
    keepingFocus(popup, () => {
      setChildren(presetRow, ...PRESETS.map(presetOption));
      setChildren(yearRow, ...years.map(yearOption), none);
    });
    renderMonths();
  }

  /** This is separate from `render` because `getYears` may scan all of the caller's rows. */
  function renderMonths(): void {
    yearLabel.textContent = String(gridYear);
    hint.textContent =
      anchor === undefined
        ? ""
        : `Select end month (or click ${MONTHS[anchor]} again for single month)`;
    // Only the month buttons are replaced. The year arrows stay in the document, so they can be
    // pressed repeatedly without losing the focus.
    keepingFocus(monthGrid, () => setChildren(monthGrid, ...MONTHS.map(monthCell)));
  }

  // The value is stored before the callback runs, so `getValue` inside `onChange` already returns
  // the new choice. `attempt` contains an error thrown by the callback, so the popup still closes
  // and the choice holds.
  function choose(chosen: DateFilter): void {
    anchor = undefined;
    setValue(chosen);
    attempt(() => options.onChange?.(chosen), "[date-picker] onChange");
    popover.close();
  }

  function presetOption({ id, label }: (typeof PRESETS)[number]): HTMLElement {
    const isActive = value.type === "preset" && value.value === id;
    const onclick = () => choose({ type: "preset", value: id });
    return option(label, isActive, { "data-preset": id, onclick });
  }

  function yearOption(year: number): HTMLElement {
    const isActive = value.type === "year" && value.year === year;
    const onclick = () => choose({ type: "year", year });
    return option(String(year), isActive, { "data-year": year, onclick });
  }

  function yearArrow(sign: string, name: string, step: number): HTMLElement {
    const onclick = () => {
      gridYear += step;
      // A range lies within one year, so a first month picked in the previous year can't be
      // completed in this one.
      anchor = undefined;
      renderMonths();
    };
    return button({ class: "quib-dp-year-arrow", ...named(name), onclick }, sign);
  }

  function monthCell(name: string, month: number): HTMLElement {
    // The month just clicked takes precedence, but the stored range stays marked until the second
    // click. With June to September stored and March clicked, March, June and September all get
    // "is-anchor".
    const mark = month === anchor ? "is-anchor" : rangeMark(value, gridYear, month);
    const state = { class: classes("quib-dp-month", mark), "aria-pressed": String(!!mark) };
    return button(
      { ...state, "data-month": month, "data-key": name, onclick: () => pickMonth(month) },
      name,
    );
  }

  // The first click only remembers the month, and the second reports the range. September (8) and
  // then March (2) give `from` 2 and `to` 8. The same month twice gives equal ends, which is a
  // single month.
  function pickMonth(month: number): void {
    if (anchor === undefined) {
      anchor = month;
      renderMonths();
    } else {
      const [from, to] = [Math.min(anchor, month), Math.max(anchor, month)];
      choose({ type: "range", year: gridYear, from, to });
    }
  }

  return {
    el,
    trigger,
    // Returns a copy, so a caller that changes the result does not change the picker's value.
    getValue: () => ({ ...value }),
    setValue,
    refreshYears: refresh,
    open: () => popover.open(),
    close: popover.close,
    destroy() {
      popover.destroy();
      el.remove();
    },
  };
}

/** Returns a label such as "YTD", "2025" or "Jan–Mar 2025", or "All" for an invalid filter. */
export function formatDateFilterLabel(filter?: DateFilter | null): string {
  const year = filter && yearOf(filter);
  if (filter?.type === "year" && year) return String(year);
  if (filter?.type === "range" && year) {
    const [from, to] = [MONTHS[filter.from], MONTHS[filter.to]];
    // The check is on the names, not the numbers, so January passes although its index is 0. A
    // missing or out-of-range month has no name and falls through to "All".
    if (from && to) return `${from === to ? from : `${from}–${to}`} ${year}`;
  }
  // A year or range that failed the checks above is treated as "all", and an unknown preset id
  // also ends as "All".
  const preset = filter?.type === "preset" ? filter.value : "all";
  return PRESETS.find(({ id }) => id === preset)?.label ?? "All";
}

/** The filter may come from storage, so anything but an object falls back to "all". */
function copyOf(filter: DateFilter | null | undefined): DateFilter {
  return filter && typeof filter === "object" ? { ...filter } : { type: "preset", value: "all" };
}

function yearOf(filter: DateFilter): number | undefined {
  const hasYear = filter.type === "year" || filter.type === "range";
  // Stored data may hold anything in `year`. A string such as "2025" is no integer, so it counts
  // as having no year.
  return hasYear && Number.isInteger(filter.year) ? filter.year : undefined;
}

/**
 * For June to September 2025, months 5 and 8 are ends and 6 and 7 lie between them. When the grid
 * shows another year, nothing is marked.
 */
function rangeMark(filter: DateFilter, year: number, month: number): string | undefined {
  if (filter.type !== "range" || filter.year !== year) return undefined;
  if (month === filter.from || month === filter.to) return "is-anchor";
  return month > filter.from && month < filter.to ? "is-range" : undefined;
}

function sectionLabel(text: string): HTMLElement {
  return h("div", { class: "quib-dp-section-label quib-caption" }, text);
}

/**
 * `data-key` holds the label, which identifies the same choice across renders although the button
 * itself is new.
 */
function option(label: string, isActive: boolean, props: Props): HTMLElement {
  const names = classes("quib-dp-opt", isActive && "is-active");
  return button(
    { class: names, "aria-pressed": String(isActive), "data-key": label, ...props },
    label,
  );
}

/** Dates as banks write them, and which order a whole file writes them in. */

import { type FieldResult, unreadable } from "./field-result.ts";

/** Month first, day first, year first, or a month by its name. */
export type DateFormat = "MDY" | "DMY" | "ISO" | "MON";

const YEAR_FIRST = /^(\d{4})(?:[/.-](\d{1,2})[/.-](\d{1,2})|(\d\d)(\d\d))$/;
const NUMERIC = /^(\d{1,2})[/-](\d{1,2})[/-](\d{2,4})$/;
/** Always day first: nobody writes points in another order. */
const POINTED = /^(\d{1,2})\.(\d{1,2})\.(\d{2,4})$/;
const DAY_MONTH_WORD = /^(\d{1,2})[\s/-](\w{3,9})[\s/,-]*(\d{2,4})$/;
const MONTH_WORD_DAY = /^(\w{3,9})\.?[\s-](\d{1,2})[\s,]*(\d{2,4})$/;
const LOOSE_NUMERIC = /^\d{1,4}[/-]\d{1,2}[/-]\d{1,4}$/;

export const MONTH_NAMES: ReadonlyMap<string, number> = new Map(
  ["jan", "feb", "mar", "apr", "may", "jun", "jul", "aug", "sep", "oct", "nov", "dec"].map(
    (name, index) => [name, index + 1],
  ),
);

/** The date as "YYYY-MM-DD". */
export function parseDateHandler(text: unknown, format: string = "MDY"): FieldResult<string> {
  if (typeof text !== "string") return unreadable("empty", text);
  const date = withoutTime(text);
  if (!date) return unreadable("empty", text);

  if (format === "ISO") {
    const [, year, month, day, ownMonth, ownDay] = YEAR_FIRST.exec(date) ?? [];
    if (!year) return unreadable("no_match", text);
    return calendarDay(Number(year), Number(month ?? ownMonth), Number(day ?? ownDay), text);
  }
  if (format === "MON") return parseMonthWord(date, text);

  const pointed = POINTED.exec(date);
  const [, first, second, year] = pointed ?? NUMERIC.exec(date) ?? [];
  if (!first) return unreadable("no_match", text);
  if (format !== "MDY" && format !== "DMY") return unreadable("unknown_format", text);
  const [month, day] = format === "MDY" && !pointed ? [first, second] : [second, first];
  return calendarDay(fullYear(year), Number(month), Number(day), text);
}

/** The trimmed text; "2024-01-05 12:30:01 +0000" and "2024-01-05T12:30" are their day alone. */
function withoutTime(text: string): string {
  const date = text.trim();
  return date.includes(":") ? date.replace(/[T\s]\d{1,2}:\d\d.*$/s, "") : date;
}

function parseMonthWord(date: string, text: string): FieldResult<string> {
  const [, day, word, year] = DAY_MONTH_WORD.exec(date) ?? [];
  if (word) return calendarDay(fullYear(year), monthNamed(word), Number(day), text);
  const [, firstWord, dayAfter, yearAfter] = MONTH_WORD_DAY.exec(date) ?? [];
  if (firstWord)
    return calendarDay(fullYear(yearAfter), monthNamed(firstWord), Number(dayAfter), text);
  return unreadable("no_match", text);
}

function monthNamed(word: string): number {
  return MONTH_NAMES.get(word.slice(0, 3).toLowerCase()) ?? 0;
}

function fullYear(digits: string | undefined): number {
  const year = Number(digits);
  if (year >= 100) return year;
  return year < 50 ? 2000 + year : 1900 + year;
}

function calendarDay(year: number, month: number, day: number, text: string): FieldResult<string> {
  if (month < 1 || month > 12) return unreadable("bad_month", text);
  if (day < 1 || day > 31) return unreadable("bad_day", text);
  if (year < 1900 || year > 2100) return unreadable("bad_year", text);
  if (day > 28 && day > new Date(Date.UTC(year, month, 0)).getUTCDate()) {
    return unreadable("bad_day", text);
  }
  return { ok: `${year}-${month < 10 ? "0" : ""}${month}-${day < 10 ? "0" : ""}${day}` };
}

/**
 * The form that most of the dates have. Within numeric dates the days above 12 decide between day
 * first and month first; where there are none, or as many for either, the region's custom does.
 */
export function detectDateFormat(dates: readonly string[], region?: string): DateFormat {
  let yearFirst = 0;
  let byName = 0;
  let numeric = 0;
  let dayFirst = 0;
  let monthFirst = 0;
  for (const text of dates) {
    const date = withoutTime(text);
    const [, first, second] = NUMERIC.exec(date) ?? [];
    if (first) {
      numeric += 1;
      if (Number(first) > 12) dayFirst += 1;
      if (Number(second) > 12) monthFirst += 1;
    } else if (YEAR_FIRST.test(date)) {
      yearFirst += 1;
    } else if (POINTED.test(date)) {
      numeric += 1;
      dayFirst += 1;
    } else if (DAY_MONTH_WORD.test(date) || MONTH_WORD_DAY.test(date)) {
      byName += 1;
    }
  }
  if (yearFirst > numeric && yearFirst >= byName) return "ISO";
  if (byName > numeric) return "MON";
  if (dayFirst !== monthFirst) return dayFirst > monthFirst ? "DMY" : "MDY";
  return !region || isMonthFirst(region) ? "MDY" : "DMY";
}

const MONTH_FIRST_TERRITORIES = new Set(["US", "CA", "PH", "PR", "GU", "VI", "AS", "MP", "UM"]);

/** `region` is a language tag such as "en-GB". */
function isMonthFirst(region: string): boolean {
  try {
    return MONTH_FIRST_TERRITORIES.has(new Intl.Locale(region).maximize().region ?? "US");
  } catch {
    return true;
  }
}

export function isDateShaped(cell: unknown): boolean {
  if (typeof cell !== "string") return false;
  const date = cell.trim();
  return LOOSE_NUMERIC.test(date) || DAY_MONTH_WORD.test(date) || MONTH_WORD_DAY.test(date);
}

/** Longer cells are no dates, even with a time and a time zone. */
const LONGEST_DATE = 60;

/** Whether the cell reads as a date in any of the formats, with or without a time. */
export function isDate(cell: string): boolean {
  // A shop with its number, such as "MARKET 1234", would read as 12 March 2034.
  if (cell.length > LONGEST_DATE || /^\s*[a-z]+[\s-]\d+\s*$/i.test(cell)) return false;
  return parseDateHandler(cell, detectDateFormat([cell])).error === undefined;
}

export function isIsoDate(cell: unknown): boolean {
  return typeof cell === "string" && /^\d{4}-\d{2}-\d{2}$/.test(cell.trim());
}

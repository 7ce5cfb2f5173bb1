/*
 * Feeds single cells, and short lists of them, through the amount, date, description and sign
 * readers and compares what comes out. Most tables mix wanted values with error codes: a reader's
 * result holds either `ok` or `error`, so `ok ?? error` gives one value to compare, and the `raw`
 * text goes unchecked. The detectors return a plain choice and are compared directly. Each row
 * stands alone, so cases can be added or reordered freely.
 */
import { describe, expect, test } from "vitest";
import { detectDecimalSep, parseAmountHandler } from "./amount.ts";
import { detectDateFormat, parseDateHandler } from "./date.ts";
import { lightDescTrim, mergeDescriptions, parseDescHandler } from "./description.ts";
import { resolveSignHandler, type SignInput, type SignMode } from "./sign-resolver.ts";

describe("amounts", () => {
  // "(-5.00)" stays -5 because the brackets are cut first and the size is then taken with
  // Math.abs, so two signs do not cancel out. "$" gives "empty_after_strip" and not "empty", since
  // there was text until the currency went.
  test.each([
    ["(1,234.56)", ".", -1234.56],
    ["123.45-", ".", -123.45],
    ["+ £1,100.00", ".", 1100],
    ["-$12.00", ".", -12],
    ["\u22125.00", ".", -5],
    ["(-5.00)", ".", -5],
    ["$-12.00", ".", -12],
    ["12.00 DR", ".", -12],
    ["12.50 Cr.", ".", 12.5],
    ["-12,50 kr.", ",", -12.5],
    ["1 234.56", ".", 1234.56],
    ["1'234.56", ".", 1234.56],
    ["1.234,56", ",", 1234.56],
    ["1,234.56", ",", 1234.56],
    ["-1,500", ".", -1500],
    ["-1.234.567", ".", -1234567],
    ["12abc", ".", 12],
    ["(0.00)", ".", 0],
    ["$", ".", "empty_after_strip"],
    ["abc", ".", "not_a_number"],
    [`${"9".repeat(400)}.00`, ".", "not_a_number"],
    [" ", ".", "empty"],
  ] as const)("reads %s with %s", (text, decimalSep, expected) => {
    const { ok, error } = parseAmountHandler(text, decimalSep);
    // `??` lets a 0 through where `||` would pass on to the error. toBe tells 0 from -0, so
    // "(0.00)" also proves that negation leaves no -0.
    expect(ok ?? error).toBe(expected);
  });

  // "34.120" and "-2.500" count as thousands and "-275" as whole, with no clear decimals anywhere,
  // so the answer is ",". "0.250" cannot be a thousands group because it begins with 0, and so
  // speaks for the point. A tie, or an empty list, gives ".".
  test.each([
    [["1.234,56", "99,00"], ","],
    [["1,234.56", "12"], "."],
    [["-1,500", "-2,250"], "."],
    [["1.234", "2.500", "99,00"], ","],
    [["34.120", "-275", "-2.500"], ","],
    [["0.250", "12"], "."],
    [["12.00", "12,00"], "."],
    [[], "."],
  ])("finds the decimal sign of %j", (amounts, expected) => {
    expect(detectDecimalSep(amounts)).toBe(expected);
  });
});

describe("dates", () => {
  // Two-digit years turn at 50: 49 is 2049, 50 is 1950. Three digits are kept as they are, so 180
  // is a "bad_year". Points mean day first even under "MDY", and an unknown month name becomes
  // month 0, hence "bad_month".
  test.each([
    ["01/05/2024", "MDY", "2024-01-05"],
    ["01/05/2024", "DMY", "2024-05-01"],
    ["05.01.2024", "MDY", "2024-01-05"],
    ["1/2/49", "MDY", "2049-01-02"],
    ["1/2/50", "MDY", "1950-01-02"],
    ["2024/1/5", "ISO", "2024-01-05"],
    ["20240105", "ISO", "2024-01-05"],
    ["2024-01-05T12:30:01Z", "ISO", "2024-01-05"],
    ["Sept 5 2024", "MON", "2024-09-05"],
    ["5-Jan-24", "MON", "2024-01-05"],
    ["05/Jan/2024", "MON", "2024-01-05"],
    ["Jan. 5, 2024", "MON", "2024-01-05"],
    ["02/29/2024", "MDY", "2024-02-29"],
    ["02/29/2023", "MDY", "bad_day"],
    ["13/01/2024", "MDY", "bad_month"],
    ["Foo 5 2024", "MON", "bad_month"],
    ["1/1/180", "MDY", "bad_year"],
    ["2024-01-05", "MDY", "no_match"],
    ["1/2/2024", "XYZ", "unknown_format"],
    ["", "MDY", "empty"],
  ])("reads %s as %s", (text, format, expected) => {
    const { ok, error } = parseDateHandler(text, format);
    expect(ok ?? error).toBe(expected);
  });

  // Days above 12 outweigh the region: "02/13/2024" gives "MDY" in spite of "en-GB". The region
  // counts only when they are missing or tied, and a malformed tag, on which Intl.Locale throws,
  // falls back to month first.
  test.each([
    [["01/02/2024", "13/02/2024"], undefined, "DMY"],
    [["01/02/2024", "02/13/2024"], "en-GB", "MDY"],
    [["01/02/2024", "NOTDATE"], undefined, "MDY"],
    [["01/02/2024"], "en-GB", "DMY"],
    [["01/02/2024"], "en-CA", "MDY"],
    [["01/02/2024"], "no such tag", "MDY"],
    [["2024-01-05", "2024-01-06", "01/07/2024"], undefined, "ISO"],
    [["13/02/2024", "14/02/2024", "02/15/2024"], undefined, "DMY"],
    [["Jan 5 2024", "05 Feb 2024"], undefined, "MON"],
    [[], undefined, "MDY"],
  ])("finds the order of %j in %s", (dates, region, expected) => {
    expect(detectDateFormat(dates, region)).toBe(expected);
  });
});

test("cleans descriptions of what is not text", () => {
  // Once the control character is gone, three double quotes remain; the odd one at the end is
  // stray and is cut, while the double blank stays.
  expect(lightDescTrim(' "JOE\'S"  &amp;lt; CAFE\u0007" ')).toBe('"JOE\'S"  < CAFE');
  expect(lightDescTrim('the "best" shop')).toBe('the "best" shop');
  expect(parseDescHandler(" AT&amp;T \t STORE ").ok).toBe("AT&T STORE");
  // Longer texts are kept first, so "Uber" and the later "uber trip" vanish into "UBER TRIP",
  // whose spelling wins by coming first among equals. What is kept returns to the given order.
  expect(mergeDescriptions(["Uber", " UBER TRIP ", "", "Help", "uber trip"])).toBe(
    "UBER TRIP Help",
  );
});

// A zero in a split column counts as blank, so two zeros give "no_amount" and not 0. A known type
// overrides the amount's own sign, as -20 with " REFUND" becomes 20, while "Transfer" leaves it
// alone.
test.each<[SignMode, SignInput, number | "no_amount"]>([
  ["split", { debit: 0, credit: 25 }, 25],
  ["split", { debit: 12, credit: 0 }, -12],
  ["split", { debit: 0, credit: 0 }, "no_amount"],
  ["type", { amount: 50, type: "Payment" }, -50],
  ["type", { amount: -20, type: " REFUND" }, 20],
  ["type", { amount: -5, type: "Transfer" }, -5],
  ["type", { amount: 5, type: "DR" }, -5],
  ["single", {}, "no_amount"],
])("signs %s amounts: %j", (mode, input, expected) => {
  const { ok, error } = resolveSignHandler(input, { mode });
  expect(ok ?? error).toBe(expected);
});

/*
 * Checks the written amounts and dates while the default language is German and the time zone
 * varies.
 */
import { afterEach, expect, test, vi } from "vitest";
import { formatMoney } from "#js/lib/money.ts";
import { fmtAmt, fmtCompact, fmtDate } from "./formats.ts";

// Hoisted so that it runs before the imports, because formats.ts already creates its day formats
// while it loads.
vi.hoisted(() => {
  const { DateTimeFormat, NumberFormat } = Intl;
  const german = "de-DE";
  Object.assign(Intl, {
    DateTimeFormat: class extends DateTimeFormat {
      /**
       * The default applies only where no language is passed, so code that names one keeps it.
       */
      constructor(language = german, options?: Intl.DateTimeFormatOptions) {
        super(language, options);
      }
    },
    NumberFormat: class extends NumberFormat {
      constructor(language = german, options?: Intl.NumberFormatOptions) {
        super(language, options);
      }
    },
  });
});

afterEach(() => void vi.unstubAllEnvs());

test.each([
  [-1234.5, "−$1,234.50"],
  [0, "+$0.00"],
  [42, "+$42.00"],
  [-0.004, "−$0.00"],
])("%d reads %s, also for a German user", (amount, text) => {
  expect(fmtAmt(amount)).toBe(text);
  // Proves that the German default is in force; otherwise the line above would show nothing.
  expect(formatMoney(1234.5)).toBe("$1.234,50");
});

// The unit is chosen before rounding, so 999.6 becomes "$1000" and not "$1K".
test.each([
  [1234, "$1K"],
  [-2500, "$3K"],
  [999.4, "$999"],
  [999.6, "$1000"],
  [999_999, "$1000K"],
  [2_500_000, "$3M"],
  [1e9, "$1B"],
])("%d is %s in little room", (amount, text) => {
  expect(fmtCompact(amount)).toBe(text);
});

test.each(["Pacific/Kiritimati", "Pacific/Pago_Pago", "UTC"])(
  "a day stays itself in %s",
  (zone) => {
    // These zones lie 14 hours ahead of UTC and 11 behind it, so mixing UTC and local time would
    // shift the day.
    vi.stubEnv("TZ", zone);
    expect([fmtDate("2024-01-05"), fmtDate("soon")]).toEqual(["Jan 5, 24", "Invalid Date"]);
  },
);

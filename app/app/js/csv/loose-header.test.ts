/*
 * Checks that a header with loosely named columns is read where the rows below it hold dated
 * amounts, and that other files are refused or left as they are.
 */
import { expect, test } from "vitest";
import { CsvParser, parseCSV } from "./csv-parser.ts";

const rowsOf = (...lines: string[]) =>
  parseCSV(lines.join("\n")).transactions.map(({ date, amount, raw }) => [date, amount, raw]);

// Every file holds the same payment, so one expectation serves all. "Last Update" is no date
// column, because letters stand right before "date"; "Date Kind" is passed over because "Booked"
// is no date.
test.each([
  ["Booking Date,Description,Amount", "03/14/2025,SHOP,-8.00"],
  ["Date (UTC),Description,Amount", "2025-03-14 21:30:40,SHOP,-8.00"],
  ["Datetime;Description;Amount ($)", "14.03.2025;SHOP;-8,00"],
  ["Date,Description,Debits(-),Credits $", "03/14/2025,SHOP,8.00,"],
  ["Date,Description,Credit (+),Debit (USD)", "03/14/2025,SHOP,,8.00"],
  ["Transaction Date,Post Date,Description,Amount", ",03/14/2025,SHOP,-8.00"],
  ["Last Update,Date Kind,booking_date,Name,Amount", "04/01/2025,Booked,03/14/2025,SHOP,-8.00"],
  ["Due Date,Date,Description,Amount $", "04/01/2025,03/14/2025,SHOP,-8.00"],
  ["Booking Date,Description,Total $,Amount", "03/14/2025,SHOP,99.00,-8.00"],
  [
    "Statement Date,Total $\n03/31/2025,8.00\nBooking Date,Description,Amount",
    "03/14/2025,SHOP,-8.00",
  ],
])("reads a file headed %j", (header, line) => {
  expect(rowsOf(header, line)).toEqual([["2025-03-14", -8, "SHOP"]]);
});

// In turn: "(EUR)" is no suffix that gets stripped, two columns are left as "Amount", "Pending" is
// no date, and a name over 60 characters counts as blank.
test.each([
  ["Date,Description,Amount (EUR)", "03/14/2025,SHOP,-8.00"],
  ["Date,Description,Amount (-),Amount (+)", "03/14/2025,SHOP,8.00,"],
  ["Booking Date,Description,Amount", "Pending,SHOP,-8.00"],
  [`Booking Date${" ".repeat(200_000)}x,Description,Amount`, "03/14/2025,SHOP,-8.00"],
])("still refuses file %#", (header, line) => {
  expect(parseCSV(`${header}\n${line}`).fatal).toEqual({ reason: "no_header_found" });
});

test("leaves a file alone that gives a row under the exact patterns", () => {
  // "Date" is filled in one row of four, "Booking Date" in all. The loose reading would take the
  // latter and give four rows, so a single row shows that it was not tried.
  const lines = ["03/14/2025,03/15/2025,SHOP,-8.00", ...Array(3).fill("03/16/2025,,CAFE,-3.00")];
  expect(rowsOf("Booking Date,Date,Description,Amount", ...lines)).toEqual([
    ["2025-03-15", -8, "SHOP"],
  ]);
});

test("adds nothing to a caller's own patterns", () => {
  const parser = new CsvParser({ roles: { date: [/^day$/i], amount: [/^amount$/i] } });
  expect(parser.parse("Booking Date,Name,Amount\n03/14/2025,SHOP,-8.00").fatal).toBeDefined();
});
